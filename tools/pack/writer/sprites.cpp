#include "tools/pack/writer/sprites.h"

#include <stdexcept>

#include "runtime/base/skeleton_block.h"
#include "tools/pack/writer/textures.h"

namespace pack {
namespace {

constexpr int32_t kExtendedLayout = -1;
constexpr uint32_t kLayoutVersion = 3;
constexpr uint32_t kBitmapKind = 0;
constexpr uint32_t kVectorKind = 1;
constexpr uint32_t kVectorVersion = 8;
constexpr uint32_t kSkeletonKind = 2;
constexpr uint32_t kSkeletonVersion = 3;

size_t mask_row_bytes(int width) { return (width + 7) / 8; }

void write_header(ImageWriter& out, const Sprite& sprite) {
    const Sprite::Box box = sprite.box.value_or(Sprite::Box{0, 0, sprite.width - 1, sprite.height - 1});
    out.text(sprite.name);
    for (const int field : {sprite.width, sprite.height, box.left, box.right, box.bottom, box.top})
        out.i32(field);
    out.bool32(true);   // transparent
    out.bool32(false);  // smooth
    out.bool32(true);   // preload
    out.i32(sprite.box_mode);
    out.i32(sprite.collision);
    out.i32(sprite.origin_x);
    out.i32(sprite.origin_y);
}

void write_frames(ImageWriter& out, const Sprite& sprite) {
    out.u32(sprite.frames.size());
    for (const int entry : sprite.frames) write_entry_offset(out, entry);
}

void write_masks(ImageWriter& out, const Sprite& sprite) {
    out.u32(sprite.masks.size());
    for (const skl::Bytes& mask : sprite.masks) {
        if (mask.size() != mask_row_bytes(sprite.width) * sprite.height) {
            throw std::invalid_argument("a mask of " + sprite.name + " does not have the sprite's size");
        }
        out.bytes(mask);
    }
    out.align(4);
}

void write_skeleton(ImageWriter& out, const Skeleton& skeleton) {
    out.u32(kSkeletonVersion);
    out.u32(0);  // reserved
    for (const size_t size : {skeleton.json.size(), skeleton.atlas.size(), skeleton.pages.size()})
        out.u32(size);
    for (const std::string* text : {&skeleton.json, &skeleton.atlas})
        out.bytes(skl::as_bytes(skl::SkeletonBlock_Scramble(*text, skl::Scrambling::Apply)));
    for (const Skeleton::Page& page : skeleton.pages) {
        for (const int field : {page.width, page.height, 0}) out.i32(field);
    }
    out.align(4);
}

void write_kind_block(ImageWriter& out, const Sprite& sprite) {
    const bool is_vector = !sprite.vector_art.empty();
    if (is_vector) out.u32(kVectorVersion);
    write_frames(out, sprite);
    if (is_vector) return out.bytes(sprite.vector_art);
    if (sprite.skeleton) return write_skeleton(out, *sprite.skeleton);
    write_masks(out, sprite);
}

void write_nine_slice(ImageWriter& out, const NineSlice& slices) {
    for (const int size : {slices.left, slices.top, slices.right, slices.bottom}) out.i32(size);
    out.bool32(slices.enabled);
    for (const int mode : slices.tile_modes) out.i32(mode);
}

void write_sprite(ImageWriter& out, const Sprite& sprite) {
    write_header(out, sprite);
    out.i32(kExtendedLayout);
    out.u32(kLayoutVersion);
    out.u32(sprite.skeleton ? kSkeletonKind : sprite.vector_art.empty() ? kBitmapKind : kVectorKind);
    out.f32(sprite.speed);
    out.bool32(sprite.speed_per_game_frame);
    const size_t sequence = out.placeholder();
    const size_t nine_slice = out.placeholder();
    write_kind_block(out, sprite);
    if (sprite.sequence) {
        out.fill(sequence);
        out.u32(0);  // reserved
        write_sequence(out, *sprite.sequence);
    }
    if (sprite.nine_slice) {
        out.fill(nine_slice);
        write_nine_slice(out, *sprite.nine_slice);
    }
}

}  // namespace

skl::Bytes make_mask(int width, int height, const std::function<bool(int, int)>& solid) {
    const size_t row_bytes = mask_row_bytes(width);
    skl::Bytes mask(row_bytes * height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (solid(x, y)) mask[y * row_bytes + x / 8] |= 0x80 >> x % 8;
        }
    }
    return mask;
}

void write_sprites(ImageWriter& out, const std::vector<Sprite>& sprites) {
    out.chunk("SPRT", [&] {
        out.list_of(sprites, [&](const Sprite& sprite) {
            if (!sprite.name.empty()) write_sprite(out, sprite);
        });
    });
}

}  // namespace pack

// Finds a frame's collision mask, and builds masks for the sprites that are made at run time.
#include <algorithm>
#include <cmath>

#include "runtime/sprites/sprite.h"

namespace skl {
namespace {

template <typename IsSolid>
void add_solid_pixels(const CSprite& sprite, Bytes& mask, IsSolid is_solid) {
    for (int y = 0; y < sprite.height; ++y) {
        for (int x = 0; x < sprite.width; ++x) {
            if (is_solid(x, y)) mask[y * sprite.MaskRowBytes() + x / 8] |= 0x80 >> x % 8;
        }
    }
}

// An ellipse or a diamond inscribed in the bounding box.
void add_shape(const CSprite& sprite, Bytes& mask, MaskKind kind) {
    const RectF& box = sprite.bbox;
    const float centre_x = (box.left + box.right) / 2;
    const float centre_y = (box.top + box.bottom) / 2;
    const float radius_x = centre_x - box.left + 0.5;
    const float radius_y = centre_y - box.top + 0.5;
    if (radius_x <= 0 || radius_y <= 0) return;

    add_solid_pixels(sprite, mask, [&](int x, int y) {
        if (x < to_int(box.left) || x > to_int(box.right) || y < to_int(box.top) || y > to_int(box.bottom)) {
            return false;
        }
        const float dx = std::fabs(x - centre_x) / radius_x;
        const float dy = std::fabs(y - centre_y) / radius_y;
        return (kind == MaskKind::Ellipse ? dx * dx + dy * dy : dx + dy) < 1;
    });
}

RectF clamped_to_frame(const RectF& box, const CSprite& sprite) {
    const auto clamp = [](float edge, int size) { return std::max(0.0f, std::min(edge, size - 1.0f)); };
    return {clamp(box.left, sprite.width), clamp(box.top, sprite.height), clamp(box.right, sprite.width),
            clamp(box.bottom, sprite.height)};
}

// Shrinks the entry to the frame's solid pixels. It works from the uncropped frame, so it can be repeated.
void crop_entry(TexturePageEntry& entry, const TBitmap& bitmap, int scale) {
    entry.source_x -= entry.target_x / scale;
    entry.source_y -= entry.target_y / scale;
    entry.target_x = entry.target_y = 0;
    const std::optional<RectF> solid = bitmap.SolidBounds();
    if (!solid) {
        entry.target_width = entry.target_height = 1;
        return;
    }
    TexturePage_Crop(entry, *solid, scale);
}

}  // namespace

const uint8_t* CSprite::GetMask(int frame) const {
    const auto index = [&](int count) { return separate_masks ? Sprite_WrapFrame(frame, count) : 0; };
    if (!masks.empty()) return masks[index(static_cast<int>(masks.size()))].data();
    if (file_mask_count < 1) return nullptr;
    return file_masks.data() + index(file_mask_count) * (MaskRowBytes() * height);
}

void CSprite::BuildMask(Bytes& mask, int frame, MaskKind kind) const {
    if (kind == MaskKind::Ellipse || kind == MaskKind::Diamond) {
        add_shape(*this, mask, kind);
    } else if (kind == MaskKind::Precise) {
        CBitmap32 resized;
        const CBitmap32& bitmap = FullSizeBitmap(frame, resized);
        add_solid_pixels(*this, mask, [&](int x, int y) {
            return bitmap.contains(x, y) && Pixel_Alpha(bitmap.at(x, y)) != 0;
        });
    }
}

void CSprite::BuildMasks(bool separate, MaskKind kind) {
    separate_masks = separate;
    masks.assign(separate ? bitmaps.size() : 1, Bytes(MaskRowBytes() * height));
    for (int frame = 0; frame < std::ssize(bitmaps); ++frame)
        BuildMask(masks[separate ? frame : 0], frame, kind);
}

void CSprite::BuildPreciseMasks() {
    FreeMasks();
    if (use_mask && transparent && !bitmaps.empty() && !HasFileFrames()) BuildMasks(true, MaskKind::Precise);
}

void CSprite::SetCollisionMask(bool separate, BBoxMode mode, const RectF& box, MaskKind kind,
                               uint8_t tolerance) {
    if (!EnsureBitmaps()) return;
    FreeMasks();

    bbox_mode = mode;
    if (mode == BBoxMode::FullImage) bbox = {0, 0, width - 1.0f, height - 1.0f};
    if (mode == BBoxMode::Manual) bbox = clamped_to_frame(box, *this);
    if (mode == BBoxMode::Automatic) {
        bbox = SolidBounds(tolerance).value_or(RectF{});
        for (int frame = 0; frame < std::ssize(owned_frames); ++frame) {
            crop_entry(*owned_frames[frame], bitmaps[frame], BitmapScale(frame));
        }
    }
    if (kind != MaskKind::Rectangle) BuildMasks(separate, kind);
}

}  // namespace skl

// Reads a sprite's record of the chunk SPRT.
#include "runtime/base/text.h"
#include "runtime/core/collector/gc.h"
#include "runtime/data/game_data.h"
#include "runtime/sprites/nine_slice.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/sprites/vector/vector_artwork.h"

namespace skl {
namespace {

constexpr int32_t kExtendedLayout = -1;
constexpr uint32_t kFirstLayoutWithSequence = 2;
constexpr uint32_t kFirstLayoutWithNineSlice = 3;
constexpr uint32_t kFirstVectorVersionWithImages = 8;
constexpr uint32_t kCollisionPrecise = 1;
constexpr uint32_t kCollisionRotatedRectangle = 2;

void read_header(CSprite& sprite, DataReader& record) {
    sprite.name = record.text();
    sprite.width = record.i32();
    sprite.height = record.i32();
    if (sprite.width < 0 || sprite.height < 0) {
        throw ReadError(format("the sprite %s has a negative size", sprite.name.c_str()));
    }
    for (float* edge : {&sprite.bbox.left, &sprite.bbox.right, &sprite.bbox.bottom, &sprite.bbox.top}) {
        *edge = record.i32();
    }
    sprite.transparent = record.bool32();
    sprite.smooth = record.bool32();
    sprite.preload = record.bool32();
    sprite.bbox_mode = static_cast<BBoxMode>(record.i32());
    const uint32_t collision = record.u32();
    sprite.use_mask = collision == kCollisionPrecise;
    sprite.rotated_bounds = collision == kCollisionRotatedRectangle;
    sprite.xoffset = record.i32();
    sprite.yoffset = record.i32();
}

void read_frames(CSprite& sprite, DataReader& record) {
    sprite.frames.resize(record.count(sizeof(uint32_t)));
    for (TexturePageEntry*& entry : sprite.frames) entry = TexturePage_ReadEntry(record);
}

// Follows the frame list.
void read_masks(CSprite& sprite, DataReader& record) {
    sprite.num_subimages = static_cast<int>(sprite.frames.size());
    sprite.ComputeCullRadius();
    const int count = record.i32();
    if (count < 1) return;
    const size_t mask_size = sprite.MaskRowBytes() * sprite.height;
    if (mask_size > record.remaining() / count) {
        throw ReadError(format("the masks of the sprite %s pass the end of the file", sprite.name.c_str()));
    }
    sprite.file_mask_count = count;
    sprite.separate_masks = count == sprite.num_subimages;
    sprite.file_masks = record.bytes(mask_size * count);
}

void read_kind_block(CSprite& sprite, DataReader& record) {
    switch (sprite.type) {
        case SpriteKind::Bitmap:
            if (Data_LayerMode()) read_frames(sprite, record);
            read_masks(sprite, record);
            return;
        case SpriteKind::Vector:
            if (record.u32() >= kFirstVectorVersionWithImages) read_frames(sprite, record);
            if (VectorArtwork::ReadVectorData(sprite, record, VectorArtwork::Source::DataFile)) return;
            throw ReadError(format("the vector data of the sprite %s are malformed", sprite.name.c_str()));
        case SpriteKind::Skeleton:
            read_frames(sprite, record);
            sprite.num_subimages = INT32_MAX;
            g_SpriteHooks.read_skeleton(sprite, record);
            return;
    }
    throw ReadError(format("the sprite %s is of no known kind", sprite.name.c_str()));
}

CNineSliceData* read_nine_slice(DataReader record) {
    NineSliceSettings settings;
    for (int* size : {&settings.left, &settings.top, &settings.right, &settings.bottom}) *size = record.i32();
    settings.enabled = record.bool32();
    for (TileMode& mode : settings.tilemode) mode = static_cast<TileMode>(record.i32());
    return GC_New<CNineSliceData>(settings);
}

void read_extended_layout(CSprite& sprite, DataReader& record) {
    const uint32_t version = record.u32();
    sprite.type = static_cast<SpriteKind>(record.i32());
    std::optional<DataReader> sequence;
    std::optional<DataReader> nine_slice;
    if (Data_LayerMode()) {
        sprite.playback_speed = record.f32();
        sprite.playback_speed_type = static_cast<PlaybackSpeedType>(record.i32());
        if (version >= kFirstLayoutWithSequence) sequence = record.optional_record();
        if (version >= kFirstLayoutWithNineSlice) nine_slice = record.optional_record();
    }
    read_kind_block(sprite, record);

    if (sequence && g_SpriteHooks.read_sequence) {
        sequence->skip(sizeof(uint32_t));
        g_SpriteHooks.read_sequence(sprite, *sequence);
    }
    if (nine_slice) sprite.SetNineSlice(read_nine_slice(*nine_slice));
}

}  // namespace

void CSprite::LoadFromChunk(DataReader record) {
    Clear();
    read_header(*this, record);

    const DataReader at_count = record;
    const int32_t count = record.i32();
    if (count == kExtendedLayout) return read_extended_layout(*this, record);

    // Since version 2, a count of 0 is followed by the real one.
    if (count != 0 || !Data_LayerMode()) record = at_count;
    read_frames(*this, record);
    read_masks(*this, record);
}

}  // namespace skl

#include "tools/pack/writer/tileset.h"

#include <stdexcept>

#include "tools/pack/writer/textures.h"

namespace pack {
namespace {

constexpr int kTilesetVersion = 2;

void write_tileset(ImageWriter& out, const TilesetRecord& tileset) {
    const int64_t frame_count = int64_t{tileset.tile_count} * tileset.frames_per_tile;
    if (!tileset.frames.empty() && std::ssize(tileset.frames) != frame_count) {
        throw std::runtime_error("the frames of " + tileset.name + " do not fit its tiles");
    }
    out.text(tileset.name);
    out.zeros(2 * sizeof(uint32_t));  // flags without a meaning
    out.bool32(tileset.preload);
    write_entry_offset(out, tileset.entry);
    for (const int field : {kTilesetVersion, tileset.tile_width, tileset.tile_height, tileset.border_x,
                            tileset.border_y, tileset.columns, tileset.frames_per_tile, tileset.tile_count}) {
        out.i32(field);
    }
    out.zeros(sizeof(uint32_t));
    out.u64(tileset.frame_time_us);
    for (int64_t i = 0; i < frame_count; ++i) {
        out.u32(tileset.frames.empty() ? i / tileset.frames_per_tile : tileset.frames[i]);
    }
}

}  // namespace

void write_tilesets(ImageWriter& out, std::span<const TilesetRecord> tilesets) {
    out.chunk("BGND", [&] {
        out.list_of(tilesets, [&](const TilesetRecord& tileset) {
            if (!tileset.name.empty()) write_tileset(out, tileset);
        });
    });
}

}  // namespace pack

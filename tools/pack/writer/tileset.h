// Tilesets, as the chunk BGND stores them.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

struct TilesetRecord {
    std::string name = {};  // empty: no tileset at this index
    int entry = -1;         // the image, among the texture page entries
    int tile_width = 16, tile_height = 16;
    int columns = 1;
    int tile_count = 1;              // tile 0 is the empty one
    int border_x = 0, border_y = 0;  // around each tile of the image
    int frames_per_tile = 1;
    uint64_t frame_time_us = 100000;
    // For each tile, the positions of its frames in the image. Empty: tile n always shows position n.
    std::vector<uint32_t> frames = {};
    bool preload = false;
};

// Throws when `frames` does not hold all frames of all tiles.
void write_tilesets(ImageWriter& out, std::span<const TilesetRecord> tilesets);

}  // namespace pack

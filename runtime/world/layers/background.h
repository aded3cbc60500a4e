// Backgrounds: images on a texture page. In a game with layers each is a tileset, the grid that tilemaps
// show.
#pragma once

#include <string_view>
#include <vector>

#include "runtime/data/reader.h"
#include "runtime/graphics/textures/quads.h"

namespace skl {

struct CBackground {
    void LoadFromChunk(DataReader record);

    // False when the numbers below cannot describe a grid.
    bool HasTiles() const { return tile_width > 0 && tile_height > 0 && columns > 0 && frames_per_tile > 0; }

    // Where in the image a frame of the tile is, counted row by row; 0 for nothing. The frame must exist.
    uint32_t TileId(uint32_t tile, int frame) const {
        if (tile == 0 || tile >= static_cast<uint32_t>(tile_count)) return 0;
        return tile_ids[static_cast<size_t>(tile) * frames_per_tile + frame];
    }

    int width = 0, height = 0;
    bool preload = false;
    TexturePageEntry* entry = nullptr;
    int tile_width = 0, tile_height = 0;
    int border_x = 0, border_y = 0;  // around each tile of the image
    int columns = 0;
    int frames_per_tile = 0;
    int tile_count = 0;
    uint64_t frame_time_us = 0;
    std::vector<uint32_t> tile_ids;  // the frames of one tile lie together
};

void Background_Load(const Chunk& chunk);
// Once the graphics device exists: loads the pages of the backgrounds that ask for it.
void Background_CreateTextures();
void Background_Free();

int Background_Count();                  // with the empty slots
CBackground* Background_Get(int index);  // null for none
inline bool Background_Exists(int index) { return Background_Get(index) != nullptr; }
const char* Background_GetName(int index);  // "<undefined>" for none
int Background_FindByName(std::string_view name);

// The transform's angle is in degrees.
bool Background_DrawGeneral(const CBackground& background, const QuadRegion& part, QuadTransform at,
                            const QuadColours& colours, float alpha);

}  // namespace skl

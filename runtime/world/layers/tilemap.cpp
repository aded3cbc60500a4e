// The grid of a tilemap: its size, and finding and checking its cells.
#include <algorithm>

#include "runtime/core/reports/error.h"
#include "runtime/world/layers/background.h"
#include "runtime/world/layers/room_layers.h"

namespace skl {
namespace {

constexpr int64_t kMostCells = INT32_MAX / sizeof(uint32_t);

// Along one axis. NaN is outside.
std::optional<int> cell_at(float offset, int tile_size, int cell_count) {
    const auto size = static_cast<float>(tile_size);
    if (!(offset >= 0 && offset < size * static_cast<float>(cell_count))) return std::nullopt;
    return floor_to_int(offset * (1 / size));
}

}  // namespace

bool TilemapElement::CheckSize(int width, int height) {
    if (width >= 0 && height >= 0 && int64_t{width} * height <= kMostCells) return true;
    Error_Raise("a tilemap cannot have %d by %d cells", width, height);
    return false;
}

void TilemapElement::Resize(int new_width, int new_height) {
    if (new_width == width && new_height == height) return;
    new_width = std::max(new_width, 1);
    new_height = std::max(new_height, 1);
    if (!CheckSize(new_width, new_height)) return;
    std::vector<uint32_t> resized(static_cast<size_t>(new_width) * new_height);
    std::vector<uint32_t>& old = cells.Own();
    for (int row = 0; row < std::min(height, new_height); ++row) {
        std::copy_n(old.begin() + row * width, std::min(width, new_width), resized.begin() + row * new_width);
    }
    old = std::move(resized);
    width = new_width;
    height = new_height;
}

bool TilemapElement::Accepts(uint32_t word) const {
    const CBackground* tiles = Background_Get(tileset);
    const uint32_t index = word & mask & Layer_State().global_tile_mask & TileData::kIndex;
    return !tiles || static_cast<int>(index) < tiles->tile_count;
}

std::optional<TilemapElement::Cell> TilemapElement::CellAtPixel(float room_x, float room_y) const {
    const CBackground* tiles = Background_Get(tileset);
    if (!tiles) return std::nullopt;
    const std::optional<int> column = cell_at(room_x - (x + layer->x), tiles->tile_width, width);
    const std::optional<int> row = cell_at(room_y - (y + layer->y), tiles->tile_height, height);
    if (!column || !row) return std::nullopt;
    return Cell{*column, *row};
}

}  // namespace skl

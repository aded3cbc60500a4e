#include "tools/pack/assets/tiles.h"

#include "tools/pack/assets/atlas.h"

namespace pack {
namespace {

constexpr int kPitch = Tiles::kSide + 2;

}  // namespace

TilemapLayer Tiles::cut(const Canvas& picture, const RoomRecord& room) {
    TilemapLayer map{.width = (room.width + kSide - 1) / kSide, .height = (room.height + kSide - 1) / kSide};
    Box{0, 0, map.width, map.height}.each([&](int column, int row) {
        map.cells.push_back(index_of(picture.cropped({column * kSide, row * kSide, kSide, kSide})));
    });
    return map;
}

Colour Tiles::at(const TilemapLayer& layer, int x, int y) const {
    const Canvas& tile = tiles_[layer.cells[y / kSide * layer.width + x / kSide]];
    return tile.at(tile.area().x + x % kSide, tile.area().y + y % kSide);
}

uint32_t Tiles::index_of(Canvas tile) {
    const auto [entry, added] = indices_.try_emplace(tile.pixels(), tiles_.size());
    if (added) tiles_.push_back(std::move(tile));
    return entry->second;
}

// As many as fill the width of the sheet's page.
int Tiles::columns() const { return (page_width_for(count() * kPitch * kPitch, kPitch + 2) - 2) / kPitch; }

Box Tiles::sheet_area() const {
    return {0, 0, columns() * kPitch, (count() + columns() - 1) / columns() * kPitch};
}

bool Tiles::fit_a_page() const { return sheet_area().h <= Atlas::kLongestSide; }

Canvas Tiles::sheet() const {
    const int across = columns();
    Canvas sheet;
    sheet.reserve(sheet_area());
    for (int i = 0; i < count(); ++i)
        draw_with_border(sheet, tiles_[i], tiles_[i].area(),
                         {i % across * kPitch + 1, i / across * kPitch + 1});
    return sheet;
}

TilesetRecord Tiles::record(const std::string& name, int entry) const {
    return {.name = name,
            .entry = entry,
            .tile_width = kSide,
            .tile_height = kSide,
            .columns = columns(),
            .tile_count = count(),
            .border_x = 1,
            .border_y = 1};
}

}  // namespace pack

// The tile set of one room, cut from its painted layers.
#pragma once

#include <unordered_map>

#include "tools/pack/art/canvas.h"
#include "tools/pack/writer/room.h"
#include "tools/pack/writer/tileset.h"

namespace pack {

class Tiles {
public:
    static constexpr int kSide = 16;

    // Tile 0 is the empty one.
    Tiles() { index_of(Canvas().cropped({0, 0, kSide, kSide})); }

    // The layer does not name its tile set yet.
    TilemapLayer cut(const Canvas& picture, const RoomRecord& room);
    // The pixel of a layer that was cut here.
    Colour at(const TilemapLayer& layer, int x, int y) const;

    bool fit_a_page() const;
    Canvas sheet() const;
    TilesetRecord record(const std::string& name, int entry) const;

private:
    uint32_t index_of(Canvas tile);
    int count() const { return static_cast<int>(tiles_.size()); }
    int columns() const;
    Box sheet_area() const;

    std::vector<Canvas> tiles_;
    std::unordered_map<Colours, uint32_t> indices_;
};

}  // namespace pack

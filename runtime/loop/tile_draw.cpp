// Draws the tiles of a tileset: single ones, and the visible cells of a tilemap.
#include <algorithm>

#include "runtime/base/scope.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/loop/element_draw.h"
#include "runtime/sprites/sprite.h"
#include "runtime/world/layers/room_layers.h"

namespace skl {
namespace {

constexpr uint32_t kOpaqueWhite = 0xFFFFFFFF;

// Works out once what all tiles of one draw have in common.
class TilePainter {
public:
    // Nothing while the tileset has nothing to draw with.
    static std::optional<TilePainter> create(const CBackground& tileset, int frame, uint32_t colour,
                                             float depth) {
        if (!tileset.HasTiles() || !tileset.entry || tileset.width <= 0 || tileset.height <= 0)
            return std::nullopt;
        const TextureSlot* page = GR_Texture_Resolve(tileset.entry->page);
        if (!page || !page->resident()) return std::nullopt;
        return TilePainter(tileset, *page, frame, colour, depth);
    }

    void draw(uint32_t word, float x, float y) const {
        const uint32_t id = tileset_.TileId(word & TileData::kIndex, frame_);
        if (id == 0) return;
        const auto columns = static_cast<uint32_t>(tileset_.columns);
        const Point cell{static_cast<float>(id % columns), static_cast<float>(id / columns)};
        trimmed_ ? draw_clipped(word, cell, x, y) : draw_quad(word, cell, x, y);
    }

private:
    // Where the tiles lie along one axis, in pixels of the image or in texture coordinates.
    struct Grid {
        Grid(float origin, float unit, int border, int tile)
            : first(origin + static_cast<float>(border) * unit),
              size(static_cast<float>(tile) * unit),
              stride(2 * static_cast<float>(border) * unit + size) {}
        float start_of(float cell) const { return cell * stride + first; }

        float first, size, stride;
    };

    TilePainter(const CBackground& tileset, const TextureSlot& page, int frame, uint32_t colour, float depth)
        : tileset_(tileset),
          entry_(*tileset.entry),
          texture_(page.texture),
          frame_(Sprite_WrapFrame(frame, tileset.frames_per_tile)),
          colour_(colour),
          depth_(depth),
          trimmed_(entry_.target_x != 0 || entry_.target_y != 0 ||
                   entry_.target_width != entry_.frame_width || entry_.target_height != entry_.frame_height),
          u_(entry_.source_x * page.inverse_width,
             page.inverse_width * entry_.source_width / entry_.frame_width, tileset.border_x,
             tileset.tile_width),
          v_(entry_.source_y * page.inverse_height,
             page.inverse_height * entry_.source_height / entry_.frame_height, tileset.border_y,
             tileset.tile_height) {}

    void draw_quad(uint32_t word, Point cell, float x, float y) const {
        float left = u_.start_of(cell.x), right = left + u_.size;
        float top = v_.start_of(cell.y), bottom = top + v_.size;
        if (word & TileData::kMirror) std::swap(left, right);
        if (word & TileData::kFlip) std::swap(top, bottom);
        QuadCorners uv{{{left, top}, {right, top}, {right, bottom}, {left, bottom}}};
        if (word & TileData::kRotate) uv = {uv[3], uv[0], uv[1], uv[2]};

        const float x2 = x + static_cast<float>(tileset_.tile_width);
        const float y2 = y + static_cast<float>(tileset_.tile_height);
        auto* vertices = VertexBuilder_Alloc<TexturedVertex>(Primitive::TriangleList, texture_, 6);
        vertices[0] = {uv[0].x, uv[0].y, colour_, x, y, depth_};
        vertices[1] = vertices[4] = {uv[1].x, uv[1].y, colour_, x2, y, depth_};
        vertices[2] = vertices[3] = {uv[3].x, uv[3].y, colour_, x, y2, depth_};
        vertices[5] = {uv[2].x, uv[2].y, colour_, x2, y2, depth_};
    }

    // The page lacks the transparent margin of a trimmed image, so tiles at its edge need clipping.
    void draw_clipped(uint32_t word, Point cell, float x, float y) const {
        const Grid across(0, 1, tileset_.border_x, tileset_.tile_width);
        const Grid down(0, 1, tileset_.border_y, tileset_.tile_height);
        const bool mirror = word & TileData::kMirror, flip = word & TileData::kFlip;
        QuadTransform at{x, y, mirror ? -1.0f : 1.0f, flip ? -1.0f : 1.0f};
        if (word & TileData::kRotate) {
            at.angle = -90;
            at.x += flip ? 0 : down.size;
            at.y += mirror ? across.size : 0;
        } else {
            at.x += mirror ? across.size : 0;
            at.y += flip ? down.size : 0;
        }
        const ScopedValue depth(g_View.depth, depth_);
        Background_DrawGeneral(tileset_,
                               {across.start_of(cell.x), down.start_of(cell.y), across.size, down.size}, at,
                               {colour_, colour_, colour_, colour_}, static_cast<float>(colour_ >> 24) / 255);
    }

    const CBackground& tileset_;
    const TexturePageEntry& entry_;
    PlatformTexture* texture_;
    int frame_;
    uint32_t colour_;
    float depth_;
    bool trimmed_;
    Grid u_, v_;
};

struct CellRange {
    int first, end;
};

CellRange visible_cells(float low, float high, float origin, float tile_size, int count) {
    origin = std::trunc(origin);
    return {std::max(0, to_int((low - origin) / tile_size)),
            std::min(count, to_int((high - origin + tile_size) / tile_size))};
}

}  // namespace

void Layer_DrawTilemap(const RectF& area, const TilemapElement& tilemap, float x, float y, float depth) {
    const CBackground* tileset = Background_Get(tilemap.tileset);
    if (!tileset) return;
    const std::optional<TilePainter> painter =
        TilePainter::create(*tileset, to_int(tilemap.frame), kOpaqueWhite, depth);
    if (!painter) return;
    const auto tile_width = static_cast<float>(tileset->tile_width);
    const auto tile_height = static_cast<float>(tileset->tile_height);
    const CellRange columns = visible_cells(area.left, area.right, x, tile_width, tilemap.width);
    const CellRange rows = visible_cells(area.top, area.bottom, y, tile_height, tilemap.height);
    const uint32_t mask = tilemap.mask & Layer_State().global_tile_mask;
    for (int row = rows.first; row < rows.end; ++row) {
        const float top = static_cast<float>(row) * tile_height + y;
        for (int column = columns.first; column < columns.end; ++column) {
            painter->draw(tilemap.CellAt(column, row) & mask, static_cast<float>(column) * tile_width + x,
                          top);
        }
    }
}

void Tile_Draw(const CBackground& tileset, uint32_t word, int frame, float x, float y, float depth) {
    if (const std::optional<TilePainter> painter =
            TilePainter::create(tileset, frame, Draw_GetColour(), depth)) {
        painter->draw(word & Layer_State().global_tile_mask, x, y);
    }
}

}  // namespace skl

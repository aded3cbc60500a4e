// The quads of texture page entries: the frames of sprites, tiles and glyph pages.
#include <algorithm>
#include <array>
#include <optional>

#include "runtime/data/game_data.h"
#include "runtime/graphics/textures/quad_writer.h"
#include "runtime/graphics/transforms.h"

namespace skl {
namespace {

constexpr float kLeastTileScale = 0.0001f;

const TextureSlot* page_of(const TexturePageEntry* entry) {
    return entry ? GR_Texture_Resolve(entry->page) : nullptr;
}

// What the page holds of a part of the frame. The packer crops the transparent border.
struct StoredPart {
    StoredPart(const TexturePageEntry& entry, const QuadRegion& part) {
        const auto stored = [](float edge, int first, int length) {
            return std::max<float>(first, std::min<float>(edge, first + length));
        };
        const float left = stored(part.left, entry.target_x, entry.target_width);
        const float top = stored(part.top, entry.target_y, entry.target_height);
        offset = {left - part.left, top - part.top};
        size = {stored(part.left + part.width, entry.target_x, entry.target_width) - left,
                stored(part.top + part.height, entry.target_y, entry.target_height) - top};
        if (size.x == 0 || size.y == 0) return;

        // The page may hold the image at a lower resolution.
        const float x_ratio = 1.0f * entry.source_width / entry.target_width;
        const float y_ratio = 1.0f * entry.source_height / entry.target_height;
        source = {entry.source_x + (left - entry.target_x) * x_ratio,
                  entry.source_y + (top - entry.target_y) * y_ratio, size.x * x_ratio, size.y * y_ratio};
    }

    Point offset, size;  // inside the part
    QuadRegion source;
};

// The edges of the stored image along one axis of its frame, and between them those of its fold. All are
// fractions of the frame.
using Edges = std::array<float, 4>;

Edges edges_of(int first, int length, int frame) {
    if (frame <= 0 || length <= 0) return {0, 0, 1, 1};
    const float start = 1.0f * first / frame, end = 1.0f * (first + length) / frame;
    return {start, start, end, end};
}

// A quad is two triangles, which meet from the top left to the bottom right. Unless it is a parallelogram,
// the frame is folded there.
void find_fold(Edges& columns, Edges& rows) {
    const float start = std::max(columns[0], rows[0]), end = std::min(columns[3], rows[3]);
    for (Edges* edges : {&columns, &rows}) {
        (*edges)[1] = std::clamp(start, edges->front(), edges->back());
        (*edges)[2] = std::clamp(end, edges->front(), edges->back());
    }
}

// Where a point of the frame lies when these are the frame's corners.
Point point_on(const QuadCorners& frame, float u, float v) {
    const Point turn = frame[u > v ? kTopRight : kBottomLeft];
    const float along = std::max(u, v), across = std::min(u, v);
    const auto mix = [&](float Point::*axis) {
        return (1 - along) * frame[kTopLeft].*axis + (along - across) * turn.*axis +
               across * frame[kBottomRight].*axis;
    };
    return {mix(&Point::x), mix(&Point::y)};
}

// The tiles along one axis, with one to spare on either side of what is visible. A mirrored tile lies before
// its position.
struct TileRun {
    TileRun(float position, float size, bool tiled, bool mirrored, float view_start, float view_end)
        : first(position), step(size) {
        if (!tiled) return;
        first = view_start + std::fmod(position - view_start, size) - (mirrored ? 0 : size);
        count = to_int(((view_end - view_start + (size - 1)) / size + 2) * size / size);
    }

    float first, step;
    int count = 1;
};

// The view's bounds as the world matrix shows them.
RectF visible_area() {
    Matrix from_view = Graphics_GetMatrix(MatrixType::World);
    if (from_view == kIdentityMatrix || !Matrix_Invert(from_view)) return g_View.bounds;
    std::optional<RectF> area;
    for (const Point corner : Rect_Corners(g_View.bounds)) {
        const Vector4 seen = Matrix_Transform(from_view, {corner.x, corner.y, g_View.depth, 1});
        area = Rect_Union(area, RectF{seen[0], seen[1], seen[0], seen[1]});
    }
    return *area;
}

// No rectangle tells what a perspective view shows.
bool is_perspective_view() {
    constexpr int kDepthToW = 11;
    return Data_LayerMode() && Graphics_GetMatrix(MatrixType::Projection)[kDepthToW] != 0;
}

}  // namespace

bool GR_TPE_Draw(TexturePageEntry* entry, float x, float y) {
    return GR_TPE_DrawExt(entry, {0, 0}, {x, y}, kColourWhite, Draw_GetAlpha());
}

bool GR_TPE_DrawExt(TexturePageEntry* entry, Point origin, const QuadTransform& at, uint32_t colour,
                    float alpha) {
    const TextureSlot* page = page_of(entry);
    if (!page) return false;
    Quad_OfEntry(*page, *entry, origin, at, Draw_QuadColours(colour, alpha)).WriteTriangles(page->texture);
    return true;
}

bool GR_TPE_DrawPart(const TexturePageEntry* entry, const QuadRegion& part, const QuadTransform& at,
                     uint32_t colour, float alpha) {
    const TextureSlot* page = page_of(entry);
    if (!page) return false;
    const StoredPart stored(*entry, part);
    if (!(stored.size.x > 0 && stored.size.y > 0)) return true;
    Quad{Quad_Place(stored.offset, stored.size, at, kLeastQuadAngle), Quad_UV(*page, stored.source),
         Draw_QuadColours(colour, alpha)}
        .Write<kTopLeft, kTopRight, kBottomLeft, kTopRight, kBottomRight, kBottomLeft>(page->texture);
    return true;
}

bool GR_TPE_DrawGeneral(const TexturePageEntry* entry, const QuadRegion& part, const QuadTransform& at,
                        const QuadColours& colours, float alpha) {
    const TextureSlot* page = page_of(entry);
    if (!page) return false;
    const StoredPart stored(*entry, part);
    if (stored.size.x == 0 || stored.size.y == 0) return true;
    GR_Texture_WriteQuad(page->texture, Quad_Place(stored.offset, stored.size, at, kLeastGeneralQuadAngle),
                         Quad_UV(*page, stored.source),
                         Draw_MarkCorners(Quad_WithAlpha(colours, Quad_RoundedAlpha(alpha))));
    return true;
}

bool GR_TPE_DrawPos(const TexturePageEntry* entry, const QuadCorners& corners, uint32_t colour, float alpha) {
    const TextureSlot* page = page_of(entry);
    if (!page) return false;
    Edges columns = edges_of(entry->target_x, entry->target_width, entry->frame_width);
    Edges rows = edges_of(entry->target_y, entry->target_height, entry->frame_height);
    find_fold(columns, rows);
    const RectF image = Quad_SourceUV(*page, *entry);
    const auto on_page = [](float edge, const Edges& edges, float start, float end) {
        return start + (edge - edges.front()) / (edges.back() - edges.front()) * (end - start);
    };
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const RectF cell = {columns[column], rows[row], columns[column + 1], rows[row + 1]};
            if (cell.left == cell.right || cell.top == cell.bottom) continue;
            QuadCorners placed = Rect_Corners(cell);
            for (Point& corner : placed) corner = point_on(corners, corner.x, corner.y);
            GR_Texture_WriteQuad(page->texture, placed,
                                 {on_page(cell.left, columns, image.left, image.right),
                                  on_page(cell.top, rows, image.top, image.bottom),
                                  on_page(cell.right, columns, image.left, image.right),
                                  on_page(cell.bottom, rows, image.top, image.bottom)},
                                 Draw_QuadColours(colour, alpha));
        }
    }
    return true;
}

bool GR_TPE_DrawTiled(TexturePageEntry* entry, Point origin, const QuadTransform& at,
                      const QuadTiling& tiling, uint32_t colour, float alpha) {
    const Point scale = {std::fabs(at.xscale), std::fabs(at.yscale)};
    const TextureSlot* page =
        scale.x < kLeastTileScale || scale.y < kLeastTileScale ? nullptr : page_of(entry);
    if (!page) return false;
    if ((!tiling.horizontal && !tiling.vertical) || is_perspective_view()) {
        return GR_TPE_DrawExt(entry, origin, {at.x, at.y, at.xscale, at.yscale}, colour, alpha);
    }
    if (entry->frame_width <= 0 || entry->frame_height <= 0) return true;

    const RectF view = visible_area();
    const TileRun columns(at.x, entry->frame_width * scale.x, tiling.horizontal, at.xscale < 0, view.left,
                          view.right);
    const TileRun rows(at.y, entry->frame_height * scale.y, tiling.vertical, at.yscale < 0, view.top,
                       view.bottom);
    if (int64_t{columns.count} * rows.count > kMostTiles) return false;
    // A tile's first colour is that of its bottom-left corner.
    const QuadColours colours = Draw_QuadColours(colour, alpha);
    Quad quad = {{}, Quad_SourceUV(*page, *entry), {colours[1], colours[2], colours[3], colours[0]}};
    for (int row = 0; row < rows.count; ++row) {
        const float y = rows.first + entry->target_y * at.yscale + row * rows.step;
        for (int column = 0; column < columns.count; ++column) {
            const float x = columns.first + entry->target_x * at.xscale + column * columns.step;
            quad.corners = Rect_Corners(
                {x, y, x + entry->target_width * at.xscale, y + entry->target_height * at.yscale});
            quad.Write<kBottomLeft, kTopLeft, kTopRight, kTopRight, kBottomRight, kBottomLeft>(page->texture);
        }
    }
    return true;
}

}  // namespace skl

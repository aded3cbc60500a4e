// The quads of texture page entries: the frames of sprites, tiles and glyph pages.
#include <utility>

#include "runtime/data/game_data.h"
#include "runtime/graphics/textures/quad_writer.h"
#include "runtime/graphics/transforms.h"

namespace skl {
namespace {

constexpr float kLeastTileScale = 0.0001f;

const TextureSlot* page_of(const TexturePageEntry* entry) {
    return entry ? GR_Texture_Resolve(entry->page) : nullptr;
}

// Makes the part count from the stored image, and takes off what lies in the border above and left of that.
void skip_cropped_border(const TexturePageEntry& entry, QuadRegion& part, QuadTransform& at) {
    part.left -= entry.target_x;
    part.top -= entry.target_y;
    if (part.left >= 0 && part.top >= 0) return;

    const float sine = std::sin(at.angle);
    const float cosine = std::cos(at.angle);
    if (part.left < 0) {
        at.x -= part.left * cosine * at.xscale;
        at.y += part.left * sine * at.yscale;
        part.width += std::exchange(part.left, 0);
    }
    if (part.top < 0) {
        at.x -= part.top * sine * at.xscale;
        at.y -= part.top * cosine * at.yscale;
        part.height += std::exchange(part.top, 0);
    }
}

// The tiles along one axis, with one to spare on either side of what is visible.
struct TileRun {
    TileRun(float position, float size, bool tiled, float view_start, float view_end)
        : first(tiled ? view_start + std::fmod(position - view_start, size) - size : position),
          step(size),
          count(tiled ? to_int(((view_end - view_start + (size - 1)) / size + 2) * size / size) : 1) {}

    float first, step;
    int count;
};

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

bool GR_TPE_DrawPart(const TexturePageEntry* entry, QuadRegion part, QuadTransform at, uint32_t colour,
                     float alpha) {
    const TextureSlot* page = page_of(entry);
    if (!page) return false;
    skip_cropped_border(*entry, part, at);
    if (part.left + part.width > entry->target_width) part.width = entry->target_width - part.left;
    if (part.top + part.height > entry->target_height) part.height = entry->target_height - part.top;
    if (part.width <= 0 || part.height <= 0) return true;

    // The page may hold the image at a lower resolution.
    const float x_ratio = 1.0f * entry->source_width / entry->target_width;
    const float y_ratio = 1.0f * entry->source_height / entry->target_height;
    const QuadRegion source = {entry->source_x + part.left * x_ratio, entry->source_y + part.top * y_ratio,
                               part.width * x_ratio, part.height * y_ratio};
    Quad{Quad_Place({0, 0}, {part.width, part.height}, at, kLeastQuadAngle), Quad_UV(*page, source),
         Draw_QuadColours(colour, alpha)}
        .Write<kTopLeft, kTopRight, kBottomLeft, kTopRight, kBottomRight, kBottomLeft>(page->texture);
    return true;
}

bool GR_TPE_DrawGeneral(const TexturePageEntry* entry, QuadRegion part, QuadTransform at,
                        const QuadColours& colours, float alpha) {
    const TextureSlot* page = page_of(entry);
    if (!page) return false;
    skip_cropped_border(*entry, part, at);
    const Point size = {std::min<float>(entry->target_width, part.width),
                        std::min<float>(entry->target_height, part.height)};
    GR_Texture_WriteQuad(
        page->texture, Quad_Place({0, 0}, size, at, kLeastGeneralQuadAngle),
        Quad_UV(*page, {entry->source_x + part.left, entry->source_y + part.top, size.x, size.y}),
        Draw_MarkCorners(Quad_WithAlpha(colours, Quad_RoundedAlpha(alpha))));
    return true;
}

bool GR_TPE_DrawPos(const TexturePageEntry* entry, const QuadCorners& corners, uint32_t colour, float alpha) {
    const TextureSlot* page = page_of(entry);
    if (!page) return false;
    GR_Texture_WriteQuad(page->texture, corners, Quad_SourceUV(*page, *entry),
                         Draw_QuadColours(colour, alpha));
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

    const RectF& view = g_View.bounds;
    const TileRun columns(at.x, entry->frame_width * scale.x, tiling.horizontal, view.left, view.right);
    const TileRun rows(at.y, entry->frame_height * scale.y, tiling.vertical, view.top, view.bottom);
    if (int64_t{columns.count} * rows.count > kMostTiles) return false;
    // A tile's first colour is that of its bottom-left corner.
    const QuadColours colours = Draw_QuadColours(colour, alpha);
    Quad quad = {{}, Quad_SourceUV(*page, *entry), {colours[1], colours[2], colours[3], colours[0]}};
    for (int row = 0; row < rows.count; ++row) {
        const float y = rows.first + entry->target_y * scale.y + row * rows.step;
        for (int column = 0; column < columns.count; ++column) {
            const float x = columns.first + entry->target_x * scale.x + column * columns.step;
            quad.corners = Quad_Corners(
                {x, y, x + entry->target_width * at.xscale, y + entry->target_height * at.yscale});
            quad.Write<kBottomLeft, kTopLeft, kTopRight, kTopRight, kBottomRight, kBottomLeft>(page->texture);
        }
    }
    return true;
}

}  // namespace skl

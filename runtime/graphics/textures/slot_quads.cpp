// The quads of whole texture slots, such as surfaces.
#include "runtime/graphics/textures/quad_writer.h"

namespace skl {
namespace {

constexpr int kSideOfEmptyImage = 8;

Point size_of(const TextureSlot& slot) { return {1.0f * slot.width, 1.0f * slot.height}; }

RectF whole_image(const TextureSlot& slot) { return Quad_UV(slot, {0, 0, size_of(slot).x, size_of(slot).y}); }

QuadColours uniform(uint32_t colour, uint8_t alpha) {
    return Quad_WithAlpha({colour, colour, colour, colour}, alpha);
}

bool draw_region(int id, const QuadRegion& part, const QuadTransform& at, float least_angle,
                 const QuadColours& colours) {
    const TextureSlot* slot = GR_Texture_GetLoadedSlot(id);
    if (!slot) return false;
    GR_Texture_WriteQuad(slot->texture, Quad_Place({0, 0}, {part.width, part.height}, at, least_angle),
                         Quad_UV(*slot, part), colours);
    return true;
}

// The tiles along one axis.
struct TileRun {
    TileRun(float position, int size, bool tiled, float area_start, float area_size)
        : first(round_to_int(position)), step(size), end(ceil_to_int(area_start + area_size)) {
        if (!tiled) {
            end = std::min(end, first + 1);
            return;
        }
        first %= step;
        if (first > 0) first -= step;
        const int64_t hidden = ceil_to_int(area_start) - first - 1;
        if (hidden > 0) first += hidden / step * step;
    }

    double count() const { return std::ceil(std::max<double>(end - first, 0) / step); }

    int64_t first, step, end;
};

}  // namespace

void GR_Texture_WriteQuad(PlatformTexture* texture, const QuadCorners& corners, const RectF& uv,
                          const QuadColours& colours) {
    Quad{corners, uv, colours}.WriteTriangles(texture);
}

bool GR_Texture_Draw(int id, float x, float y) {
    const TextureSlot* slot = GR_Texture_GetLoadedSlot(id);
    return slot && draw_region(id, {0, 0, size_of(*slot).x, size_of(*slot).y}, {x, y}, kLeastQuadAngle,
                               Draw_QuadColours(kColourWhite, Draw_GetAlpha()));
}

bool GR_Texture_DrawExt(int id, Point origin, const QuadTransform& at, uint32_t colour, float alpha) {
    TextureSlot* slot = GR_Texture_GetLoadedSlot(id);
    if (!slot) return false;
    if (slot->width == 0 || slot->height == 0) {
        slot->set_sizes({kSideOfEmptyImage, kSideOfEmptyImage}, {kSideOfEmptyImage, kSideOfEmptyImage});
    }
    GR_Texture_WriteQuad(slot->texture,
                         Quad_Place({-origin.x, -origin.y}, size_of(*slot), at, kLeastQuadAngle),
                         whole_image(*slot), uniform(colour, Graphics_AlphaToByte(alpha)));
    return true;
}

bool GR_Texture_DrawPart(int id, const QuadRegion& part, const QuadTransform& at, uint32_t colour,
                         float alpha) {
    return draw_region(id, part, at, kLeastQuadAngle, uniform(colour, Graphics_AlphaToByte(alpha)));
}

bool GR_Texture_DrawGeneral(int id, const QuadRegion& part, const QuadTransform& at,
                            const QuadColours& colours, float alpha) {
    return draw_region(id, part, at, kLeastGeneralQuadAngle,
                       Quad_WithAlpha(colours, Graphics_AlphaToByte(alpha)));
}

bool GR_Texture_DrawTiled(int id, Point origin, const QuadTransform& at, const QuadTiling& tiling,
                          uint32_t colour, float alpha) {
    const TextureSlot* slot = GR_Texture_GetLoadedSlot(id);
    if (!slot) return false;
    const Point size = {slot->width * at.xscale, slot->height * at.yscale};
    if (to_int(size.x) <= 0 || to_int(size.y) <= 0) return false;

    const Point shift = {origin.x * at.xscale, origin.y * at.yscale};
    const TileRun columns(at.x, to_int(size.x), tiling.horizontal, tiling.area.left, tiling.area.width);
    const TileRun rows(at.y, to_int(size.y), tiling.vertical, tiling.area.top, tiling.area.height);
    if (columns.count() * rows.count() > kMostTiles) return false;
    Quad quad = {{}, whole_image(*slot), uniform(colour, Quad_RoundedAlpha(alpha))};
    for (int64_t x = columns.first; x < columns.end; x += columns.step) {
        for (int64_t y = rows.first; y < rows.end; y += rows.step) {
            quad.corners =
                Rect_Corners({x - shift.x, y - shift.y, x + (size.x - shift.x), y + (size.y - shift.y)});
            quad.Write<kTopLeft, kTopRight, kBottomRight, kBottomLeft>(slot->texture, Primitive::TriangleFan);
        }
    }
    return true;
}

}  // namespace skl

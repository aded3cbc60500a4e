// The geometry that the quad builders share. Inline, because it runs for every sprite that is drawn.
#pragma once

#include <cmath>

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/textures/quads.h"
#include "runtime/graphics/view.h"

namespace skl {

// Below these angles, in radians, a quad is not rotated.
inline constexpr float kLeastQuadAngle = 0.001f;
inline constexpr float kLeastGeneralQuadAngle = 0.0001f;

// More than the largest display has pixels. A tiled draw beyond this would hold up the game, and is refused.
inline constexpr int64_t kMostTiles = 1 << 25;

// A box of this size with its top-left corner at `offset` from the pivot, scaled and turned about the pivot.
inline QuadCorners Quad_Place(Point offset, Point size, const QuadTransform& at, float least_angle) {
    const float left = offset.x * at.xscale;
    const float top = offset.y * at.yscale;
    const RectF box = {left, top, left + size.x * at.xscale, top + size.y * at.yscale};
    if (std::fabs(at.angle) < least_angle) {
        return Rect_Corners({at.x + box.left, at.y + box.top, at.x + box.right, at.y + box.bottom});
    }
    const float sine = std::sin(at.angle);
    const float cosine = std::cos(at.angle);
    QuadCorners corners = Rect_Corners(box);
    for (Point& corner : corners) {
        corner = {at.x + cosine * corner.x + sine * corner.y, at.y - sine * corner.x + cosine * corner.y};
    }
    return corners;
}

// The texture coordinates of a rectangle of pixels.
inline RectF Quad_UV(const TextureSlot& slot, const QuadRegion& pixels) {
    return {pixels.left * slot.inverse_width, pixels.top * slot.inverse_height,
            (pixels.left + pixels.width) * slot.inverse_width,
            (pixels.top + pixels.height) * slot.inverse_height};
}

inline RectF Quad_SourceUV(const TextureSlot& page, const TexturePageEntry& entry) {
    return Quad_UV(page, {1.0f * entry.source_x, 1.0f * entry.source_y, 1.0f * entry.source_width,
                          1.0f * entry.source_height});
}

enum Corner { kTopLeft, kTopRight, kBottomRight, kBottomLeft };

struct Quad {
    TexturedVertex VertexAt(Corner corner, float depth) const {
        return {corner == kTopRight || corner == kBottomRight ? uv.right : uv.left,
                corner == kTopLeft || corner == kTopRight ? uv.top : uv.bottom,
                colours[corner],
                corners[corner].x,
                corners[corner].y,
                depth};
    }

    // Appends these corners to the batch.
    template <Corner... order>
    void Write(PlatformTexture* texture, Primitive primitive = Primitive::TriangleList) const {
        auto* out = VertexBuilder_Alloc<TexturedVertex>(primitive, texture, sizeof...(order));
        const float depth = g_View.depth;
        ((*out++ = VertexAt(order, depth)), ...);
    }

    void WriteTriangles(PlatformTexture* texture) const {
        Write<kTopLeft, kTopRight, kBottomRight, kBottomRight, kBottomLeft, kTopLeft>(texture);
    }

    QuadCorners corners;
    RectF uv;
    QuadColours colours;
};

// An entry that has no size is given one pixel, for good.
inline Quad Quad_OfEntry(const TextureSlot& page, TexturePageEntry& entry, Point origin,
                         const QuadTransform& at, const QuadColours& colours) {
    if (entry.target_width == 0) entry.target_width = 1;
    if (entry.target_height == 0) entry.target_height = 1;
    const Point offset = {entry.target_x - origin.x, entry.target_y - origin.y};
    const Point size = {1.0f * entry.target_width, 1.0f * entry.target_height};
    return {Quad_Place(offset, size, at, kLeastQuadAngle), Quad_SourceUV(page, entry), colours};
}

// Like Graphics_AlphaToByte, but to the nearest.
inline uint8_t Quad_RoundedAlpha(float alpha) { return std::clamp(round_to_int(alpha * 255), 0, 255); }

inline QuadColours Quad_WithAlpha(QuadColours colours, uint8_t alpha) {
    for (uint32_t& colour : colours) colour = Pixel_WithAlpha(colour, alpha);
    return colours;
}

}  // namespace skl

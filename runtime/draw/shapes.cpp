#include "runtime/draw/shapes.h"

#include <cmath>
#include <numbers>

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/view.h"

namespace skl {
namespace {

constexpr float kOffset = 1;
constexpr int kFewestSegments = 4;
constexpr int kMostSegments = 64;

struct UnitCircle {
    explicit UnitCircle(int count) : segments(count) {
        for (int i = 0; i <= segments; ++i) {
            const float angle =
                static_cast<float>(2 * i) * std::numbers::pi_v<float> / static_cast<float>(segments);
            cosine[i] = std::cos(angle);
            sine[i] = std::sin(angle);
        }
    }

    int segments;
    std::array<float, kMostSegments + 1> cosine{};
    std::array<float, kMostSegments + 1> sine{};
};
UnitCircle g_circle(kDefaultCirclePrecision);

// These two make a vertex of either layout at the drawing depth.
ColourVertex plain(float x, float y, uint32_t colour) { return {x, y, g_View.depth, colour}; }
TexturedVertex textured(float x, float y, uint32_t colour) { return {0, 0, colour, x, y, g_View.depth}; }

template <typename Vertex>
Vertex* allocate(Primitive primitive, size_t count) {
    return VertexBuilder_Alloc<Vertex>(primitive, Graphics_WhitePixel(), static_cast<int>(count));
}

template <typename Vertex>
void submit(Primitive primitive, std::initializer_list<Vertex> vertices) {
    std::copy(vertices.begin(), vertices.end(), allocate<Vertex>(primitive, vertices.size()));
}

void offset(auto&... coordinates) { ((coordinates += kOffset), ...); }

// A far edge exactly on a pixel's border is pushed over it.
void order_edges(float& low, float& high) {
    if (high < low) std::swap(low, high);
    if (std::floor(high) == high) high += 0.01f;
}

// The colours of the functions below are packed.

void draw_point(float x, float y, uint32_t colour) {
    submit(Primitive::PointList, {plain(x + kOffset, y + kOffset, colour)});
}

void draw_line(float x1, float y1, float x2, float y2, uint32_t colour1, uint32_t colour2) {
    offset(x1, y1, x2, y2);
    submit(Primitive::LineList, {plain(x1, y1, colour1), plain(x2, y2, colour2)});
}

void draw_wide_line(float x1, float y1, float x2, float y2, float width, uint32_t colour1, uint32_t colour2) {
    const float length = std::sqrt((x2 - x1) * (x2 - x1) + (y2 - y1) * (y2 - y1));
    if (length == 0) return;
    offset(x1, y1, x2, y2);
    const float along_x = (x2 - x1) * (width * 0.5f) / length;
    const float along_y = (y2 - y1) * (width * 0.5f) / length;
    submit(Primitive::TriangleFan,
           {plain(x1 - along_y, y1 + along_x, colour1), plain(x2 - along_y, y2 + along_x, colour2),
            plain(x2 + along_y, y2 - along_x, colour2), plain(x1 + along_y, y1 - along_x, colour1)});
}

void draw_triangle(TexturedVertex a, TexturedVertex b, TexturedVertex c, bool outline) {
    offset(a.x, a.y, b.x, b.y, c.x, c.y);
    if (outline) return submit(Primitive::LineStrip, {a, b, c, a});
    submit(Primitive::TriangleList, {a, b, c});
}

void Draw_RoundRectGeneral(float x1, float y1, float x2, float y2, float corner_width, float corner_height,
                           uint32_t centre, uint32_t edge, bool outline) {
    order_edges(x1, x2);
    order_edges(y1, y2);
    offset(x1, y1, x2, y2);
    corner_width = std::min(x2 - x1, corner_width);
    corner_height = std::min(y2 - y1, corner_height);
    const float centre_x = (x1 + x2) / 2;
    const float centre_y = (y1 + y2) / 2;
    const float reach_x = (x2 - x1) / 2 - corner_width / 2;
    const float reach_y = (y2 - y1) / 2 - corner_height / 2;

    // Clockwise from the lower right; each arc has both of its ends.
    const int arc = g_circle.segments / 4;
    auto* const vertices =
        allocate<TexturedVertex>(outline ? Primitive::LineStrip : Primitive::TriangleFan, 4 * (arc + 1) + 2);
    TexturedVertex* next = vertices + 1;
    for (int corner = 0; corner < 4; ++corner) {
        const float x = corner == 0 || corner == 3 ? centre_x + reach_x : centre_x - reach_x;
        const float y = corner < 2 ? centre_y + reach_y : centre_y - reach_y;
        for (int i = corner * arc; i <= (corner + 1) * arc; ++i) {
            *next++ = textured(x + corner_width * g_circle.cosine[i] * 0.5f,
                               y + corner_height * g_circle.sine[i] * 0.5f, edge);
        }
    }
    *next = vertices[1];
    vertices[0] = outline ? vertices[1] : textured(centre_x, centre_y, centre);
}

void Draw_EllipseGeneral(float x1, float y1, float x2, float y2, uint32_t centre, uint32_t edge,
                         bool outline) {
    offset(x1, y1, x2, y2);
    const ColourVertex middle = plain((x1 + x2) * 0.5f, (y1 + y2) * 0.5f, centre);
    const float radius_x = std::fabs(x1 - x2) * 0.5f;
    const float radius_y = std::fabs(y1 - y2) * 0.5f;
    const auto rim = [&](int i) {
        return plain(middle.x + radius_x * g_circle.cosine[i], middle.y + radius_y * g_circle.sine[i], edge);
    };

    const int segments = g_circle.segments;
    if (outline) {
        ColourVertex* next = allocate<ColourVertex>(Primitive::LineStrip, segments + 1);
        for (int i = 0; i <= segments; ++i) *next++ = rim(i);
        return;
    }
    ColourVertex* next = allocate<ColourVertex>(Primitive::TriangleList, 3 * segments);
    for (int i = 0; i < segments; ++i) {
        *next++ = middle;
        *next++ = rim(i);
        *next++ = rim(i + 1);
    }
}

void draw_bar(float x1, float y1, float x2, float y2, uint32_t colour, bool border) {
    Draw_RectangleColour(x1, y1, x2, y2, colour, colour, colour, colour, false);
    if (border)
        Draw_RectangleColour(x1, y1, x2, y2, kColourBlack, kColourBlack, kColourBlack, kColourBlack, true);
}

}  // namespace

void Draw_SetCirclePrecision(int precision) {
    g_circle = UnitCircle(std::clamp(precision, kFewestSegments, kMostSegments) / 4 * 4);
}

int Draw_GetCirclePrecision() { return g_circle.segments; }

void Draw_Point(float x, float y) { draw_point(x, y, Draw_GetColour()); }
void Draw_PointColour(float x, float y, uint32_t colour) { draw_point(x, y, Draw_Pack(colour)); }

void Draw_Line(float x1, float y1, float x2, float y2) {
    draw_line(x1, y1, x2, y2, Draw_GetColour(), Draw_GetColour());
}

void Draw_LineColour(float x1, float y1, float x2, float y2, uint32_t colour1, uint32_t colour2) {
    draw_line(x1, y1, x2, y2, Draw_Pack(colour1), Draw_Pack(colour2));
}

void Draw_LineWidth(float x1, float y1, float x2, float y2, float width) {
    draw_wide_line(x1, y1, x2, y2, width, Draw_GetColour(), Draw_GetColour());
}

void Draw_LineWidthColour(float x1, float y1, float x2, float y2, float width, uint32_t colour1,
                          uint32_t colour2) {
    draw_wide_line(x1, y1, x2, y2, width, Draw_Pack(colour1), Draw_Pack(colour2));
}

void Draw_Rectangle(float x1, float y1, float x2, float y2, bool outline) {
    const uint32_t colour = Draw_GetColour();
    Draw_RectangleColour(x1, y1, x2, y2, colour, colour, colour, colour, outline);
}

void Draw_RectangleColour(float x1, float y1, float x2, float y2, uint32_t c1, uint32_t c2, uint32_t c3,
                          uint32_t c4, bool outline) {
    offset(x2, y2);
    order_edges(x1, x2);
    order_edges(y1, y2);
    const TexturedVertex a = textured(x1, y1, Draw_Pack(c1));
    const TexturedVertex b = textured(x2, y1, Draw_Pack(c2));
    const TexturedVertex c = textured(x2, y2, Draw_Pack(c3));
    const TexturedVertex d = textured(x1, y2, Draw_Pack(c4));
    submit(outline ? Primitive::LineStrip : Primitive::TriangleFan, {a, b, c, d, a});
    // A strip may leave out the pixels at its corners.
    if (outline) submit(Primitive::PointList, {a, b, c, d});
}

void Draw_RoundRect(float x1, float y1, float x2, float y2, float corner_width, float corner_height,
                    bool outline) {
    Draw_RoundRectGeneral(x1, y1, x2, y2, corner_width, corner_height, Draw_GetColour(), Draw_GetColour(),
                          outline);
}

void Draw_RoundRectColour(float x1, float y1, float x2, float y2, float corner_width, float corner_height,
                          uint32_t centre, uint32_t edge, bool outline) {
    Draw_RoundRectGeneral(x1, y1, x2, y2, corner_width, corner_height, Draw_Pack(centre), Draw_Pack(edge),
                          outline);
}

void Draw_Triangle(float x1, float y1, float x2, float y2, float x3, float y3, bool outline) {
    const uint32_t colour = Draw_GetColour();
    draw_triangle(textured(x1, y1, colour), textured(x2, y2, colour), textured(x3, y3, colour), outline);
}

void Draw_TriangleColour(float x1, float y1, float x2, float y2, float x3, float y3, uint32_t c1, uint32_t c2,
                         uint32_t c3, bool outline) {
    draw_triangle(textured(x1, y1, Draw_Pack(c1)), textured(x2, y2, Draw_Pack(c2)),
                  textured(x3, y3, Draw_Pack(c3)), outline);
}

void Draw_Circle(float x, float y, float radius, bool outline) {
    Draw_Ellipse(x - radius, y - radius, x + radius, y + radius, outline);
}

void Draw_CircleColour(float x, float y, float radius, uint32_t centre, uint32_t edge, bool outline) {
    Draw_EllipseColour(x - radius, y - radius, x + radius, y + radius, centre, edge, outline);
}

void Draw_Ellipse(float x1, float y1, float x2, float y2, bool outline) {
    Draw_EllipseGeneral(x1, y1, x2, y2, Draw_GetColour(), Draw_GetColour(), outline);
}

void Draw_EllipseColour(float x1, float y1, float x2, float y2, uint32_t centre, uint32_t edge,
                        bool outline) {
    Draw_EllipseGeneral(x1, y1, x2, y2, Draw_Pack(centre), Draw_Pack(edge), outline);
}

void Draw_Arrow(float x1, float y1, float x2, float y2, float head_size) {
    const float dx = x2 - x1;
    const float dy = y2 - y1;
    const float length = std::sqrt(dx * dx + dy * dy);
    if (length == 0) return;
    const float head_x = dx * std::min(length, head_size) / length;
    const float head_y = dy * std::min(length, head_size) / length;
    Draw_Line(x1, y1, x2, y2);
    Draw_Triangle(x2 - head_x - head_y / 3, y2 - head_y + head_x / 3, x2, y2, x2 - head_x + head_y / 3,
                  y2 - head_y - head_x / 3, false);
}

void Draw_Button(float x1, float y1, float x2, float y2, bool up) {
    constexpr uint32_t kShadow = 0x808080;
    constexpr float kBevel = 2;
    const uint32_t upper = up ? kColourWhite : kShadow;
    const uint32_t lower = up ? kShadow : kColourWhite;
    Draw_TriangleColour(x1, y1, x2, y1, x1, y2, upper, upper, upper, false);
    Draw_TriangleColour(x1, y2, x2, y1, x2, y2, lower, lower, lower, false);
    Draw_Rectangle(x1 + kBevel, y1 + kBevel, x2 - kBevel, y2 - kBevel, false);
}

void Draw_Healthbar(float x1, float y1, float x2, float y2, float percent, const HealthbarStyle& style) {
    if (style.show_back) draw_bar(x1, y1, x2, y2, style.back_colour, style.show_border);
    if (!(percent > 0)) return;
    percent = std::min(percent, 100.0f);

    const float fraction = percent / 100;
    switch (style.anchor) {
        case BarAnchor::Right: x1 = x2 - (x2 - x1) * fraction; break;
        case BarAnchor::Top: y2 = y1 + (y2 - y1) * fraction; break;
        case BarAnchor::Bottom: y1 = y2 - (y2 - y1) * fraction; break;
        default: x2 = x1 + (x2 - x1) * fraction;
    }
    const uint32_t colour = percent <= 50
                                ? Colour_Merge(style.empty_colour, style.half_colour, percent / 50)
                                : Colour_Merge(style.half_colour, style.full_colour, (percent - 50) / 50);
    draw_bar(x1, y1, x2, y2, colour, style.show_border);
}

void Draw_Clear(uint32_t packed_colour) {
    VertexBuilder_Flush();
    GR_D3D_Clear(packed_colour);
}

void Draw_ClearAlpha(uint32_t colour, float alpha) { Draw_Clear(colour | Graphics_AlphaToByte(alpha) << 24); }

}  // namespace skl

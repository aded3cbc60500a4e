// Untextured shapes, and clearing. Colour arguments take the current alpha; the plain forms also take the
// current colour. Shapes lie one pixel right of and below their coordinates, which puts a point on its pixel.
#pragma once

#include <cstdint>

#include "runtime/graphics/draw_state.h"

namespace skl {

// Segments of a full circle: a multiple of 4 from 4 to 64.
inline constexpr int kDefaultCirclePrecision = 24;
void Draw_SetCirclePrecision(int precision);
int Draw_GetCirclePrecision();

void Draw_Point(float x, float y);
void Draw_PointColour(float x, float y, uint32_t colour);
void Draw_Line(float x1, float y1, float x2, float y2);
void Draw_LineColour(float x1, float y1, float x2, float y2, uint32_t colour1, uint32_t colour2);
void Draw_LineWidth(float x1, float y1, float x2, float y2, float width);
void Draw_LineWidthColour(float x1, float y1, float x2, float y2, float width, uint32_t colour1,
                          uint32_t colour2);

// Both corners are included; an outline passes just outside the second. Colours go clockwise from the
// top-left.
void Draw_Rectangle(float x1, float y1, float x2, float y2, bool outline);
void Draw_RectangleColour(float x1, float y1, float x2, float y2, uint32_t c1, uint32_t c2, uint32_t c3,
                          uint32_t c4, bool outline);

// The corners are quarters of an ellipse of this width and height.
void Draw_RoundRect(float x1, float y1, float x2, float y2, float corner_width, float corner_height,
                    bool outline);
void Draw_RoundRectColour(float x1, float y1, float x2, float y2, float corner_width, float corner_height,
                          uint32_t centre, uint32_t edge, bool outline);

void Draw_Triangle(float x1, float y1, float x2, float y2, float x3, float y3, bool outline);
void Draw_TriangleColour(float x1, float y1, float x2, float y2, float x3, float y3, uint32_t c1, uint32_t c2,
                         uint32_t c3, bool outline);

void Draw_Circle(float x, float y, float radius, bool outline);
void Draw_CircleColour(float x, float y, float radius, uint32_t centre, uint32_t edge, bool outline);
void Draw_Ellipse(float x1, float y1, float x2, float y2, bool outline);
void Draw_EllipseColour(float x1, float y1, float x2, float y2, uint32_t centre, uint32_t edge, bool outline);

void Draw_Arrow(float x1, float y1, float x2, float y2, float head_size);
void Draw_Button(float x1, float y1, float x2, float y2, bool up);

// The edge that a bar grows from. Any other number means the left.
enum class BarAnchor { Left, Right, Top, Bottom };

struct HealthbarStyle {
    uint32_t back_colour = 0;
    uint32_t empty_colour = 0;
    uint32_t half_colour = 0;
    uint32_t full_colour = 0;
    BarAnchor anchor = BarAnchor::Left;
    bool show_back = true;
    bool show_border = true;
};
void Draw_Healthbar(float x1, float y1, float x2, float y2, float percent, const HealthbarStyle& style);

// Clears colour, depth and stencil of the bound targets.
void Draw_Clear(uint32_t packed_colour);
void Draw_ClearAlpha(uint32_t colour, float alpha);

}  // namespace skl

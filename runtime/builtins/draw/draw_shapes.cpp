// The built-ins for colours, the drawing state, shapes, primitives, clearing and reading pixels.
#include "runtime/builtins/builtins.h"
#include "runtime/builtins/typed_builtin.h"
#include "runtime/draw/capture.h"
#include "runtime/draw/primitive.h"
#include "runtime/draw/shapes.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/surface.h"
#include "runtime/sprites/artwork_settings.h"
#include "runtime/world/cameras/views.h"
#include "runtime/world/motion/path.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr float kDefaultCorner = 10;

uint32_t make_colour_hsv(float hue, float saturation, float value) {
    return Colour_FromHSV(ColourHSV_Clamp(hue, saturation, value));
}

template <float ColourHSV::*kPart>
float hsv_part(uint32_t colour) {
    return Colour_ToHSV(colour).*kPart;
}

uint32_t get_colour() { return Draw_GetColour() & kColourMask; }

void roundrect(float x1, float y1, float x2, float y2, bool outline) {
    Draw_RoundRect(x1, y1, x2, y2, kDefaultCorner, kDefaultCorner, outline);
}

void roundrect_colour(float x1, float y1, float x2, float y2, uint32_t centre, uint32_t edge, bool outline) {
    Draw_RoundRectColour(x1, y1, x2, y2, kDefaultCorner, kDefaultCorner, centre, edge, outline);
}

// These two take any positive number for an outline, where truth begins above 0.5.
void roundrect_ext(float x1, float y1, float x2, float y2, float corner_width, float corner_height,
                   float outline) {
    Draw_RoundRect(x1, y1, x2, y2, corner_width, corner_height, outline > 0);
}

void triangle(float x1, float y1, float x2, float y2, float x3, float y3, float outline) {
    Draw_Triangle(x1, y1, x2, y2, x3, y3, outline > 0);
}

void healthbar(float x1, float y1, float x2, float y2, float percent, uint32_t back, uint32_t empty,
               uint32_t full, BarAnchor anchor, bool show_back, bool show_border) {
    Draw_Healthbar(x1, y1, x2, y2, percent,
                   {back, empty, Colour_Merge(empty, full, 0.5f), full, anchor, show_back, show_border});
}

RValue pixel_in_room(float x, float y) {
    if (const int surface = GR_Surface_GetTarget(); surface != kNoSurface) {
        const ScreenPoint point = Graphics_RoomToTarget(x, y);
        return Surface_GetPixel(surface, point.x, point.y);
    }
    const ScreenPoint point = Graphics_RoomToWindowInView(g_World.globals.view_current, x, y);
    return Graphics_GetPixel(point.x, point.y);
}

}  // namespace

SKL_BUILTIN_GROUP(Colours) {
    Builtin_Bind<Colour_Make>("make_colour_rgb");
    Builtin_Bind<make_colour_hsv>("make_colour_hsv");
    Builtin_Bind<Colour_GetRed>("colour_get_red");
    Builtin_Bind<Colour_GetGreen>("colour_get_green");
    Builtin_Bind<Colour_GetBlue>("colour_get_blue");
    Builtin_Bind<hsv_part<&ColourHSV::hue>>("colour_get_hue");
    Builtin_Bind<hsv_part<&ColourHSV::saturation>>("colour_get_saturation");
    Builtin_Bind<hsv_part<&ColourHSV::value>>("colour_get_value");
    Builtin_Bind<Colour_Merge>("merge_colour");
    Builtin_Bind<Draw_SetColour>("draw_set_colour");
    Builtin_Bind<get_colour>("draw_get_colour");
}

SKL_BUILTIN(draw_set_alpha, 1) { Draw_SetAlpha(args.float32(0)); }
SKL_BUILTIN(draw_get_alpha, 0) { result = Draw_GetAlpha(); }
SKL_BUILTIN(shader_enable_corner_id, 1) { g_DrawState.corner_ids = args.boolean(0); }
SKL_BUILTIN(draw_enable_drawevent, 1) { g_World.globals.draw_events_enabled = args.boolean(0); }
SKL_BUILTIN(draw_enable_swf_aa, 1) { g_ArtworkSettings.vector_antialias = args.boolean(0); }
SKL_BUILTIN(draw_get_swf_aa_level, 0) { result = g_ArtworkSettings.vector_antialias_level; }
SKL_BUILTIN(draw_set_swf_aa_level, 1) {
    g_ArtworkSettings.vector_antialias_level = std::clamp(args.float32(0), 0.0f, 1.0f);
}
SKL_BUILTIN(draw_get_enable_skeleton_blendmodes, 0) { result = g_ArtworkSettings.skeleton_blend_modes; }

SKL_BUILTIN(draw_enable_skeleton_blendmodes, 1) {
    g_ArtworkSettings.skeleton_blend_modes = args.boolean(0);
    result = -1;
}

SKL_BUILTIN(draw_clear, 1) { Draw_Clear(args.uint32(0) | kAlphaMask); }
SKL_BUILTIN(draw_clear_alpha, 2) { Draw_ClearAlpha(args.uint32(0), args.float32(1)); }
SKL_BUILTIN(draw_getpixel_ext, 2) { result = pixel_in_room(args.float32(0), args.float32(1)); }
SKL_BUILTIN(draw_getpixel, 2) {
    result = Pixel_WithoutAlpha(pixel_in_room(args.float32(0), args.float32(1)));
}

SKL_BUILTIN_GROUP(Shapes) {
    Builtin_Bind<Draw_SetCirclePrecision>("draw_set_circle_precision");
    Builtin_Bind<Draw_GetCirclePrecision>("draw_get_circle_precision");
    Builtin_Bind<Draw_Point>("draw_point");
    Builtin_Bind<Draw_PointColour>("draw_point_colour");
    Builtin_Bind<Draw_Line>("draw_line");
    Builtin_Bind<Draw_LineColour>("draw_line_colour");
    Builtin_Bind<Draw_LineWidth>("draw_line_width");
    Builtin_Bind<Draw_LineWidthColour>("draw_line_width_colour");
    Builtin_Bind<Draw_Rectangle>("draw_rectangle");
    Builtin_Bind<Draw_RectangleColour>("draw_rectangle_colour");
    Builtin_Bind<roundrect>("draw_roundrect");
    Builtin_Bind<roundrect_colour>("draw_roundrect_colour");
    Builtin_Bind<roundrect_ext>("draw_roundrect_ext");
    Builtin_Bind<Draw_RoundRectColour>("draw_roundrect_colour_ext");
    Builtin_Bind<triangle>("draw_triangle");
    Builtin_Bind<Draw_TriangleColour>("draw_triangle_colour");
    Builtin_Bind<Draw_Circle>("draw_circle");
    Builtin_Bind<Draw_CircleColour>("draw_circle_colour");
    Builtin_Bind<Draw_Ellipse>("draw_ellipse");
    Builtin_Bind<Draw_EllipseColour>("draw_ellipse_colour");
    Builtin_Bind<Draw_Arrow>("draw_arrow");
    Builtin_Bind<Draw_Button>("draw_button");
    Builtin_Bind<healthbar>("draw_healthbar");
}

SKL_BUILTIN(draw_path, 4) {
    const CPath* path = Path_Get(args.int32(0));
    if (!path) return Error_Raise("Trying to drawn non-existing path.");
    if (args.boolean(3)) return path->Draw(0, 0, true);
    path->Draw(args.float32(1), args.float32(2), false);
}

SKL_BUILTIN(draw_primitive_begin, 1) { Draw_PrimitiveBegin(args.int32(0)); }
SKL_BUILTIN(draw_primitive_begin_texture, 2) {
    Draw_PrimitiveBegin(args.int32(0), args.number_or_pointer(1));
}

SKL_BUILTIN_GROUP(Primitives) {
    Builtin_Bind<Draw_Vertex>("draw_vertex");
    Builtin_Bind<Draw_VertexColour>("draw_vertex_colour");
    Builtin_Bind<Draw_VertexTexture>("draw_vertex_texture");
    Builtin_Bind<Draw_VertexTextureColour>("draw_vertex_texture_colour");
    Builtin_Bind<Draw_PrimitiveEnd>("draw_primitive_end");
}

}  // namespace skl

// The built-ins that make, target, draw, read and save surfaces, and that save the screen or record GIFs.
#include "runtime/builtins/builtins.h"
#include "runtime/builtins/draw_arguments.h"
#include "runtime/builtins/graphics/texture_queries.h"
#include "runtime/builtins/typed_builtin.h"
#include "runtime/data/game_data.h"
#include "runtime/draw/capture.h"
#include "runtime/draw/gif_recorder.h"
#include "runtime/draw/surface_commands.h"
#include "runtime/graphics/display.h"
#include "runtime/graphics/surface_draw.h"

namespace skl {
namespace {

// The drawing function, for a surface that must exist.
template <auto kDraw>
struct Checked;

template <typename Result, typename... Parameters, Result (*kDraw)(int, Parameters...)>
struct Checked<kDraw> {
    static void draw(int surface, Parameters... arguments) {
        if (Surface_Require(surface)) kDraw(surface, arguments...);
    }
};

template <auto kDraw>
void bind_draw(const char* name) {
    Builtin_Bind<Checked<kDraw>::draw>(name);
}

void draw_part(int surface, float left, float top, float width, float height, float x, float y) {
    GR_Surface_DrawPart(surface, left, top, width, height, x, y, 1, 1, kColourWhite, Draw_GetAlpha());
}

void draw_stretched(int surface, float x, float y, float width, float height) {
    GR_Surface_DrawStretched(surface, x, y, width, height, kColourWhite, Draw_GetAlpha());
}

void draw_tiled_ext(int surface, float x, float y, float xscale, float yscale, uint32_t colour, float alpha) {
    const std::optional<QuadRegion> room = Draw_RoomArea();
    if (!room || !Surface_Require(surface)) return;
    GR_Surface_DrawTiled(surface, x, y, xscale, yscale, true, true, 0, 0, room->width, room->height, colour,
                         alpha);
}

void draw_tiled(int surface, float x, float y) {
    draw_tiled_ext(surface, x, y, 1, 1, kColourWhite, Draw_GetAlpha());
}

}  // namespace

SKL_BUILTIN_GROUP(Surfaces) {
    Builtin_Bind<Surface_Free>("surface_free");
    Builtin_Bind<GR_Surface_Exists>("surface_exists");
    Builtin_Bind<GR_Surface_GetWidth>("surface_get_width");
    Builtin_Bind<GR_Surface_GetHeight>("surface_get_height");
    Builtin_Bind<GR_Surface_SetTarget>("surface_set_target_ext");
    Builtin_Bind<GR_Surface_ResetTarget>("surface_reset_target");
    Builtin_Bind<GR_Surface_GetTarget>("surface_get_target");
    Builtin_Bind<GR_Surface_GetTargetExt>("surface_get_target_ext");
    Builtin_Bind<Surface_GetPixel>("surface_getpixel_ext");

    bind_draw<GR_Surface_Draw>("draw_surface");
    bind_draw<GR_Surface_DrawExt>("draw_surface_ext");
    bind_draw<GR_Surface_DrawGeneral>("draw_surface_general");
    bind_draw<draw_part>("draw_surface_part");
    bind_draw<GR_Surface_DrawPart>("draw_surface_part_ext");
    bind_draw<draw_stretched>("draw_surface_stretched");
    bind_draw<GR_Surface_DrawStretched>("draw_surface_stretched_ext");
    Builtin_Bind<draw_tiled>("draw_surface_tiled");
    Builtin_Bind<draw_tiled_ext>("draw_surface_tiled_ext");
}

SKL_BUILTIN(surface_create, kAnyCount) {
    const auto pixel_format =
        args.has(2) ? static_cast<SurfaceFormat>(args.int32(2)) : SurfaceFormat::Rgba8Unorm;
    result = Surface_Create(args.int32(0), args.int32(1), pixel_format);
}

SKL_BUILTIN(surface_create_ext, 3) { Error_Raise("surface_create_ext() not supported"); }

SKL_BUILTIN(surface_resize, 3) {
    if (Surface_Resize(args.int32(0), args.int32(1), args.int32(2))) result = true;
}

SKL_BUILTIN(surface_format_is_supported, 1) {
    result = GR_Surface_IsFormatSupported(static_cast<SurfaceFormat>(args.int32(0)));
}

SKL_BUILTIN(surface_get_format, 1) { result = static_cast<int>(GR_Surface_GetFormat(args.int32(0))); }
SKL_BUILTIN(surface_get_texture, 1) { result = Texture_ToValue({GR_Surface_GetTexture(args.int32(0))}); }
SKL_BUILTIN(surface_depth_disable, 1) { GR_Surface_SetDepthEnabled(!args.boolean(0)); }
SKL_BUILTIN(surface_get_depth_disable, 0) { result = !GR_Surface_IsDepthEnabled(); }
SKL_BUILTIN(surface_set_target, 1) { result = GR_Surface_SetTarget(0, args.int32(0)); }

SKL_BUILTIN(surface_getpixel, 3) {
    result = Pixel_WithoutAlpha(Surface_GetPixel(args.int32(0), args.int32(1), args.int32(2)));
}

SKL_BUILTIN(surface_copy, 4) {
    Surface_Copy(args.int32(0), args.int32(1), args.int32(2), args.int32(3),
                 Surface_WholeArea(args.int32(3)));
}

SKL_BUILTIN(surface_copy_part, 8) {
    Surface_Copy(args.int32(0), args.int32(1), args.int32(2), args.int32(3), Args_PixelRect(args, 4));
}

SKL_BUILTIN(surface_save, 2) {
    Surface_Save(args.int32(0), args.string(1), Surface_WholeArea(args.int32(0)), "F_SurfaceSave");
}
SKL_BUILTIN(surface_save_part, 6) {
    Surface_Save(args.int32(0), args.string(1), Args_PixelRect(args, 2), "F_SurfaceSavePart");
}
SKL_BUILTIN(screen_save, 1) { Screen_Save(args.string(0), Graphics_GetAppSurfaceRect()); }
SKL_BUILTIN(screen_save_part, 5) { Screen_Save(args.string(0), Args_PixelRect(args, 1)); }

SKL_BUILTIN_IF(gif_open, kAnyCount, Data_LayerMode) {
    if (!args.has(1)) return Error_Raise("gif_open: must specify dimensions for gif");
    result = Gif_Open(args.int32(0), args.int32(1), args.int32_or(2, kColourBlack));
}

SKL_BUILTIN_IF(gif_add_surface, 3, Data_LayerMode) {
    result = Builtin_Status(Gif_AddSurface(args.int32(0), args.int32(1), args.int32(2), args.int32_or(3, 0),
                                           args.int32_or(4, 0), args.int32_or(5, 1) != 0));
}

SKL_BUILTIN_IF(gif_save, 2, Data_LayerMode) {
    result = Builtin_Status(Gif_Save(args.int32(0), args.string(1)));
}
SKL_BUILTIN_IF(gif_save_buffer, 1, Data_LayerMode) { result = Gif_SaveBuffer(args.int32(0)); }

}  // namespace skl

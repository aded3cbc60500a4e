// The window_* and display_* built-ins.
#include "runtime/platform/window.h"

#include "runtime/builtins/builtins.h"
#include "runtime/builtins/typed_builtin.h"
#include "runtime/graphics/display.h"
#include "runtime/graphics/present.h"
#include "runtime/platform/clock.h"
#include "runtime/world/cameras/views.h"

namespace skl {
namespace {

enum TimingMethod { kTimingBySleep = 0, kTimingByVsync = 1 };

ScreenPoint mouse_in_view(const Args& args) {
    const ScreenPoint mouse = Graphics_WindowToPicture({Window_GetMouseX(), Window_GetMouseY()});
    return Graphics_WindowToRoomInView(args.int32(0), mouse.x, mouse.y);
}

void do_nothing(SKL_NATIVE_PARAMETERS) {}
void answer_zero(SKL_NATIVE_PARAMETERS) { result = 0; }

}  // namespace

SKL_BUILTIN_GROUP(Display) {
    Builtin_Bind<Display_GetWidth>("display_get_width");
    Builtin_Bind<Display_GetHeight>("display_get_height");
    Builtin_Bind<Display_GetFrequency>("display_get_frequency");
    Builtin_Bind<Display_GetMouseX>("display_mouse_get_x");
    Builtin_Bind<Display_GetMouseY>("display_mouse_get_y");
    Builtin_Bind<Display_SetMousePos>("display_mouse_set");
    Builtin_Bind<Timing_SetSleepMargin>("display_set_sleep_margin");
}

SKL_BUILTIN(display_reset, 1) { Display_Reset(args.int32(0), args.boolean_or(1, false)); }
SKL_BUILTIN(display_get_sleep_margin, 0) { result = static_cast<uint32_t>(Timing_GetSleepMargin()); }
SKL_BUILTIN(display_get_timing_method, 0) {
    result = int{Vsync_State().sleep_timing ? kTimingBySleep : kTimingByVsync};
}

SKL_BUILTIN(display_set_timing_method, 1) {
    const int method = args.int32(0);
    if (method == kTimingBySleep || method == kTimingByVsync)
        Vsync_State().sleep_timing = method == kTimingBySleep;
}

SKL_BUILTIN_GROUP(Window) {
    Builtin_Bind<Window_SetFullscreen>("window_set_fullscreen");
    Builtin_Bind<Window_IsFullscreen>("window_get_fullscreen");
    Builtin_Bind<Window_SetShowBorder>("window_set_showborder");
    Builtin_Bind<Window_HasBorder>("window_get_showborder");
    Builtin_Bind<Window_GetCaption>("window_get_caption");
    Builtin_Bind<Window_SetCursor>("window_set_cursor");
    Builtin_Bind<Window_GetCursor>("window_get_cursor");
    Builtin_Bind<Window_SetColour>("window_set_colour");
    Builtin_Bind<Window_GetColour>("window_get_colour");
    Builtin_Bind<Window_SetMinWidth>("window_set_min_width");
    Builtin_Bind<Window_SetMaxWidth>("window_set_max_width");
    Builtin_Bind<Window_SetMinHeight>("window_set_min_height");
    Builtin_Bind<Window_SetMaxHeight>("window_set_max_height");
    Builtin_Bind<Window_SetPosition>("window_set_position");
    Builtin_Bind<Window_SetSize>("window_set_size");
    Builtin_Bind<Window_SetRectangle>("window_set_rectangle");
    Builtin_Bind<Window_Center>("window_center");
    Builtin_Bind<Window_GetX>("window_get_x");
    Builtin_Bind<Window_GetY>("window_get_y");
    Builtin_Bind<Window_GetClientWidth>("window_get_width");
    Builtin_Bind<Window_GetClientHeight>("window_get_height");
    Builtin_Bind<Window_GetMouseX>("window_mouse_get_x");
    Builtin_Bind<Window_GetMouseY>("window_mouse_get_y");
    Builtin_Bind<Window_SetMousePos>("window_mouse_set");
}

SKL_BUILTIN(window_get_visible, 0) { result = Window_Visible; }
SKL_BUILTIN(window_set_caption, 1) { Window_SetCaption(args.string(0), false); }
SKL_BUILTIN(window_view_mouse_get_x, 1) { result = mouse_in_view(args).x; }
SKL_BUILTIN(window_view_mouse_get_y, 1) { result = mouse_in_view(args).y; }
SKL_BUILTIN(window_views_mouse_get_x, 0) { result = IO_GetMouseRoomX(0); }
SKL_BUILTIN(window_views_mouse_get_y, 0) { result = IO_GetMouseRoomY(0); }

SKL_BUILTIN(window_get_visible_rects, 4) {
    const std::vector<double> edges =
        Window_GetVisibleRects(args.real(0), args.real(1), args.real(2), args.real(3));
    result = RValue_MakeArray({edges.begin(), edges.end()});
}

// Scripts may call these, but they mean nothing on a desktop.
SKL_BUILTIN_GROUP(WindowWithoutEffect) {
    for (const char* name :
         {"window_set_visible", "window_set_showicons", "window_set_stayontop", "window_set_sizeable"}) {
        Code_Function_Register(name, do_nothing, 1);
    }
    for (const char* name :
         {"window_get_showicons", "window_get_stayontop", "window_get_sizeable", "display_get_orientation"}) {
        Code_Function_Register(name, answer_zero, 0);
    }
    Code_Function_Register("window_default", do_nothing, 0);
    Code_Function_Register("window_view_mouse_set", do_nothing, 3);
    Code_Function_Register("window_views_mouse_set", do_nothing, 2);
    Code_Function_Register("display_set_windows_alternate_sync", answer_zero, 1);
    Code_Function_Register("display_set_ui_visibility", answer_zero, 1);
}

}  // namespace skl

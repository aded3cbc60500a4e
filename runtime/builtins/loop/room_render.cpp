// How the room reaches the window: the application surface and the GUI.
#include "runtime/loop/room_render.h"

#include "runtime/core/calls/builtin.h"
#include "runtime/loop/gui_view.h"

namespace skl {

SKL_BUILTIN(application_surface_enable, 1) { Render_EnableApplicationSurface(args.boolean(0)); }
SKL_BUILTIN(application_surface_draw_enable, 1) { Render_Settings().draw_surface = args.boolean(0); }

SKL_BUILTIN(display_set_gui_size, 2) { Gui_SetSize(args.int32(0), args.int32(1)); }

SKL_BUILTIN(display_set_gui_maximise, kAnyCount) {
    const auto offset = [&](int i) { return args.has(i) ? std::optional(args.float32(i)) : std::nullopt; };
    Gui_Maximise(args.float32_or(0, 1), args.float32_or(1, 1), offset(2), offset(3));
}

}  // namespace skl

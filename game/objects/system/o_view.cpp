// Sets up the fonts, the window, and every room's view and pictures.
#include "game/objects/system/system.h"

namespace game {

SKL_EVENT(o_view, Create_0) {
    self[persistent] = true;
    self[en] = font_add("dat1", 6, false, false, 0, 0);
    self[zh] = font_add("dat2", 8, false, false, 0, 0);
    display_reset(0, true);
    display_set_gui_size(kViewWidth, kViewHeight);
    surface_resize(application_surface(), kSurfaceWidth, kSurfaceHeight);
    self[alarm][0] = 1;
}

// The window is centred only when it has had time to take its size.
SKL_EVENT(o_view, Alarm_0) {
    window_set_size(kSurfaceWidth, kSurfaceHeight);
    self[alarm][1] = 2;
}

SKL_EVENT(o_view, Alarm_1) { window_center(); }

SKL_EVENT(o_view, Step_0) { window_size(); }

// Room Start.
SKL_EVENT(o_view, Other_4) {
    show_first_view();
    camera_set_view_size(view_camera(), kViewWidth, kViewHeight);
    // All that the room will show is loaded now, so that a boss's entrance does not hold up a frame.
    texture_flush("transient");
    texture_prefetch(room_get_name(current_room()));
}

}  // namespace game

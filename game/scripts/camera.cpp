#include "game/game.h"

namespace game {

Num cam_x() {
    SKL_FRAME(cam_x);
    return camera_get_view_x(view_camera());
}

Num cam_y() {
    SKL_FRAME(cam_y);
    return camera_get_view_y(view_camera());
}

void cam_set_pos(Num left_edge, Num top_edge) {
    SKL_FRAME(cam_set_pos);
    camera_set_view_pos(view_camera(), left_edge, top_edge);
}

void cam_y_add(Num amount) {
    SKL_FRAME(cam_y_add);
    cam_set_pos(cam_x(), cam_y() + amount);
}

int x_in_cam(Self self, Num margin) {
    SKL_FRAME(x_in_cam);
    return x_in_view_at(self, cam_x(), margin);
}

int x_in_view_at(Self self, Num view_x, Num margin) {
    if (self[x] < view_x + margin) {
        self[x] = view_x + margin;
        return 1;
    }
    if (self[x] > view_x + kViewWidth - margin) {
        self[x] = view_x + kViewWidth - margin;
        return -1;
    }
    return 0;
}

}  // namespace game

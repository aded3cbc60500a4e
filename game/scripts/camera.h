// The game's one view.
#pragma once

#include "runtime/script/script.h"

namespace game {

inline constexpr int kViewWidth = 416;
inline constexpr int kViewHeight = 240;

// The view's top-left corner in the room.
Num cam_x();
Num cam_y();
void cam_set_pos(Num left_edge, Num top_edge);
void cam_y_add(Num amount);

// Keeps x inside the view. Gives 1 when it was pushed in at the left, -1 at the right, else 0.
int x_in_cam(Self self, Num margin);
// The same for a view whose left edge is there.
int x_in_view_at(Self self, Num view_x, Num margin);

}  // namespace game

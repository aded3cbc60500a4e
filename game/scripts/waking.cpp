#include "game/game.h"

namespace game {
namespace {

bool in_view_columns(Self self, Num margin) {
    const Num view_x = cam_x();
    return self[bbox_right] >= view_x + margin && self[bbox_left] <= view_x + kViewWidth - margin;
}

bool in_view_rows(Self self, Num margin) {
    const Num view_y = cam_y();
    return self[bbox_bottom] >= view_y + margin && self[bbox_top] <= view_y + kViewHeight - margin;
}

bool is_at_entry_edge(Self self, Num margin) {
    const Num entry = self[wake_side];
    if (entry == kInView) return in_view(self, margin);
    if (entry == kLeftOfView) return in_view_rows(self, margin) && self[bbox_right] <= cam_x() + margin;
    if (entry == kRightOfView)
        return in_view_rows(self, margin) && self[bbox_left] >= cam_x() + kViewWidth - margin;
    if (entry == kAboveView) return in_view_columns(self, margin) && self[bbox_bottom] <= cam_y() + margin;
    return in_view_columns(self, margin) && self[bbox_top] >= cam_y() + kViewHeight - margin;
}

bool players_passed_trigger(Self self) {
    if (!instance_exists(obj::o_player)) return false;
    const Point players = get_player_pos();
    const Num entry = self[wake_side];
    if (entry == 0) return players.x >= self[wake_at] && in_view_rows(self, 0);
    if (entry == 1) return players.x <= self[wake_at] && in_view_rows(self, 0);
    if (entry == 2) return players.y >= self[wake_at] && in_view_columns(self, 0);
    return players.y <= self[wake_at] && in_view_columns(self, 0);
}

}  // namespace

bool in_view(Self self, OrZero margin) {
    SKL_FRAME(in_view);
    return in_view_columns(self, margin) && in_view_rows(self, margin);
}

bool is_come(Self self, OrZero margin) {
    SKL_FRAME(is_come);
    if (!global[play]) return false;
    return self[wake_at] == -1 ? is_at_entry_edge(self, margin) : players_passed_trigger(self);
}

}  // namespace game

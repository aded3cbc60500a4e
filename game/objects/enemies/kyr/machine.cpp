#include "game/objects/enemies/kyr/machine.h"

namespace game {

bool wakes_up(Self self) {
    if (!is_come(self)) return false;
    wake(self);
    player_dir(self);
    return true;
}

void fire_rifle(Self self, Point from, Num aim) {
    if (!in_view(self)) return;
    play_sound(snd::kyr_shot, 3);
    create(from, obj::o_blt_kyr_aimed)[init](aim, self[bspd]);
}

bool is_past_edge(Self self, Num side, Num margin) {
    return side < 0 ? self[x] < cam_x() - margin : self[x] > cam_x() + kViewWidth + margin;
}

bool is_past_edges(Self self, Num margin) {
    return is_past_edge(self, -1, margin) || is_past_edge(self, 1, margin);
}

}  // namespace game

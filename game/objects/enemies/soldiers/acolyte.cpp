// The cathedral's walkers, both faster than a player. The acolyte turns at walls and hops off ledges; the
// verger, o_enemy80a, is armoured and never leaves his floor.
#include "game/objects/enemies/soldiers/walker.h"

namespace game {
namespace {

constexpr int kLostAhead = 64;
constexpr int kLowFrame = 1, kBackFrame = 2;

void add_quick_walk(Self self) {
    anim_add(self, kWalk, {.event = kGroundLogic, .image = {0, 1, 2, 3, 1, 4}, .time = evenly(6, 5)});
}

bool has_run_out_of_view(Self self) {
    return self[image_xscale] > 0 ? self[x] > cam_x() + kViewWidth + kLostAhead
                                  : self[x] < cam_x() - kLostAhead;
}

}  // namespace

SKL_EVENT(o_enemy80, Create_0) {
    event_inherited(self);
    self[hp] = 20;
    self[walk_spd] = 1.6;
    self[jump_xspd] = 1.5;
    self[jump_spd] = kHighHop;
}

// The other states are the knife runner's.
SKL_STATES(o_enemy80) {
    add_quick_walk(self);
    event_inherited(self);
}

SKL_GROUND_LOGIC(o_enemy80) {
    if (in_state(self, kWait)) {
        wait_to_walk(self);
    } else if (!on_land(self)) {
        jump_off(self, self[jump_spd]);
    } else {
        walk_turning_at_walls(self);
        if (has_run_out_of_view(self)) instance_destroy(self);
    }
}

SKL_EVENT(o_enemy80, Draw_0) {
    draw_shifted(self, self[image_index] == kBackFrame ? -1 : 0, self[image_index] == kLowFrame ? 1 : 0);
}

SKL_EVENT(o_enemy80a, Create_0) {
    event_inherited(self);
    self[hp] = 80;
    self[walk_spd] = 1.8;
}

SKL_STATES(o_enemy80a) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    add_quick_walk(self);
    add_common_die_state(self, kLowFrame);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy80a) {
    if (in_state(self, kWait)) return wait_to_walk(self);
    if (!pos_land(self, self[image_xscale])) turn_around(self);
    walk_turning_at_walls(self);
    remove_if_far_away(self);
}

}  // namespace game

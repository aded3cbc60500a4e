// What the ceiling dropper lets go: a mine (o_enemy66), and a gun pod (o_enemy67) that fires once on its way
// down. Both fall through any ground.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kMuzzleDepth = 5;

void begin_fall(Self self, int hit_points) {
    event_inherited(self);
    self[hp] = hit_points;
    wake(self);
    self[yspd] = 1;
    self[grav] = 0.1;
}

void enter_fall_state(Self self, int frame_steps) {
    anim_add(self, kFall, {.event = kAirLogic, .image = {0, 1}, .time = evenly(2, frame_steps)});
    anim_switch(self, kFall);
}

void fall_out_of_view(Self self) {
    apply_gravity(self);
    self[y] += self[yspd];
    if (self[bbox_top] > cam_y() + kViewHeight) instance_destroy(self);
}

}  // namespace

SKL_EVENT(o_enemy66, Create_0) { begin_fall(self, 20); }
SKL_STATES(o_enemy66) { enter_fall_state(self, 4); }
SKL_SHARED_AIR_LOGIC(o_enemy66, fall_out_of_view);
SKL_SHARED_DEATH(o_enemy66, machine_death);

SKL_EVENT(o_enemy67, Create_0) {
    begin_fall(self, 30);
    self[act_time] = 40;
    self[bspd] = 1.6;
}

SKL_STATES(o_enemy67) { enter_fall_state(self, 5); }

SKL_AIR_LOGIC(o_enemy67) {
    self[act_time] -= 1;
    if (self[act_time] == 0) {
        const Point from = muzzle(self, 0, kMuzzleDepth);
        const Num aim = get_near_player_dir(from.x, from.y);
        create(from, obj::o_blt_e_pellet)[init](aim, self[bspd]);
    }
    fall_out_of_view(self);
}

SKL_SHARED_DEATH(o_enemy67, machine_death);

}  // namespace game

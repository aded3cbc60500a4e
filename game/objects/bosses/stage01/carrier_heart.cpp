// The carrier's heart, hidden until the last gun is gone. It fires two turns of a spiral and then an aimed
// stream, while grenades tumble from three points of the hull. Its death ends the fight.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var of{"of"};      // [step] where the grenade starts
const Var ix{"ix"};      // [step] and to which side it flies
const Var ai{"ai"};      // a Pattern
const Var bdir{"bdir"};  // the spiral's direction, or the number of aimed bullets so far

enum Pattern { kSpiral, kAimed };

constexpr int kSpiralTurn = -20, kSpiralEnd = -720;
constexpr int kAimedBullets = 18;

void begin_pattern(Self self, Pattern pattern) {
    self[ai] = pattern;
    self[bdir] = 0;
}

void fire_next_bullet(Self self) {
    const Point from = offset(self, 0, 8);
    if (self[ai] == kSpiral) {
        shoot(obj::o_blt_e_aimed, from, self[bdir], self[bspd]);
        self[bdir] += kSpiralTurn;
        if (self[bdir] <= kSpiralEnd) begin_pattern(self, kAimed);
    } else {
        shoot(obj::o_blt_e_aimed, from, get_near_player_dir(from.x, from.y), self[bspd]);
        self[bdir] += 1;
        if (self[bdir] >= kAimedBullets) begin_pattern(self, kSpiral);
    }
}

void throw_grenade(Self self) {
    const Num turn = self[step];
    const Point from = offset(self, self[of][turn][0], self[of][turn][1]);
    if (from.x >= cam_x() && from.x <= cam_x() + kViewWidth) {
        create(from, obj::grenade)[init](self[ix][turn], 0.5, -1.5);
    }
    self[step] = (turn + 1) % 3;
}

}  // namespace

SKL_EVENT(o_enemy05d, Create_0) {
    event_inherited(self);
    self[hp] = per_player(1400);
    self[image_speed] = 0.3;
    self[boss] = 1;
    self[step] = 0;
    self[shot_tm] = 90;
    self[act_time] = self[shot_tm];
    self[of] = array(array(44, 1), array(-18, -9), array(-35, -20));
    self[ix] = array(-1, 1, -1);
    self[bspd] = 2;
    begin_pattern(self, kSpiral);
}

SKL_IMPLEMENT(o_enemy05d, Create_0, init) { self[dx] = args[0]; }

SKL_STATE_METHOD(o_enemy05d, shot_start) {
    self[visible] = true;
    self[unhit] = kShotsHurt;
}

SKL_STATE_METHOD(o_enemy05d, shot_update) {
    if (args[0] == 0) fire_next_bullet(self);
}

SKL_STATES(o_enemy05d) {
    anim_add(self, kHide, {.event = kAirLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kAirLogic,
              .image = frame_range(0, 3),
              .time = evenly(4, 3),
              .start = self[shot_start],
              .update = self[shot_update]});
    anim_switch(self, kHide);
}

SKL_AIR_LOGIC(o_enemy05d) {
    if (in_state(self, kShot) && every(self, act_time, self[shot_tm])) throw_grenade(self);
}

SKL_DEATH(o_enemy05d) {
    instance_destroy(self);
    take_all_enemies_along(self);
}

}  // namespace game

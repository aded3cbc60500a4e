// What the dragonfly carries: a hull that throws eggs to either side in turn, and three claws that drop
// shots. Shots pass through both, and the dragonfly moves and removes them.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr int kLeftThrow = 2, kRightThrow = 6;  // places in the hull's loop
constexpr int kRelease = 2;                     // in a claw's

void create_part(Self self, int part_depth) {
    event_inherited(self);
    self[depth] = part_depth;
    self[boss] = 1;
    wake_covered(self);
}

void go_limp(Self self) { anim_switch(self, kDying); }

}  // namespace

SKL_EVENT(o_enemy53a, Create_0) {
    create_part(self, 9);
    self[undmg] = 0;
}

SKL_STATE_METHOD(o_enemy53a, fly_update) {
    if (!is_any_of(args[0], kLeftThrow, kRightThrow)) return;
    const int side = args[0] == kLeftThrow ? -1 : 1;
    const Val egg = create(offset(self, 42 * side, -12), obj::o_blt_e_side_throw);
    egg[init](side, -random_range(3, 4));
}

SKL_STATE_IMPLEMENT(o_enemy53a, die_start) { self[undmg] = 1; }

SKL_STATES(o_enemy53a) {
    anim_add(self, kCome, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly,
             {.event = kAirLogic,
              .image = {0, 1, 2, 1, 0, 3, 4, 3},
              .time = {60, 70, 90, 100, 160, 170, 190, 200},
              .update = self[fly_update]});
    anim_add(self, kDying, {.event = kAirLogic, .image = {0}, .start = self[die_start]});
    anim_switch(self, kCome);
}

SKL_SHARED_DEATH(o_enemy53a, go_limp);

SKL_EVENT(o_enemy53b, Create_0) { create_part(self, 8); }

SKL_STATE_METHOD(o_enemy53b, shot_update) {
    if (args[0] == kRelease) shoot(obj::o_blt_e_slow, offset(self, 0, 4), 270, 0.8);
}

SKL_STATES(o_enemy53b) {
    anim_add(self, kCome, {.event = kAirLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kAirLogic,
              .image = {0, 1, 2, 1},
              .time = {180, 190, 220, 230},
              .update = self[shot_update]});
    anim_add(self, kDying, {.event = kAirLogic, .image = {2}});
    anim_switch(self, kCome);
}

SKL_SHARED_DEATH(o_enemy53b, go_limp);

}  // namespace game

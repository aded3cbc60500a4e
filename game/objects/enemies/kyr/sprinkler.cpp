// A sprinkler lobs pairs of shells the way it was placed: two flat ones, then two steep ones.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

enum Beat { kNextStance, kFirstShell, kSecondShell };

void lob(Self self, Point from, int rise, Num velocity) {
    create(from, obj::o_blt_kyr_shell)[init](90 - (90 - rise) * self[image_xscale], velocity);
}

}  // namespace

SKL_EVENT(o_enkyr04, Create_0) {
    event_inherited(self);
    self[hp] = 90;
    self[bspd] = 5;
}

SKL_STATE_METHOD(o_enkyr04, shot_update) {
    if (args[0] == kNextStance) return anim_switch(self, kShot2);
    lob(self, muzzle(self, 16, -18), args[0] == kFirstShell ? 15 : 5, self[bspd]);
}

SKL_STATE_METHOD(o_enkyr04, shot2_update) {
    if (args[0] == kNextStance) return anim_switch(self, kShot);
    const bool steepest = args[0] == kSecondShell;
    lob(self, muzzle(self, 15, -21), steepest ? 50 : 30, self[bspd] + (steepest ? 0.5 : 0));
}

SKL_STATES(o_enkyr04) {
    const std::vector<Num> beats{40, 60, 80};
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kGroundLogic, .image = {0, 0, 0}, .time = beats, .update = self[shot_update]});
    anim_add(self, kShot2,
             {.event = kGroundLogic, .image = {1, 1, 1}, .time = beats, .update = self[shot2_update]});
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr04) {
    if (!in_state(self, kWait) || !is_come(self)) return;
    wake(self);
    anim_switch(self, kShot);
}

SKL_DEATH(o_enkyr04) { machine_death_above(self, 16); }

}  // namespace game

// What the lift stops for: the jewels o_enemy37, which must all be shot out, and the gargoyles o_enemy36 that
// guard them. Both are shut until the stage controller wakes them.
#include "game/objects/bosses/stage05/clockwork.h"

namespace game {
namespace {

constexpr int kJawsOpen = 2, kJawsClosing = 3;  // positions in the gargoyle's loop

void set_up_shut(Self self) {
    set_up_clockwork(self, 200);
    self[unhit] = kShotsAbsorbed;
}

}  // namespace

SKL_EVENT(o_enemy36, Create_0) {
    set_up_shut(self);
    self[bspd] = 2.8;
}

SKL_STATE_METHOD(o_enemy36, shot_update) {
    if (args[0] == kJawsOpen) {
        self[unhit] = kShotsHurt;
        for (int side : {-1, 0, 1})
            shoot(obj::o_blt_e_bolt, offset(self, 10 * side, 4), 270 + 35 * side, self[bspd]);
    } else if (args[0] == kJawsClosing) {
        self[unhit] = kShotsAbsorbed;
    }
}

SKL_STATES(o_enemy36) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(
        self, kShot,
        {.event = kAirLogic, .image = {0, 1, 2, 1}, .time = {60, 65, 125, 130}, .update = self[shot_update]});
    anim_switch(self, kWait);
}

SKL_SHARED_DEATH(o_enemy36, machine_death);

SKL_SHARED_EVENT(o_enemy37, Create_0, set_up_shut);

SKL_STATE_METHOD(o_enemy37, open_update) {
    self[unhit] = kShotsHurt;
    anim_switch(self, kIdle);
}

SKL_STATES(o_enemy37) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kOpen, {.event = kAirLogic, .image = {1}, .time = {5}, .update = self[open_update]});
    anim_add(self, kIdle, {.event = kAirLogic, .image = {2}});
    anim_switch(self, kWait);
}

SKL_SHARED_DEATH(o_enemy37, reported_death);

}  // namespace game

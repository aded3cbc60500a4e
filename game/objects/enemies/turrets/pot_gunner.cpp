// A miner in an ore pot. He lifts the lid to fire one aimed shot, and only then can he be hurt.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kWakeMargin = 16;
constexpr int kOpened = 2, kFires = 3, kCloses = 4;  // positions in his cycle

}  // namespace

SKL_EVENT(o_enemy59, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[y] += 1;
    self[hp] = 80;
    self[visible] = true;
}

SKL_STATE_METHOD(o_enemy59, shot_update) {
    if (args[0] == kOpened) {
        self[unhit] = kShotsHurt;
    } else if (args[0] == kFires && in_view(self)) {
        create(self[x], self[y], obj::o_blt_e_popup)[init](get_near_player_dir(self[x], self[y]));
    } else if (args[0] == kCloses) {
        self[unhit] = kShotsPass;
    }
}

SKL_STATES(o_enemy59) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kAirLogic,
              .image = {0, 1, 2, 2, 1},
              .time = {60, 75, 105, 135, 150},
              .update = self[shot_update]});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy59) {
    if (!in_state(self, kWait) || !is_come(self, kWakeMargin)) return;
    wake_covered(self);
    anim_switch(self, kShot);
}

SKL_SHARED_DEATH(o_enemy59, machine_death);

}  // namespace game

// A runner with a carbine: now and then he stops, turns to the nearest player and fires a level shot.
// o_enemy06a hops higher off ledges.
#include "game/objects/enemies/soldiers/walker.h"

namespace game {
namespace {

constexpr int kLowFrame = 1;
constexpr int kFirstShotFrame = 6;

void air_logic(Self self) { walker_air_logic(self, undefined); }

}  // namespace

SKL_EVENT(o_enemy06, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_stand);
    self[hit_sfx] = snd::hit_soft;
    self[walk_spd] = 1.4;
    self[jump_xspd] = 1.1;
    self[shot_tm] = 110;
    self[bspd] = 1.6;
    self[act_time] = 30;
}

SKL_SHARED_STATE_METHOD(o_enemy06, jump_start, common_jump_start);
SKL_SHARED_STATE_METHOD(o_enemy06, jump2_start, common_jump2_start);

SKL_STATE_METHOD(o_enemy06, shot_start) {
    self[xdir] = self[image_xscale];
    if (!in_view(self)) return;
    player_dir(self);
    fire_ahead(self, muzzle(self, 9, -20));
}

SKL_STATE_METHOD(o_enemy06, shot_update) {
    if (args[0] == 0) resume_walk(self);
}

SKL_STATES(o_enemy06) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk, {.event = kGroundLogic, .image = {0, 1, 2, 3, 1, 4}, .time = evenly(6, 7)});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {6, 7},
              .time = {4, 12},
              .start = self[shot_start],
              .update = self[shot_update]});
    anim_add(self, kJump, {.event = kAirLogic, .image = {5}, .start = self[jump_start]});
    anim_add(self, kJump2, {.event = kAirLogic, .image = {5}, .start = self[jump2_start]});
    add_common_die_state(self, 1);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy06) { walk_and_shoot(self, kLowHop, remove_if_far_away); }

SKL_COMMON_DEATH(o_enemy06, air_logic);

SKL_EVENT(o_enemy06, Draw_0) {
    draw_shifted(self, self[image_index] >= kFirstShotFrame ? 1 : 0, self[image_index] == kLowFrame ? 1 : 0);
}

SKL_GROUND_LOGIC(o_enemy06a) { walk_and_shoot(self, kHighHop, remove_if_far_away); }

}  // namespace game

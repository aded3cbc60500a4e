// A sentry who paces up and down his ledge, and now and then stops for two level shots.
#include "game/objects/enemies/soldiers/walker.h"

namespace game {

SKL_EVENT(o_enemy27, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_stand);
    self[hit_sfx] = snd::hit_soft;
    self[walk_spd] = 1.4;
    self[jump_xspd] = 1;
    self[shot_tm] = 110;
    self[bspd] = 1.7;
    self[act_time] = 30;
}

SKL_STATE_IMPLEMENT(o_enemy27, jump_start) { start_tucked_jump(self, kLowHop); }

SKL_STATE_METHOD(o_enemy27, shot_start) {
    self[xdir] = self[image_xscale];
    player_dir(self);
}

SKL_STATE_METHOD(o_enemy27, shot_update) {
    if (args[0] % 2 == 1 && in_view(self)) fire_ahead(self, muzzle(self, 14, -24));
    if (args[0] == 0) resume_walk(self);
}

SKL_STATES(o_enemy27) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk, {.event = kGroundLogic, .image = {0, 1, 2, 3, 4, 2}, .time = evenly(6, 8)});
    anim_add(self, kJump, {.event = kAirLogic, .image = {5}, .start = self[jump_start]});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {7, 8, 7, 8, 7},
              .time = {4, 12, 16, 24, 28},
              .start = self[shot_start],
              .update = self[shot_update]});
    add_common_die_state(self, 6);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy27) {
    if (in_state(self, kWait)) {
        wait_to_walk(self);
    } else if (!on_land(self)) {
        anim_switch(self, kJump);
    } else if (in_state(self, kWalk)) {
        if (act_time_over(self)) anim_switch(self, kShot);
        if (!pos_land(self, self[image_xscale])) turn_around(self);
        walk_turning_at_walls(self);
        remove_if_far_away(self);
    }
}

SKL_COMMON_DEATH(o_enemy27, tucked_air_logic);

}  // namespace game

// A clawed runner, who turns at walls and leaps off ledges to a random height.
#include "game/objects/enemies/soldiers/walker.h"

namespace game {

SKL_EVENT(o_enemy08, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_stand);
    self[hit_sfx] = snd::hit_soft;
    self[walk_spd] = 1.5;
    self[jump_xspd] = 1;
}

SKL_STATE_IMPLEMENT(o_enemy08, jump_start) { start_tucked_jump(self, -random_range(2, 4)); }

SKL_STATES(o_enemy08) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk, {.event = kGroundLogic, .image = {0, 1, 2, 3, 4, 2}, .time = evenly(6, 8)});
    anim_add(self, kJump, {.event = kAirLogic, .image = {5}, .start = self[jump_start]});
    add_common_die_state(self, 6);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy08) {
    if (in_state(self, kWait)) {
        wait_to_walk(self);
    } else if (!on_land(self)) {
        anim_switch(self, kJump);
    } else {
        walk_turning_at_walls(self);
        remove_if_far_away(self);
    }
}

SKL_COMMON_DEATH(o_enemy08, tucked_air_logic);

}  // namespace game

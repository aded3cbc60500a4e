// A sentry who paces up and down his ledge, and now and then stops for two level shots. o_enemy56, the
// harpooner, lies down for them.
#include "game/objects/enemies/soldiers/walker.h"

namespace game {
namespace {

const Var shot_start{"shot_start"}, shot_update{"shot_update"};

void add_states(Self self, const std::vector<Num>& shot_frames) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk, {.event = kGroundLogic, .image = {0, 1, 2, 3, 4, 2}, .time = evenly(6, 8)});
    anim_add(self, kJump, {.event = kAirLogic, .image = {5}, .start = self[jump_start]});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = shot_frames,
              .time = {4, 12, 16, 24, 28},
              .start = self[shot_start],
              .update = self[shot_update]});
    add_common_die_state(self, 6);
    anim_switch(self, kWait);
}

void face_target(Self self) {
    self[xdir] = self[image_xscale];
    player_dir(self);
}

bool is_recoil(Num frame) { return frame % 2 == 1; }

void continue_shot(Self self, Num frame, Point from) {
    if (is_recoil(frame) && in_view(self)) fire_ahead(self, from);
    if (frame == 0) resume_walk(self);
}

}  // namespace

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

SKL_SHARED_STATE_METHOD(o_enemy27, shot_start, face_target);

SKL_STATE_IMPLEMENT(o_enemy27, shot_update) { continue_shot(self, args[0], muzzle(self, 14, -24)); }

SKL_STATES(o_enemy27) { add_states(self, {7, 8, 7, 8, 7}); }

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

SKL_EVENT(o_enemy56, Create_0) {
    event_inherited(self);
    self[bspd] = 1.8;
}

SKL_INHERIT_STATE_METHODS(o_enemy56);

SKL_STATE_IMPLEMENT(o_enemy56, shot_start) {
    set_mask(self, spr::mask_prone);
    face_target(self);
}

SKL_STATE_IMPLEMENT(o_enemy56, shot_update) {
    if (args[0] == 0) set_mask(self, spr::mask_stand);
    continue_shot(self, args[0], muzzle(self, 16, -6));
}

SKL_STATES(o_enemy56) { add_states(self, {7, 7, 7, 7, 7}); }

SKL_EVENT(o_enemy56, Draw_0) {
    draw_shifted(self, 0, in_state(self, kShot) && is_recoil(self[anim_index]) ? 1 : 0);
}

}  // namespace game

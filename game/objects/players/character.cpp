// Makes a playable object out of a character's table: its Create, its aiming and its drawing.
#include "game/objects/players/player.h"

namespace game {
namespace {

void create_character(Self self, const Character& character) {
    event_inherited(self);
    set_mask(self, spr::mask_stand);
    self[walk_spd] = 1.3;
    self[walk_rate] = 1;
    self[acc] = 1.3;
    self[jump_spd] = -3.9;
    self[grav] = 0.14;
    self[slide_spd] = 5.5;
    if (character.legs) self[leg] = *character.legs;
    self[shot_tm] = 0;
    self[fire] = 0;
    self[lockshot] = 0;
    self[lockdir] = kNoDirection;
    self[fire_tm] = character.firing_pose_steps;
    self[kind] = character.kind;
    self[hurtsfx] = character.hurt_sound;
    event_user(self, kDeclareMethods);
    event_user(self, kBuildStates);
}

std::optional<MuzzleOffset> current_muzzle(Self self, const Character& character) {
    for (const Pose& pose : character.poses) {
        if (in_state(self, pose.state)) return pose.muzzle;
    }
    return std::nullopt;
}

// A somersault has no aim of its own: it follows the controls until a shot under the lock fixes it.
Num take_aim(Self self) {
    if (const auto aim = aim_of_state(self[anim])) return aim_direction(self, *aim);
    if (self[lockdir] > kNoDirection) return self[lockdir];
    const Num held = aim_direction(self, held_aim(self));
    if (self[lockshot]) self[lockdir] = held;
    return held;
}

void pull_trigger(Self self, const Character& character) {
    if (global[time] < self[shot_tm]) return;
    const Num gun_class = class_in_use(self);
    const Num level = level_of(self, gun_class);
    const Num number = gun_of(self, gun_class);
    if (!self[check_shot](gun_class, number, level)) return;

    if (const auto muzzle = current_muzzle(self, character)) {
        self[shot_blt](muzzle->ahead, muzzle->below, gun_class, number, level, take_aim(self));
    }
    self[fire] = 1;
    self[alarm][kFiringPoseAlarm] = self[fire_tm];
}

bool blinked_out(Self self) { return self[hurt_tm] > global[time] && less_time(3, 1); }

}  // namespace

void define_character(const Character& character) {
    const char* object = character.object;
    define_event(object, "Create_0", [&](Self self) { create_character(self, character); });
    define_method(object, "Create_0", try_shot, [&](Self self) { pull_trigger(self, character); });
    define_method(object, "Create_0", get_muzzle, [&](Self self, Params, Val& result) {
        const MuzzleOffset muzzle = current_muzzle(self, character).value_or(MuzzleOffset{0, -12});
        result = array(muzzle.ahead, muzzle.below);
    });
    define_states(character);
    define_event(object, user_event(kGroundLogic), [&](Self self) { ground_logic(self, character); });
    define_event(object, user_event(kAirLogic), air_logic);
    define_event(object, "Draw_0", [&](Self self) {
        if (!blinked_out(self)) character.draw(self);
    });
}

void draw_body(Self self, Num frame, Num ahead, Num below) {
    draw_spr(self, self[sprite_index], frame, self[x] + ahead * self[image_xscale],
             self[y] + below * self[image_yscale], self[image_xscale], self[image_yscale]);
}

}  // namespace game

// A step in the air: steering and aiming, gravity, and the landing.
#include "game/objects/players/player.h"
#include "game/scripts/behaviour.h"

namespace game {
namespace {

void steer(Self self) {
    if (self[shot]) self[try_shot]();
    self[xspd] = self[xdir] * self[walk_spd];
    if (self[lockshot]) return;
    if (self[xdir] != 0) self[image_xscale] = self[xdir];
    if (is_falling(self)) anim_switch(self, falling_state(held_aim(self)));
}

State landing_state(Self self) {
    const std::optional<Aim> locked = aim_of_direction(self[lockdir]);
    const Aim aim = locked.value_or(held_aim(self));
    if (self[xdir] != 0) return walking_state(aim);
    return !locked && aim == Aim::kDown ? kDuck : standing_state(aim);
}

void land(Self self) {
    self[yoffset] = 0;
    if (!is_alive(self)) return anim_switch(self, kDying3);
    play_sound(snd::land, kLowPriority);
    anim_switch(self, landing_state(self));
    self[lockdir] = kNoDirection;
}

}  // namespace

void air_logic(Self self) {
    if (in_state(self, kJump) || is_falling(self)) steer(self);
    move_x(self, self[yoffset]);
    apply_gravity(self);
    if (move_y(self, self[yoffset])) land(self);
}

}  // namespace game

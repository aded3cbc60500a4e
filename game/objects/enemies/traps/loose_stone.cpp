// A loose stone: it shakes, then tumbles down, and bounces on ground that it hits fast enough.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr State kRoll{"roll"};

constexpr int kSlowestBounce = 2;
constexpr double kBounceSpeed = -1.5;

// False, and unmoved, when its mask misses the ground that lies within this step's reach.
bool settle_on_ground(Self self) {
    const Num reach = ceil(self[yspd]) + 2;
    for (int drop = 0; drop <= reach; ++drop) {
        const Num at_y = floor(self[y]) + drop;
        if (!place_meeting(self, self[x], at_y + 1, obj::o_plat)) continue;
        self[y] = at_y;
        return true;
    }
    return false;
}

void bounce_on_ground(Self self) {
    const Num bottom = self[bbox_bottom];
    const Val ground =
        coll_rect(self, self[bbox_left], bottom, self[bbox_right], bottom + self[yspd], obj::o_plat);
    if (!ground || bottom >= ground[y] || !settle_on_ground(self)) return;
    self[yspd] = kBounceSpeed;
    play_sound(snd::stone_bounce, kLowPriority);
}

}  // namespace

SKL_EVENT(o_enemy26, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[grav] = 0.1;
    self[hp] = 80;
    wake_covered(self);
}

SKL_STATE_METHOD(o_enemy26, wait_update) {
    self[yspd] = 0;
    set_exposed(self, true);
    anim_switch(self, kRoll);
}

SKL_STATES(o_enemy26) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}, .time = {40}, .update = self[wait_update]});
    anim_add(self, kRoll, {.event = kAirLogic, .image = {0, 0, 0, 0}, .time = evenly(4, 4)});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy26) {
    apply_gravity(self);
    if (self[yspd] > kSlowestBounce) bounce_on_ground(self);
    self[y] += self[yspd];
    if (self[bbox_top] >= cam_y() + kViewHeight) instance_destroy(self);
}

SKL_SHARED_DEATH(o_enemy26, machine_death);

SKL_EVENT(o_enemy26, Draw_0) {
    if (in_state(self, kWait)) {
        draw_sprite(self, self[sprite_index], self[image_index], self[x] + num_time(10, 5), self[y]);
        return;
    }
    // The tumble is its one picture, mirrored in four ways.
    const Num quarter = self[anim_index];
    draw_spr(self, self[sprite_index], self[image_index], self[x], self[y], is_any_of(quarter, 1, 2) ? -1 : 1,
             quarter >= 2 ? -1 : 1);
}

}  // namespace game

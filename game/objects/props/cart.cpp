// A heavy cart. It rolls right once a player stands on it or, if placed hidden, comes rolling in from the
// right. It carries those on top, crushes those in its way, and can be shot to pieces.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

const Var oxspd{"oxspd"};  // of a rider: its own speed, while it has the cart's

constexpr double kSpeed = 0.8;
constexpr int kHeight = 18;

void set_off(Self self, Num velocity) {
    self[xspd] = velocity;
    self[image_speed] = 0.5;
}

void crush_players(Self self) {
    for (Self player : with(self, obj::o_player)) {
        if (player[y] > self[y] && place_meeting(player, player[x], player[y], self)) hurt_on_touch(player);
    }
}

bool is_boarded(Self self) {
    const Val player =
        coll_rect(self, self[bbox_left], self[y] - 4, self[bbox_right], self[y], obj::o_player, false);
    return player && player[y] <= self[y] && is_standing(player);
}

void roll(Self self) {
    if (move_x(self)) self[xspd] *= -1;
    if (self[land]) {
        const Num under = self[y] + kHeight + 2;
        if (!coll_rect(self, self[x] - self[half_width], under, self[x] + self[half_width], under + 4,
                       obj::o_plat)) {
            self[land] = 0;
        }
        return;
    }
    apply_gravity(self);
    if (move_y(self, kHeight)) {
        self[land] = 1;
        self[y] -= kHeight - 1;  // move_y put its top on the ground, as it would a body's feet
    }
}

// Walls hold a player back, but not a pickup.
void carry_riders(Self self) {
    const Num moved = self[x] - self[xprevious];
    for (Self player : with(self, obj::o_player)) {
        const Num feet = player[y];
        if (feet > self[y] || !is_standing(player)) continue;
        if (!coll_rect(player, player[x] - player[half_width], feet, player[x] + player[half_width], feet + 6,
                       self, false))
            continue;
        player[oxspd] = player[xspd];
        player[xspd] = moved;
        move_x(player);
        player[xspd] = player[oxspd];
        player[y] = self[y] - 1;
    }
    for (Self pickup : with(self, obj::o_item)) {
        if (pickup[y] > self[y] || !pickup[land]) continue;
        if (!place_meeting(pickup, pickup[x], pickup[y] + 4, self)) continue;
        pickup[x] += moved;
        pickup[y] = self[y] - 1;
    }
}

}  // namespace

SKL_EVENT(o_plat07, Create_0) {
    event_inherited(self);
    set_mask(self, self[sprite_index]);
    self[depth] = 9;
    self[xspd] = 0;
    self[yspd] = 0;
    self[land] = 1;
    self[grav] = 0.14;
    self[image_speed] = 0;
    self[y] -= kHeight - kTile;  // it is placed one tile above the ground
    self[hp] = 100;
}

SKL_EVENT(o_plat07, Step_0) {
    if (!self[visible]) {
        if (self[bbox_left] > cam_x() + kViewWidth) return;
        self[visible] = true;
        set_off(self, -kSpeed);
        return;
    }
    crush_players(self);
    if (self[xspd] == 0) {
        if (is_boarded(self)) set_off(self, kSpeed);
        return;
    }
    roll(self);
    carry_riders(self);
    if (self[y] >= cam_y() + kViewHeight) instance_destroy(self);
}

SKL_EVENT(o_plat07, Collision_o_bullet_p) {
    if (self.other()[ap] == 0) return;
    if (!survives_shot(self)) {
        create(self[x], self[y] + 8, obj::o_eft_explosion);
        play_sound(snd::explosion, kNormalPriority);
        instance_destroy(self);
    }
    spend_shot(self);
}

}  // namespace game::props

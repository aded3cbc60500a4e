#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kChestHeight = 16;
constexpr double kKnockUpSpeed = -3.5;
constexpr double kKnockBackSpeed = 0.3;

}  // namespace

void wake(Self self) {
    self[unhit] = 0;
    self[undmg] = 0;
    self[visible] = true;
    self[met] = 1;
}

Point muzzle(Self self, Num ahead, Num below) {
    return {self[x] + self[image_xscale] * ahead, self[y] + below};
}

bool act_time_over(Self self) {
    self[act_time] -= 1;
    return self[act_time] <= 0;
}

void fire(Self self, Point from, Num aim) {
    create(from, obj::o_eft_muzzle);
    create(from, obj::o_blt_e_aimed)[init](aim, self[bspd]);
}

void fire_at_player(Self self, Point from) {
    if (const Val player = nearest_player(self)) fire(self, from, get_player_dir(from.x, from.y, player));
}

void apply_gravity(Self self) { self[yspd] = min(self[yspd] + self[grav], kFastestFall); }

void common_death(Self self) {
    anim_switch(self, "die");
    fire_dblt(self, self[x], self[y] - kChestHeight);
}

void common_die_start(Self self) {
    self[unhit] = 1;
    self[undmg] = 1;
    self[xspd] = 0;
    self[yspd] = kKnockUpSpeed;
}

void common_die_update(Self self) {
    create(self[x], self[y] - kChestHeight, obj::o_eft_burst);
    instance_destroy(self);
}

void death_flight(Self self) {
    apply_gravity(self);
    if (self[anim] != "die") return;
    self[x] -= self[image_xscale] * kKnockBackSpeed;
    self[y] += self[yspd];
}

}  // namespace game

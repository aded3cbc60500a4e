#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kChestHeight = 16;
constexpr int kDyingSteps = 20;
constexpr double kKnockUpSpeed = -3.5;
constexpr double kKnockBackSpeed = 0.3;

}  // namespace

void draw_shifted(Self self, Num ahead, Num below) {
    const HitFlash flash(self);
    const Point at = muzzle(self, ahead, below);
    draw_spr(self, self[sprite_index], self[image_index], at.x, at.y, self[image_xscale], self[image_yscale]);
}

void wake(Self self) {
    set_exposed(self, true);
    wake_covered(self);
}

void wake_covered(Self self) {
    self[visible] = true;
    self[met] = 1;
}

void set_exposed(Self self, bool exposed) {
    self[unhit] = exposed ? 0 : 1;
    self[undmg] = exposed ? 0 : 1;
}

Point muzzle(Self self, Num ahead, Num below) {
    return {self[x] + self[image_xscale] * ahead, self[y] + below};
}

bool act_time_over(Self self) {
    self[act_time] -= 1;
    return self[act_time] <= 0;
}

void start_next_pause(Self self) {
    self[step] = (self[step] + 1) % array_length(self[shot_tm]);
    self[act_time] = self[shot_tm][self[step]];
}

void fire(Self self, Point from, Num aim, int bullet) {
    create(from, obj::o_eft_muzzle);
    create(from, bullet)[init](aim, self[bspd]);
}

void fire_ahead(Self self, Point from) { fire(self, from, 90 - self[image_xscale] * 90); }

void fire_at_player(Self self, Point from) {
    if (const Val player = nearest_player(self)) fire(self, from, get_player_dir(from.x, from.y, player));
}

void fire_three_ways(Self self, Point from, Num aim, Num spread) {
    create(from, obj::o_eft_muzzle);
    for (int side : {-1, 0, 1}) create(from, obj::o_blt_e_aimed)[init](aim + side * spread, self[bspd]);
}

void apply_gravity(Self self) { self[yspd] = min(self[yspd] + self[grav], kFastestFall); }

void blow_up(Self self, Num at_x, Num at_y) {
    create(at_x, at_y, obj::o_eft_explosion);
    play_sound(snd::explosion, 2);
    instance_destroy(self);
}

void machine_death(Self self) {
    blow_up(self, self[x], self[y]);
    fire_dblt(self, self[x], self[y]);
}

void add_common_die_state(Self self, int frame) {
    anim_add(self, "die",
             {.event = 3,
              .image = {frame},
              .time = {kDyingSteps},
              .start = self[die_start],
              .update = self[die_update]});
}

void common_death(Self self) {
    anim_switch(self, "die");
    fire_dblt(self, self[x], self[y] - kChestHeight);
}

void common_die_start(Self self) {
    set_exposed(self, false);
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

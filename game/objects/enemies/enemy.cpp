#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kChestHeight = 16;
constexpr int kDyingSteps = 20;
constexpr double kKnockUpSpeed = -3.5;
constexpr double kKnockBackSpeed = 0.3;

bool add_link(Self self, int links, void (*explode)(Self)) {
    explode(self);
    self[step] += 1;
    return self[step] >= links;
}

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
    self[unhit] = exposed ? kShotsHurt : kShotsPass;
    self[undmg] = exposed ? 0 : 1;
}

void suffer_shot(Self self) {
    self[hp] -= self.other()[ap];
    if (self[hp] <= 0) {
        // Exactly 0 tells a kill by shots from one by a bomb.
        self[hp] = 0;
        event_user(self, kDie);
    } else {
        start_hit_flash(self);
        play_sound(self[hit_sfx], kNormalPriority);
        event_user(self, kHurt);
    }
    spend_shot(self);
}

Point muzzle(Self self, Num ahead, Num below) {
    return {self[x] + self[image_xscale] * ahead, self[y] + below};
}

void start_next_pause(Self self) {
    self[step] = (self[step] + 1) % array_length(self[shot_tm]);
    self[act_time] = self[shot_tm][self[step]];
}

std::optional<Num> aim_at_player(Self self, Point from) {
    const Val player = nearest_player(self);
    if (!player) return std::nullopt;
    return get_player_dir(from.x, from.y, player);
}

void fire(Self self, Point from, Num aim, int bullet) {
    create(from, obj::o_eft_muzzle);
    create(from, bullet)[init](aim, self[bspd]);
}

void fire_ahead(Self self, Point from) { fire(self, from, 90 - self[image_xscale] * 90); }

void fire_at_player(Self self, Point from) {
    if (const auto aim = aim_at_player(self, from)) fire(self, from, *aim);
}

void fire_three_ways(Self self, Point from, Num aim, Num spread) {
    create(from, obj::o_eft_muzzle);
    for (int side : {-1, 0, 1}) create(from, obj::o_blt_e_aimed)[init](aim + side * spread, self[bspd]);
}

void explode_at(Point at) { create(at, obj::o_eft_explosion); }

void explode_within(Point top_left, Point bottom_right) {
    const Num at_x = random_range(top_left.x, bottom_right.x);
    const Num at_y = random_range(top_left.y, bottom_right.y);
    explode_at({at_x, at_y});
}

void explode_on_body(Self self) {
    explode_within({self[bbox_left], self[bbox_top]}, {self[bbox_right], self[bbox_bottom]});
}

void add_die_state(Self self, CreatureEvent event, int frame, int steps) {
    anim_add(self, kDying,
             {.event = event,
              .image = {frame},
              .time = {steps},
              .start = self[die_start],
              .update = self[die_update]});
}

void begin_explosion_chain(Self self) {
    set_exposed(self, false);
    self[step] = 0;
    explode_on_body(self);
}

bool continue_explosion_chain(Self self, int links, void (*explode)(Self)) {
    const bool over = add_link(self, links, explode);
    play_sound(snd::explosion, kLowPriority);
    return over;
}

bool continue_chain_to_blast(Self self, int links, void (*explode)(Self)) {
    const bool over = add_link(self, links, explode);
    if (!over) play_sound(snd::explosion, kLowPriority);
    return over;
}

void blow_up(Self self, Num at_x, Num at_y) {
    explode_at({at_x, at_y});
    play_sound(snd::explosion, kNormalPriority);
    instance_destroy(self);
}

void machine_death(Self self) { machine_death_above(self, 0); }

void machine_death_above(Self self, Num height) {
    blow_up(self, self[x], self[y] - height);
    fire_dblt(self, self[x], self[y] - height);
}

void add_common_die_state(Self self, int frame) { add_die_state(self, kAirLogic, frame, kDyingSteps); }

void common_death(Self self) {
    anim_switch(self, kDying);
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
    if (!in_state(self, kDying)) return;
    self[x] -= self[image_xscale] * kKnockBackSpeed;
    self[y] += self[yspd];
}

}  // namespace game

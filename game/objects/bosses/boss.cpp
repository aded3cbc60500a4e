#include "game/objects/bosses/boss.h"

namespace game {
namespace {

void launch(const Val& bullet, Num aim, Num velocity) {
    // The fireball alone takes its speed first.
    if (bullet[object_index] == obj::o_blt_e_fireball) {
        bullet[init](velocity, aim);
    } else {
        bullet[init](aim, velocity);
    }
}

}  // namespace

Num per_player(Num amount) { return amount * (global[two] + 1); }

void begin_phases(Self self, Num damage) {
    self[maxsp] = damage;
    self[sp] = 0;
    self[old_hp] = self[hp];
}

bool phase_completed(Self self) {
    self[sp] += self[old_hp] - self[hp];
    self[old_hp] = self[hp];
    if (self[sp] < self[maxsp]) return false;
    self[sp] -= self[maxsp];
    return true;
}

Point offset(Self self, Num across, Num below) { return {self[x] + across, self[y] + below}; }

void shoot(int bullet, Point from, Num aim, Num velocity) { launch(create(from, bullet), aim, velocity); }

void shoot_with_flash(int bullet, Point from, Num aim, Num velocity) {
    create(from, obj::o_eft_muzzle);
    shoot(bullet, from, aim, velocity);
}

void shoot_at_player(Self self, int bullet, Point from, Num velocity) {
    if (const auto aim = aim_at_player(self, offset(self))) shoot(bullet, from, *aim, velocity);
}

void shoot_fan(int bullet, Point from, const Fan& fan, Num velocity) {
    for (int i = 0; i < fan.bullets; ++i) {
        const Val fired = create(from, bullet);
        Num aim = fan.middle + fan.spacing * (i - (fan.bullets - 1) / 2.0);
        if (fan.jitter > 0) aim += random_range(-fan.jitter, fan.jitter);
        launch(fired, aim, velocity);
    }
}

void play_final_blast(Self self, const Fall& fall) {
    play_sound(snd::explosion_final, kHighPriority);
    fall_apart(self, fall);
}

void take_all_enemies_along(Self self) {
    for (Self enemy : with(self, obj::o_enemy)) {
        if (enemy[id] != self[id]) event_user(enemy, kDie);
    }
    instance_destroy(obj::o_bullet_e);
}

}  // namespace game

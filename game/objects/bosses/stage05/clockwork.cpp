#include "game/objects/bosses/stage05/clockwork.h"

namespace game {
namespace {

constexpr int kComingOutSteps = 32;
constexpr double kBrightnessInside = 0.2;
constexpr int kOneStepOfGrey = 0x010101;

}  // namespace

void set_up_clockwork(Self self, Num hit_points) {
    event_inherited(self);
    self[y] += 1;
    self[depth] = 9;
    self[visible] = true;
    self[boss] = 1;
    self[hp] = hit_points;
    self[came_at] = global[time];
}

Num share_out(Self self) { return min((global[time] - self[came_at]) / kComingOutSteps, 1); }

void draw_coming_out(Self self, Num xscale, Num yscale) {
    const Num brightness = kBrightnessInside + (1 - kBrightnessInside) * share_out(self);
    draw_sprite_ext(self, self[sprite_index], self[image_index], self[x], self[y], xscale, yscale, 0,
                    floor(255 * brightness) * kOneStepOfGrey, 1);
}

void shoot_fan_at_player(Self self, int bullet, int bullets, double spacing) {
    if (const auto aim = aim_at_player(self, offset(self)))
        shoot_fan(bullet, offset(self), {aim->value(), bullets, spacing}, self[bspd]);
}

void fell_woken_gargoyles(Self self) {
    for (Self gargoyle : with(self, obj::lift_gargoyle)) {
        if (gargoyle[met]) event_user(gargoyle, kDie);
    }
}

void reported_death(Self self) {
    blow_up(self, self[x], self[y]);
    report_to_stage(self);
    fire_dblt(self, self[x], self[y]);
}

}  // namespace game

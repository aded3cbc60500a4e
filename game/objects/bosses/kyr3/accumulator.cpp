// The accumulator never moves. It discharges through three guns on the ceiling, one after the other, and its
// pauses shorten with every third of its hit points. Three turrets beside it (o_enkyr30) fire level at a beat
// of their own until it falls.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var shot_update{"shot_update"};

constexpr int kDeathLinks = 20;
constexpr int kWarningSteps = 30;  // for which a gun shows that it is about to fire

constexpr Point kGuns[] = {{312, 56}, {168, 40}, {24, 56}};
constexpr int kAims[] = {220, 230, 320, 230, 220, 310};

int gun_of(Num volley) { return volley.to_int() % std::ssize(kGuns); }

void explode_on_cells(Self self) { explode_within(offset(self, 0, -48), offset(self, 32, 48)); }

enum GunFrame { kCold, kCharging, kCharged };

// The charge runs along the rail to the gun that is about to fire.
void draw_charge(Self self, Point gun) {
    constexpr int kRail = 24, kPiece = 16, kFrames = 4, kFrameSteps = 3;
    const int flicker = (self[act_time] / kFrameSteps).to_int();
    int piece = 0;
    for (Num at_x = gun.x; at_x < self[x]; at_x += kPiece)
        draw_spr(self, spr::enkyr29_arc, (flicker + 3 * piece++) % kFrames, at_x, kRail, 1, 1);
}

}  // namespace

SKL_EVENT(o_enkyr29, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[hp] = per_player(3000);
    self[unhit] = kShotsHurt;
    self[undmg] = 0;
    self[visible] = true;
    self[step] = 0;
    self[shot_tm] = 90;
    self[act_time] = self[shot_tm];
    self[bspd] = 5;
    self[boss] = 1;
    begin_phases(self, per_player(1000));
}

SKL_IMPLEMENT(o_enkyr29, Create_0, checkhp) {
    if (!phase_completed(self)) return;
    self[shot_tm] -= 25;
    self[bspd] += 0.5;
}

SKL_STATE_IMPLEMENT(o_enkyr29, die_start) {
    set_exposed(self, false);
    self[step] = 0;
    explode_on_cells(self);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr29, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks, explode_on_cells)) return;
    instance_destroy(self);
    report_to_stage(self);
    play_final_blast(self);
}

SKL_STATES(o_enkyr29) {
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0, 1, 2, 3, 2, 1}, .time = evenly(6, 10)});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kIdle);
}

SKL_GROUND_LOGIC(o_enkyr29) {
    if (in_state(self, kDying) || !every(self, act_time, self[shot_tm])) return;
    play_sound(snd::kyr_cannon, kNormalPriority);
    const int volley = Num(self[step]).to_int();
    shoot_fan(obj::o_blt_kyr_arrow, kGuns[gun_of(volley)],
              {.middle = kAims[volley], .bullets = 3, .spacing = 20, .jitter = 2}, self[bspd]);
    self[step] = (volley + 1) % std::ssize(kAims);
}

SKL_DEATH(o_enkyr29) { anim_switch(self, kDying); }
SKL_HURT(o_enkyr29) { self[checkhp](); }

SKL_EVENT(o_enkyr29, Draw_0) {
    event_inherited(self);
    const bool fights = !in_state(self, kDying);
    for (int gun = 0; gun < std::ssize(kGuns); ++gun) {
        const bool next = fights && gun == gun_of(self[step]);
        const bool ready = next && self[act_time] <= kWarningSteps;
        if (ready) draw_charge(self, kGuns[gun]);
        draw_spr(self, spr::enkyr29_gun,
                 ready  ? kCharged
                 : next ? kCharging
                        : kCold,
                 kGuns[gun].x, kGuns[gun].y, kAims[gun] > 270 ? -1 : 1, 1);
    }
}

// A turret. The room gives each its first pause.

SKL_EVENT(o_enkyr30, Create_0) {
    event_inherited(self);
    self[boss] = 1;
    self[undmg] = 0;
    self[visible] = true;
}

SKL_STATE_IMPLEMENT(o_enkyr30, shot_update) {
    if (args[0] != 1) return;
    play_sound(snd::kyr_shot, kHighPriority);
    shoot(obj::o_blt_kyr_aimed, offset(self, -16), 180, random_range(3, 4));
}

SKL_STATES(o_enkyr30) {
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kGroundLogic, .image = {1, 1, 0}, .time = {2, 10, 120}, .update = self[shot_update]});
    anim_switch(self, kIdle);
}

SKL_GROUND_LOGIC(o_enkyr30) {
    if (in_state(self, kIdle) && act_time_over(self)) anim_switch(self, kShot);
}

// Its eye lights up before it fires.
SKL_EVENT(o_enkyr30, Draw_0) {
    constexpr int kPeriod = 120, kLitFrame = 2;
    const Num left = in_state(self, kIdle) ? Num(self[act_time]) : kPeriod - self[anim_time];
    const bool lit = left <= kWarningSteps;
    draw_spr(self, self[sprite_index], lit ? Num(kLitFrame) : Num(self[image_index]), self[x], self[y], 1, 1);
}

}  // namespace game

// KYR itself (o_enkyr45), of a player's size and with a player's moves. It sinks into the last room, and from
// then on repeats one dance of eight figures, each with shots of its own. It heals all the while, and heals
// and fires faster with each of three wounds.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr State kStandUp{"stand_up"}, kSquat{"squat"}, kLie{"down"}, kDead{"die2"};

const Var maxhp{"maxhp"}, ohp{"ohp"};  // ohp: the hit points at the last wound
const Var wounds{"lv"};
const Var ahp{"ahp"};            // what it heals at a time
const Var shot2_tm{"shot2_tm"};  // the short pause
const Var stand_start{"stand_start"}, stand_up_start{"stand_up_start"}, squat_start{"squat_start"},
    down_start{"down_start"}, walk_start{"walk_start"}, jump_start{"jump_start"};

constexpr int kHealingPeriod = 40;
constexpr int kAgonySteps = 120;
constexpr int kWalkMargin = 8, kJumpMargin = 6;
constexpr int kFallMargin = 56;

Num level_aim(Self self) { return 90 - 90 * self[image_xscale]; }

void face_middle(Self self) { self[image_xscale] = cam_x() + kViewWidth / 2 > self[x] ? 1 : -1; }

// The figures in which it fires shot by shot.

void fire_wave(Self self) {
    play_sound(snd::kyr_shot, kHighPriority);
    create(muzzle(self, 9, -17), obj::o_blt_kyr_wave)[init](self[image_xscale], 5, self[step] % 2 * 180);
}

void fire_laser(Self self) {
    play_sound(snd::kyr_laser, kHighPriority);
    shoot(obj::o_blt_kyr_laser, muzzle(self, 15, -4), level_aim(self), 8);
}

void fire_rifle(Self self) {
    play_sound(snd::kyr_shot, kHighPriority);
    shoot(obj::o_blt_kyr_rifle, muzzle(self, 9, -17), level_aim(self), 5);
}

void fire_burst(Self self) {
    play_sound(snd::kyr_burst, kHighPriority);
    shoot(obj::o_blt_kyr_burst, muzzle(self, 8, -14), level_aim(self), 9 - 1.2 * self[step]);
}

void throw_bouncer(Self self) {
    play_sound(snd::kyr_burst, kHighPriority);
    const Num aim = 90 + (15 * self[step] - 70) * self[image_xscale];
    create(muzzle(self, 8, -27), obj::o_blt_kyr_bouncer)[init](aim, 3, self[y] - 8);
}

struct Figure {
    State state;
    int shots;
    void (*fire)(Self self);
    const Var& pause;  // after each shot
    State next;
};
const Figure kFigures[] = {
    {kStand, 3, fire_wave, shot_tm, kLie},         {kLie, 2, fire_laser, shot_tm, kWalk},
    {kWalk, 10, fire_rifle, shot2_tm, kJump},      {kSquat, 3, fire_burst, shot_tm, kStandUp},
    {kStandUp, 3, throw_bouncer, shot_tm, kWalk2}, {kWalk2, 10, fire_rifle, shot2_tm, kStand},
};

void perform(Self self, const Figure& figure) {
    if (!act_time_over(self)) return;
    self[step] += 1;
    if (self[step] > figure.shots) return anim_switch(self, figure.next);
    figure.fire(self);
    self[act_time] = self[figure.pause];
}

void begin_figure(Self self, int mask, const Var& pause) {
    set_mask(self, mask);
    self[step] = 0;
    self[act_time] = self[pause];
}

void pace(Self self) {
    self[x] += self[xspd];
    const Num place = self[x] - cam_x();
    if (place < kWalkMargin || place > kViewWidth - kWalkMargin) self[xspd] *= -1;
}

// One step of a leap, with a fan of shots at every short pause.
void soar(Self self, const Fan& fan, Num velocity, int left_margin) {
    if (act_time_over(self)) {
        self[act_time] = self[shot2_tm];
        play_sound(snd::kyr_shot, kHighPriority);
        shoot_fan(obj::o_blt_kyr_aimed, muzzle(self, 9, -17), fan, velocity);
    }
    self[x] = clamp(self[x] + self[xspd], cam_x() + left_margin, cam_x() + kViewWidth - kWalkMargin);
    apply_gravity(self);
}

}  // namespace

SKL_EVENT(o_enkyr45, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_short);
    self[boss] = 1;
    self[hp] = per_player(5000);
    self[maxhp] = self[hp];
    self[undmg] = 0;
    self[visible] = true;
    self[step] = 0;
    self[shot_tm] = 40;
    self[shot2_tm] = 20;
    self[grav] = 0.1;
    self[yspd] = 0.8;
    self[ohp] = self[hp];
    self[maxsp] = per_player(1500);
    self[ahp] = 4;
    self[wounds] = 0;
}

// A blow that passes two marks at once counts as the last wound.
SKL_IMPLEMENT(o_enkyr45, Create_0, checkhp) {
    const Num mark = self[maxhp] - (self[wounds] + 1) * self[maxsp];
    if (mark <= 0 || self[ohp] <= mark || self[hp] > mark) return;
    self[ohp] = self[hp];
    self[wounds] += 1;
    self[ahp] += 1;
    self[shot_tm] -= 5;
    self[shot2_tm] -= 2;
}

SKL_EVENT(o_enkyr45, Alarm_0) {
    self[alarm][0] = kHealingPeriod;
    self[hp] = min(self[hp] + self[ahp], self[maxhp]);
}

SKL_STATE_IMPLEMENT(o_enkyr45, stand_start) {
    self[step] = 0;
    self[act_time] = self[shot2_tm];
}

SKL_STATE_IMPLEMENT(o_enkyr45, stand_up_start) { begin_figure(self, spr::mask_short, shot2_tm); }
SKL_STATE_IMPLEMENT(o_enkyr45, down_start) { begin_figure(self, spr::mask_prone, shot2_tm); }

SKL_STATE_IMPLEMENT(o_enkyr45, squat_start) {
    begin_figure(self, spr::mask_squat, shot_tm);
    face_middle(self);
}

SKL_STATE_IMPLEMENT(o_enkyr45, walk_start) {
    begin_figure(self, spr::mask_short, shot2_tm);
    self[xspd] = self[image_xscale] * random_range(1, 3);
}

// It leaps to the middle, and looks at the player.
SKL_STATE_IMPLEMENT(o_enkyr45, jump_start) {
    face_middle(self);
    self[xspd] = self[image_xscale] * 3.2;
    player_dir(self);
    self[yspd] = -5;
    self[act_time] = self[shot2_tm];
}

SKL_STATE_IMPLEMENT(o_enkyr45, die_start) {
    instance_destroy(obj::o_bullet_e);
    explode_at(offset(self, 0, -16));
    play_sound(snd::explosion, kTopPriority);
    set_mask(self, spr::mask_short);
    set_exposed(self, false);
    // He staggers inwards from the edge of the view: his fall is the campaign's last picture.
    const Num place = self[x] - cam_x();
    self[xspd] = (clamp(place, kFallMargin, kViewWidth - kFallMargin) - place) / kAgonySteps;
    self[yspd] = 0;
    report_to_stage(self);
    self[alarm][0] = -1;
}

SKL_STATE_IMPLEMENT(o_enkyr45, die_update) {
    self[act_time] = kAgonySteps;
    anim_switch(self, kDead);
}

SKL_STATES(o_enkyr45) {
    const auto pose = [&](State state, CreatureEvent event, int frame, const Val& begin = {}) {
        anim_add(self, state, {.event = event, .image = {frame}, .start = begin});
    };
    pose(kCome, kAirLogic, 10);
    pose(kStand, kGroundLogic, 0, self[stand_start]);
    pose(kStandUp, kGroundLogic, 1, self[stand_up_start]);
    pose(kSquat, kGroundLogic, 2, self[squat_start]);
    pose(kLie, kGroundLogic, 3, self[down_start]);
    for (const State state : {kWalk, kWalk2}) {
        anim_add(self, state,
                 {.event = kGroundLogic,
                  .image = frame_range(4, 9),
                  .time = evenly(6, 6),
                  .start = self[walk_start]});
    }
    anim_add(self, kJump,
             {.event = kAirLogic, .image = {10, 11}, .time = {10, 500}, .start = self[jump_start]});
    pose(kFall, kAirLogic, 10);
    add_die_state(self, kAirLogic, 12, kAgonySteps);
    pose(kDead, kGroundLogic, 13);
    anim_switch(self, kCome);
}

SKL_GROUND_LOGIC(o_enkyr45) {
    if (in_state(self, kDead)) {
        if (self[act_time] > 0 && act_time_over(self)) report_to_stage(self);
        return;
    }
    if (!in_state(self, kSquat, kStandUp)) player_dir(self);
    if (in_state(self, kWalk, kWalk2)) pace(self);
    for (const Figure& figure : kFigures) {
        if (in_state(self, figure.state)) return perform(self, figure);
    }
}

SKL_AIR_LOGIC(o_enkyr45) {
    if (in_state(self, kJump, kFall)) player_dir(self);
    const Num facing = self[image_xscale];
    if (in_state(self, kCome)) {
        if (!move_y(self)) return;
        report_to_stage(self);
        self[unhit] = kShotsHurt;
        anim_switch(self, kStand);
        self[alarm][0] = 10;
    } else if (in_state(self, kJump)) {
        soar(self, {.middle = 270 + 40 * facing, .bullets = 5, .spacing = 30}, 4, kJumpMargin);
        move_y(self);
        if (self[yspd] > 0) anim_switch(self, kFall);
    } else if (in_state(self, kFall)) {
        soar(self, {.middle = 270 + 90 * facing, .bullets = 7, .spacing = 20}, 3, kWalkMargin);
        if (move_y(self)) anim_switch(self, kSquat);
    } else {
        self[x] += self[xspd];
        apply_gravity(self);
        move_y(self);
    }
}

SKL_DEATH(o_enkyr45) { anim_switch(self, kDying); }

SKL_HURT(o_enkyr45) { self[checkhp](); }

SKL_EVENT(o_enkyr45, Draw_0) {
    if (!in_state(self, kDying)) return event_inherited(self);
    const bool flashes = less_time(8, 4);
    if (flashes) shader_set(shd::hit_flash);
    draw_self(self);
    if (flashes) shader_reset();
}

}  // namespace game

// The wader (o_enkyr14), a gunner on stilts. It paces to and fro with its face to the player, fires fans that
// grow from one bullet to three, and then breaks into a run. Damage shakes bombs off it, one to each side.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var run_tm{"run_tm"};  // steps of each half of a run
const Var walk_start{"walk_start"}, run_start{"run_start"};

struct Volley {
    int bullets;
    double spacing;  // degrees, upwards from straight ahead
    double pace;
};
constexpr Volley kWalkVolleys[] = {{1, 0, 4}, {2, 40, 3.5}, {3, 30, 3}};
constexpr Volley kRunVolley{4, 20, 3.5};

constexpr double kWalkSpeed = 0.6, kRunSpeed = 4;
constexpr int kCatchingBreath = 60;  // between the last fan of a walk and the run
constexpr int kDeathLinks = 10;

void fire_volley(Self self, const Volley& volley) {
    const int facing = self[image_xscale] < 0 ? -1 : 1;
    const double middle = volley.spacing * (volley.bullets - 1) / 2;
    shoot_fan(obj::o_blt_kyr_aimed, muzzle(self, 13, -11),
              {90 + (middle - 90) * facing, volley.bullets, volley.spacing * facing}, volley.pace);
}

void pace_arena(Self self) {
    player_dir(self);
    const bool at_bound =
        self[xdir] > 0 ? self[x] + self[spd] >= self[max_x] : self[x] - self[spd] <= self[min_x];
    if (at_bound) self[xdir] *= -1;
    self[x] += self[xdir] * self[spd];
}

void act_in_walk(Self self) {
    constexpr int kVolleys = std::size(kWalkVolleys);
    play_sound(snd::kyr_shot, kHighPriority);
    if (self[step] == kVolleys) return anim_switch(self, kRun);
    fire_volley(self, kWalkVolleys[self[step].to_int()]);
    self[step] += 1;
    self[act_time] = self[step] == kVolleys ? Num(kCatchingBreath) : Num(self[shot_tm]);
}

void act_in_run(Self self) {
    if (self[step] != 0) return anim_switch(self, kWalk);
    self[step] = 1;
    self[act_time] = self[run_tm];
    fire_volley(self, kRunVolley);
}

void explode_on_hull(Self self) {
    explode_within({self[bbox_left] + 8, self[y] - 32}, {self[bbox_right] - 8, self[y] - 8});
}

}  // namespace

SKL_EVENT(o_enkyr14, Create_0) {
    event_inherited(self);
    set_mask(self, spr::mask_rifleman);
    self[hp] = per_player(1600);
    self[step] = 0;
    self[boss] = 1;
    self[shot_tm] = 80;
    self[run_tm] = 100;
    self[visible] = true;
    self[undmg] = 0;
    self[xdir] = -1;
    begin_phases(self, 90);
}

SKL_SHARED_METHOD(o_enkyr14, Create_0, init, set_patrol_bounds);

SKL_IMPLEMENT(o_enkyr14, Create_0, checkhp) {
    if (!phase_completed(self)) return;
    for (const int side : {-1, 1}) {
        const Val bomb = create(self[x], self[y] - 16, obj::lobbed_shell);
        const Num pace = random_range(1, 2);
        bomb[init](side * pace, -2);
    }
}

SKL_STATE_IMPLEMENT(o_enkyr14, walk_start) {
    self[step] = 0;
    self[act_time] = self[shot_tm];
    self[spd] = kWalkSpeed;
}

SKL_STATE_IMPLEMENT(o_enkyr14, run_start) {
    self[step] = 0;
    self[act_time] = self[run_tm];
    self[spd] = kRunSpeed;
}

SKL_STATE_IMPLEMENT(o_enkyr14, die_start) {
    begin_explosion_chain(self);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr14, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks, explode_on_hull)) return;
    instance_destroy(self);
    report_to_stage(self);
    fall_apart(self);
}

SKL_STATES(o_enkyr14) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kWalk,
             {.event = kGroundLogic, .image = {1, 0}, .time = evenly(2, 15), .start = self[walk_start]});
    anim_add(self, kRun,
             {.event = kGroundLogic, .image = {1, 0}, .time = evenly(2, 6), .start = self[run_start]});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr14) {
    if (!in_state(self, kWalk, kRun)) return;
    if (!act_time_over(self)) return pace_arena(self);
    in_state(self, kWalk) ? act_in_walk(self) : act_in_run(self);
}

SKL_DEATH(o_enkyr14) { anim_switch(self, kDying); }

SKL_HURT(o_enkyr14) { self[checkhp](); }

}  // namespace game

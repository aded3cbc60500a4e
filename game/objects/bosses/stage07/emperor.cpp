// The emperor dragonfly of stage 7. It hovers to and fro, stoops on a player, sweeps the deck just high
// enough to duck, and climbs again. With each third of its hit points that it loses it gets quicker, and one
// of its nests bursts.
#include "game/objects/bosses/boss.h"
#include "game/objects/bosses/hover.h"
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"
#include "runtime/script/pictures.h"

namespace game {
namespace {

// kDown is the pause before the stoop, and kDown3 the one after it.
constexpr State kDown2{"down2"}, kDown3{"down3"}, kRush{"rush"};

const Var body{"body"};
const Var base_y{"base_y"}, down_y{"down_y"};  // the heights of the hover and of the sweep
const Var fly_tm{"fly_tm"}, down3_tm{"down3_tm"}, rush_tm{"rush_tm"};
const Var fly_xspd{"fly_xspd"}, down_spd{"down_spd"}, rush_spd{"rush_spd"};

constexpr int kClaws = 3;
constexpr int kTurnMargin = 56;
constexpr int kBob = 32;
constexpr int kClimbSpeed = 2;
constexpr int kGlideFrame = 3;
constexpr int kDeathLinks = 20;
constexpr int kSmokeFrames = 4, kSmokeSteps = 6;

// What each lost third shows.
struct Wear {
    int body, hull;  // their sprites
    int nest;        // the burst one, across from the middle
};
constexpr Wear kWear[] = {{spr::enemy53_torn, spr::enemy53a_torn, 42},
                          {spr::enemy53_broken, spr::enemy53a_broken, -42}};

Point claw_place(Self self, int claw) { return offset(self, 32 * (claw - 1), 16); }

void carry(const Val& part, Point at) {
    part[x] = at.x;
    part[y] = at.y;
}

void arrive(Self self) {
    self[y] += kClimbSpeed;
    if (self[y] < self[base_y]) return;
    self[y] = self[base_y];
    self[swing_time] = 0;
    self[xdir] = 1;
    set_exposed(self, true);
    anim_switch(self, kFly);
    for (Self hull : with(self, obj::emperor_hull)) hull[undmg] = 0;
    switch_all(self, obj::emperor_hull, kFly);
    switch_all(self, obj::emperor_claw, kShot);
}

void hover(Self self) {
    if (act_time_over(self)) {
        self[act_time] = self[down3_tm];
        return anim_switch_keep(self, kDown);
    }
    self[y] = swing(self, self[base_y] - kBob, self[base_y] + kBob, 0, 0.5);
    self[swing_time] += 1;
    fly_across(self, self[fly_xspd]);
}

void take_aim(Self self) {
    if (!act_time_over(self)) return;
    const Val prey = nearest_player(self);
    self[dir] = prey ? point_direction(self[x], self[y], prey[x], self[down_y]) : Num(270);
    anim_switch_keep(self, kDown2);
}

void stoop(Self self) {
    self[x] += lengthdir_x(self[down_spd], self[dir]);
    self[y] += lengthdir_y(self[down_spd], self[dir]);
    if (self[y] >= self[down_y]) anim_switch_keep(self, kDown3, true);
}

void gather_for_sweep(Self self) {
    if (!act_time_over(self)) return;
    head_for_middle(self);
    self[act_time] = self[rush_tm];
    anim_switch_keep(self, kRush);
}

void sweep(Self self) {
    fly_across(self, self[rush_spd]);
    if (act_time_over(self)) anim_switch_keep(self, kUp);
}

void climb(Self self) {
    self[y] -= kClimbSpeed;
    if (self[y] > self[base_y]) return;
    self[y] = self[base_y];
    self[swing_time] = 0;
    self[act_time] = self[fly_tm];
    anim_switch_keep(self, kFly);
}

struct Move {
    State state;
    void (*step)(Self);
};
constexpr Move kMoves[] = {
    {kCome, arrive}, {kFly, hover}, {kDown, take_aim}, {kDown2, stoop}, {kDown3, gather_for_sweep},
    {kRush, sweep},  {kUp, climb}};

Point burst_nest(Self self, const Wear& wear) { return offset(self, wear.nest, -12); }

void show_wear(Self self) {
    const Wear& wear = kWear[self[step].to_int() - 1];
    self[sprite_index] = wear.body;
    self[body][sprite_index] = wear.hull;
    explode_at(burst_nest(self, wear));
    play_sound(snd::explosion, kNormalPriority);
}

std::vector<Picture> smoke_of(Self self) {
    std::vector<Picture> plumes;
    for (int i = 0; i < self[step]; ++i) {
        const Num frame = num_time(kSmokeFrames * kSmokeSteps, kSmokeSteps);
        plumes.push_back({spr::enemy53_smoke, frame, burst_nest(self, kWear[i])});
    }
    return plumes;
}

void explode_on_hull(Self self) { explode_within(offset(self, -56, -32), offset(self, 56, 8)); }

}  // namespace

Val call_emperor(Num arena_top) {
    const Val made = create(cam_x() + kViewWidth / 2, arena_top - 32, obj::emperor);
    made[init](arena_top + 64, arena_top + 176);
    return made;
}

SKL_EVENT(o_enemy53, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[hp] = per_player(2400);
    begin_phases(self, per_player(800));
    self[boss] = 1;
    wake_covered(self);
    self[body] = create(offset(self), obj::emperor_hull);
    self[min_x] = cam_x() + kTurnMargin;
    self[max_x] = cam_x() + kViewWidth - kTurnMargin;
    self[fly_tm] = 420;
    self[rush_tm] = 90;
    self[act_time] = self[fly_tm];
    self[down_spd] = 2.4;
    self[fly_xspd] = 0.8;
    self[rush_spd] = 6;
    self[down3_tm] = 35;
    self[step] = 0;
    self[gun] = array(noone, noone, noone);
    for (int i = 0; i < kClaws; ++i) self[gun][i] = create(claw_place(self, i), obj::emperor_claw);
}

SKL_IMPLEMENT(o_enemy53, Create_0, init) {
    self[base_y] = args[0];
    self[down_y] = args[1];
}

SKL_IMPLEMENT(o_enemy53, Create_0, checkhp) { result = phase_completed(self); }

SKL_STATE_METHOD(o_enemy53, down3_start) { self[act_time] = self[down3_tm]; }

SKL_STATE_IMPLEMENT(o_enemy53, die_start) {
    const std::vector<Picture> smoke = smoke_of(self);
    self[step] = 0;
    set_exposed(self, false);
    explode_on_hull(self);
    for (const int object : {obj::emperor_hull, obj::emperor_claw}) {
        for (Self part : with(self, object)) leave_picture(part);
    }
    fall_apart(
        self,
        {.drops = true, .parts = smoke, .delay = half_of_chain(kDeathLinks), .wreck = "s_enemy53_wreck"});
}

SKL_STATE_IMPLEMENT(o_enemy53, die_update) {
    if (!continue_chain_to_blast(self, kDeathLinks, explode_on_hull)) return;
    instance_destroy(self);
    instance_destroy(obj::emperor_hull);
    instance_destroy(obj::emperor_claw);
    report_to_stage(self);
    play_sound(snd::explosion_final, kHighPriority);
}

SKL_STATES(o_enemy53) {
    anim_add(self, kCome, {.event = kAirLogic, .image = {kGlideFrame}});
    for (const State state : {kFly, kDown, kDown2, kDown3, kRush, kUp}) {
        Animation wingbeat{.event = kAirLogic, .image = {0, 1, 2, 3, 2, 1}, .time = evenly(6, 4)};
        if (state == kDown3) wingbeat.start = self[down3_start];
        anim_add(self, state, wingbeat);
    }
    add_die_state(self, kAirLogic, kGlideFrame, kLinkSteps);
    anim_switch(self, kCome);
}

SKL_AIR_LOGIC(o_enemy53) {
    const auto move =
        std::ranges::find_if(kMoves, [&](const Move& each) { return in_state(self, each.state); });
    if (move != std::end(kMoves)) move->step(self);
    carry(self[body], offset(self));
    for (int i = 0; i < kClaws; ++i) carry(self[gun][i], claw_place(self, i));
}

SKL_DEATH(o_enemy53) {
    anim_switch(self, kDying);
    take_all_enemies_along(self);
    report_to_stage(self);
}

SKL_HURT(o_enemy53) {
    if (!self[checkhp]()) return;
    self[step] += 1;
    self[fly_xspd] += 0.4;
    self[down_spd] += 0.4;
    self[rush_spd] += 0.5;
    self[fly_tm] -= 30;
    self[down3_tm] -= 10;
    show_wear(self);
}

SKL_EVENT(o_enemy53, Draw_0) {
    event_inherited(self);
    for (const Picture& plume : smoke_of(self))
        draw_sprite(self, plume.sprite, plume.frame, plume.at.x, plume.at.y);
}

}  // namespace game

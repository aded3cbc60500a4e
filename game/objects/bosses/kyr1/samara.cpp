// The samara (o_enkyr07), a winged seed that ends stage 1. It crosses the arena once to drop its seedlings,
// rests out of reach, and then shuttles low over the players. Its hull (o_enkyr07a), with the blades, and its
// hub (o_blt_kyr_rotor) only hurt.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var body{"body"}, foil{"foil"};
const Var blt_time{"blt_time"}, bltcnt{"bltcnt"};  // until the next bomb, and the hatch that it leaves by
const Var blt_tm2{"blt_tm2"}, atime{"atime"};      // between the aimed spreads, and until the next

enum Route { kGlideIn, kGlideOn, kFlyBack, kWithdraw, kRest, kShuttleLeft, kShuttleRight };

constexpr int kSway = 8;
constexpr int kLowFlight = 128;
constexpr int kMostSeedlings = 6;
constexpr int kBombPeriod = 40;
constexpr int kDeathLinks = 20;
constexpr Point kHatches[] = {{21, 43}, {-12, 31}, {-15, 21}};

void drop_seedling(Self self) { create(offset(self, 60, 35), obj::seedling); }

void hover_around(Self self, Num height) {
    self[min_y] = height - kSway;
    self[max_y] = height + kSway;
}

// True once it is there, or beyond.
bool fly_to(Self self, Num goal, Num velocity) {
    self[x] += velocity;
    return velocity < 0 ? self[x] <= goal : self[x] >= goal;
}

void follow_route(Self self) {
    switch (self[step].to_int()) {
        case kGlideIn:
            if (!fly_to(self, 304, -0.5)) return;
            self[step] = kGlideOn;
            return drop_seedling(self);
        case kGlideOn:
            if (!fly_to(self, 184, -0.5)) return;
            self[x] = 184;
            self[step] = kFlyBack;
            return drop_seedling(self);
        case kFlyBack:
            if (!fly_to(self, 304, 1)) return;
            self[step] = kWithdraw;
            return drop_seedling(self);
        case kWithdraw:
            if (!fly_to(self, self[xstart], 1)) return;
            self[x] = self[xstart];
            self[step] = kRest;
            self[unhit] = kShotsPass;
            self[act_time] = 60;
            return;
        case kRest:
            if (!act_time_over(self)) return;
            self[step] = kShuttleLeft;
            self[unhit] = kShotsHurt;
            return hover_around(self, kLowFlight);
        case kShuttleLeft:
            if (!fly_to(self, 232, -0.3)) return;
            self[x] = 232;
            self[step] = kShuttleRight;
            if (instance_number(obj::seedling) < kMostSeedlings) drop_seedling(self);
            return;
        case kShuttleRight:
            if (!fly_to(self, 360, 0.3)) return;
            self[x] = 360;
            self[step] = kShuttleLeft;
            return;
    }
}

void drop_bomb(Self self) {
    const Point hatch = kHatches[self[bltcnt].to_int()];
    create(offset(self, hatch.x, hatch.y), obj::o_blt_kyr_bomb);
    self[bltcnt] = (self[bltcnt] + 1) % std::size(kHatches);
}

void explode_on_hull(Self self) { explode_within(offset(self), offset(self, 60, 34)); }

}  // namespace

SKL_EVENT(o_enkyr07, Create_0) {
    event_inherited(self);
    self[depth] = 7;
    self[y] += 1;
    self[hp] = per_player(2500);
    self[step] = kGlideIn;
    self[boss] = 1;
    self[unhit] = kShotsHurt;
    self[undmg] = 0;
    self[visible] = true;
    hover_around(self, self[ystart]);
    self[swing_time] = 0;
    self[body] = create(self[x], self[y], obj::samara_body);
    self[foil] = create(offset(self, 28, -15), obj::o_blt_kyr_rotor);
    self[foil][init](28, -15);
    self[blt_time] = kBombPeriod;
    self[bltcnt] = 0;
    self[blt_tm2] = 240;
    self[atime] = self[blt_tm2];
    self[bspd] = 4;
    begin_phases(self, per_player(800));
}

// What damage could change. Nothing calls it: the fight keeps its pace.
SKL_IMPLEMENT(o_enkyr07, Create_0, checkhp) {
    if (!phase_completed(self)) return;
    self[bspd] += 0.2;
    self[blt_tm2] -= 60;
}

SKL_EVENT(o_enkyr07, Step_0) {
    event_inherited(self);
    for (Self hull : with(self, self[body])) {
        hull[x] = self[x];
        hull[y] = self[y];
    }
    for (Self hub : with(self, self[foil])) {
        hub[x] = self[x] + hub[dx];
        hub[y] = self[y] + hub[dy];
    }
}

SKL_STATE_IMPLEMENT(o_enkyr07, die_start) {
    for (Self seedling : with(self, obj::seedling)) event_user(seedling, kDie);
    set_exposed(self, false);
    self[step] = 0;
    for (Self hull : with(self, self[body])) hull[undmg] = 1;
    instance_destroy(self[foil]);
    explode_on_hull(self);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr07, die_update) {
    if (!continue_chain_to_blast(self, kDeathLinks, explode_on_hull)) return;
    const Fall fall{.drops = true, .parts = {picture_of(self[body])}};
    instance_destroy(self);
    instance_destroy(self[body]);
    report_to_stage(self);
    play_final_blast(self, fall);
}

SKL_STATES(o_enkyr07) {
    anim_add(
        self, kFly,
        {.event = kAirLogic, .image = {0, 1, 2, 3, 4, 3, 2, 1}, .time = {6, 16, 24, 32, 40, 48, 56, 64}});
    add_die_state(self, kAirLogic, 4, kLinkSteps);
    anim_switch(self, kFly);
}

SKL_AIR_LOGIC(o_enkyr07) {
    if (!in_state(self, kFly)) return;
    follow_route(self);
    self[y] = swing(self, self[min_y], self[max_y], 0, 0.5);
    self[swing_time] += 1;
    if (self[step] > kRest && every(self, blt_time, kBombPeriod)) drop_bomb(self);
    if (every(self, atime, self[blt_tm2])) {
        const Point centre = offset(self);
        shoot_fan(obj::o_blt_e_aimed, centre, {get_near_player_dir(centre.x, centre.y), 3, 20}, 3.6);
    }
}

SKL_HURT(o_enkyr07) {
    for (Self hull : with(self, self[body])) hull[red_tm] = self[red_tm];
}

SKL_DEATH(o_enkyr07) { anim_switch(self, kDying); }

// The hull.

SKL_EVENT(o_enkyr07a, Create_0) {
    event_inherited(self);
    self[undmg] = 0;
    self[visible] = true;
    self[boss] = 1;
    self[depth] = 8;
}

SKL_STATES(o_enkyr07a) {
    anim_add(self, kFly, {.event = kAirLogic, .image = std::vector<Num>(8, 0), .time = evenly(8, 3)});
    anim_switch(self, kFly);
}

// The blades flicker: each of their poses is followed by a moment without any.
SKL_METHOD(o_enkyr07a, Create_0, draw_airfoil) {
    constexpr int kPoses[] = {0, -1, 1, -1, 2, -1, 1, -1};
    const int pose = kPoses[self[anim_index].to_int()];
    if (pose < 0) return;
    for (const int side : {1, -1}) {
        for (const int height : {-19, -11})
            draw_spr(self, spr::enkyr07a_blades, pose, self[x] + (side > 0 ? 35 : 20), self[y] + height,
                     side);
    }
}

SKL_EVENT(o_enkyr07a, Draw_0) {
    event_inherited(self);
    self[draw_airfoil]();
}

}  // namespace game

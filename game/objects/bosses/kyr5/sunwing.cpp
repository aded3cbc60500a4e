// The sunwing: a core (o_enkyr43) that nothing can hurt, on two solar wings (o_enkyr44) that can be shot off.
// It drifts over its arena on five thrusters, and falls when both wings are gone.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var fly_update{"fly_update"};

constexpr int kSway = 16;
constexpr int kWingSpan = 199;
constexpr int kThrusterDepth = 55;
constexpr int kDeathLinks = 20;

struct Thruster {
    int across, delay;
};
constexpr Thruster kThrusters[] = {{-80, 1}, {-48, 41}, {16, 20}, {40, 40}, {56, 60}};

Val attach(Self self, int object, int across, int below) {
    const Val part = create(offset(self, across, below), object);
    part[dx] = across;
    part[dy] = below;
    return part;
}

void carry(Self self, int parts) {
    for (Self part : with(self, parts)) {
        part[x] = self[x] + part[dx];
        part[y] = self[y] + part[dy];
    }
}

void shoot_from(Self self, Point gun) {
    const Val player = instance_nearest(gun.x, gun.y, obj::o_player);
    if (!player) return;
    shoot(obj::o_blt_kyr_arrow, gun, point_direction(gun.x, gun.y, player[x], player[y] - 16), self[bspd]);
}

void explode_on_hull(Self self) { explode_within(offset(self, -128, -48), offset(self, 128, 48)); }

}  // namespace

SKL_EVENT(o_enkyr43, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[boss] = 1;
    self[unhit] = kShotsAbsorbed;
    self[undmg] = 0;
    self[visible] = true;
    self[xspd] = -0.6;
    self[swing_time] = 0;
    self[min_y] = self[ystart] - kSway;
    self[max_y] = self[ystart] + kSway;
    self[bspd] = 3.2;
    for (const Thruster& thruster : kThrusters) {
        attach(self, obj::o_blt_kyr_thruster, thruster.across, kThrusterDepth)[start] = thruster.delay;
    }
    for (const int side : {-1, 1}) attach(self, obj::sunwing_wing, side * kWingSpan, 0)[image_xscale] = side;
}

SKL_SHARED_METHOD(o_enkyr43, Create_0, init, set_patrol_bounds);

SKL_EVENT(o_enkyr43, Step_0) {
    event_inherited(self);
    carry(self, obj::o_blt_kyr_thruster);
    carry(self, obj::sunwing_wing);
    if (!instance_exists(obj::sunwing_wing)) anim_switch(self, kDying);
}

// The inner guns fire, and at the end of the cycle the outer ones.
SKL_STATE_IMPLEMENT(o_enkyr43, fly_update) {
    play_sound(snd::kyr_shot, kHighPriority);
    if (args[0] == 0) {
        for (const int across : {-176, 176}) shoot_from(self, offset(self, across, 9));
    } else {
        for (const int across : {-70, 53}) shoot_from(self, offset(self, across, -21));
    }
}

SKL_STATE_IMPLEMENT(o_enkyr43, die_start) {
    set_exposed(self, false);
    self[step] = 0;
    explode_on_hull(self);
    instance_destroy(obj::o_blt_kyr_thruster);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr43, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks, explode_on_hull)) return;
    instance_destroy(self);
    report_to_stage(self);
    fall_apart(self, {.drops = true});
}

SKL_STATES(o_enkyr43) {
    anim_add(self, kFly,
             {.event = kAirLogic, .image = {0, 0}, .time = {120, 150}, .update = self[fly_update]});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kFly);
}

SKL_AIR_LOGIC(o_enkyr43) {
    if (!in_state(self, kFly)) return;
    self[y] = swing(self, self[min_y], self[max_y], 0, 0.8);
    self[swing_time] += 1;
    patrol(self);
}

// The wings.

SKL_EVENT(o_enkyr44, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[boss] = 1;
    set_exposed(self, true);
    self[visible] = true;
    self[hp] = per_player(3200);
}

SKL_STATES(o_enkyr44) {
    anim_add(self, kFly, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kFly);
}

SKL_DEATH(o_enkyr44) {
    blow_up(self, self[x] + 4 * self[image_xscale], self[y]);
    fall_apart(self, {.depth = kBehindWrecksDepth});
}

}  // namespace game

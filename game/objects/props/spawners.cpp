// Spawners release an enemy or a bullet on a rhythm of their own. Out of view the rhythm goes on, but nothing
// comes out.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

const Var spawn{"obj"};  // the enemy that it releases

constexpr int kMostDrops = 14;
constexpr int kStepsPerFrame = 5;
constexpr double kAngelSpeed = 0.8, kTorpedoSpeed = 1.2;

struct Steady {
    const char* object;
    int period;
    int released;
};

constexpr Steady kBulletSpawners[] = {
    {"o_mess_blt_r01", 120, obj::slow_drop},
    {"o_mess_blt_r16", 42, obj::steady_drop},
    {"o_mess_blt_r18", 55, obj::leaping_shot},
};

constexpr Steady kEnemySpawners[] = {
    {"o_mess_enemy08", 400, obj::clawed_runner}, {"o_mess_enemy16", 360, obj::fast_knife_runner},
    {"o_mess_enemy26", 200, obj::loose_stone},   {"o_mess_enemy62", 400, obj::miner},
    {"o_mess_enemy71", 360, obj::hornet},        {"o_mass_enemy16a", 400, obj::fast_knife_runner},
};

void start_steady(Self self, int steps) {
    event_inherited(self);
    self[alarm][0] = 1;
    self[period] = steps;
}

void start_cycle(Self self, const Val& periods) {
    event_inherited(self);
    self[alarm][0] = 1;
    self[step] = 0;
    self[period] = periods;
}

// These two set the next alarm, and tell whether to release now.
bool steady_beat(Self self) {
    self[alarm][0] = self[period];
    return in_view(self);
}

bool cycle_beat(Self self, int length) {
    self[step] = (self[step] + 1) % length;
    self[alarm][0] = self[period][self[step]];
    return in_view(self);
}

Val release(Self self, Num object) { return create(self[x], self[y], object); }

}  // namespace

SKL_EVENT(o_mess, Create_0) {
    self[visible] = false;
    self[image_speed] = 0;
}

SKL_FAMILY(steady_spawners) {
    for (const Steady& row : kBulletSpawners) {
        define_event(row.object, "Create_0", [&row](Self self) { start_steady(self, row.period); });
        define_event(row.object, "Alarm_0", [&row](Self self) {
            if (steady_beat(self)) release(self, row.released);
        });
    }
    for (const Steady& row : kEnemySpawners) {
        define_event(row.object, "Create_0", [&row](Self self) {
            start_steady(self, row.period);
            self[spawn] = row.released;
        });
        define_event(row.object, "Alarm_0", [](Self self) {
            if (steady_beat(self)) release(self, self[spawn]);
        });
    }
}

SKL_EVENT(o_mess_blt_e01, Create_0) {
    start_cycle(self, array(100));
    self[yspd] = -3.5;
}

SKL_EVENT(o_mess_blt_e01, Alarm_0) {
    if (!cycle_beat(self, array_length(self[period]))) return;
    release(self, obj::grenade)[init](self[image_xscale], 0.5, self[yspd]);
}

SKL_EVENT(o_mess_blt_e10, Create_0) { start_steady(self, 30); }

SKL_EVENT(o_mess_blt_e10, Alarm_0) {
    if (!steady_beat(self) || instance_number(obj::drip) >= kMostDrops) return;
    const Val drop = release(self, obj::drip);
    const Num fall = random_range(3.5, 5.5);
    const Num drift = random_range(-0.6, 0.6);
    drop[init](fall, drift);
}

SKL_EVENT(o_mess_blt_e13, Create_0) {
    start_steady(self, 120);
    self[yspd] = -2.5;
    self[xspd] = 0.8;
}

SKL_EVENT(o_mess_blt_e13, Alarm_0) {
    if (steady_beat(self)) release(self, obj::lobbed_shell)[init](self[xspd], self[yspd]);
}

// It shows, and its alarm runs the frames back and forth, so it counts its period by hand.
SKL_EVENT(o_mess_blt_r19, Create_0) {
    event_inherited(self);
    self[visible] = true;
    self[alarm][0] = kStepsPerFrame;
    self[period] = 50;
    self[spd] = 1;
    self[act_time] = self[period];
}

SKL_EVENT(o_mess_blt_r19, Alarm_0) {
    self[alarm][0] = kStepsPerFrame;
    self[image_index] += self[spd];
    if (is_any_of(self[image_index], 0, self[image_number] - 1)) self[spd] *= -1;
}

SKL_EVENT(o_mess_blt_r19, Step_0) {
    if (every(self, act_time, self[period]) && in_view(self)) release(self, obj::falling_shot);
}

SKL_EVENT(o_mess_enemy00a, Create_0) {
    start_cycle(self, array(200, 30));
    self[spawn] = obj::doorway_runner;
}

// Always in pairs, however many periods it is given.
SKL_EVENT(o_mess_enemy00a, Alarm_0) {
    if (cycle_beat(self, 2)) release(self, self[spawn]);
}

SKL_EVENT(o_mess_enemy32, Create_0) { start_cycle(self, array(300, 30, 30)); }

SKL_EVENT(o_mess_enemy32, Alarm_0) {
    if (cycle_beat(self, array_length(self[period]))) release(self, obj::tin_soldier);
}

// It hangs high, so that a sea angel is seen sinking before it turns.
SKL_EVENT(o_mess_enemy55, Create_0) { start_steady(self, 110); }

SKL_EVENT(o_mess_enemy55, Alarm_0) {
    if (steady_beat(self)) release(self, obj::sea_angel)[init](270, kAngelSpeed);
}

// A tube, which hides its torpedo until that comes out on the side it faces.
SKL_EVENT(o_mess_enemy55a, Create_0) {
    start_steady(self, 120);
    self[visible] = true;
    self[depth] = 5;
}

SKL_EVENT(o_mess_enemy55a, Alarm_0) {
    if (!steady_beat(self)) return;
    const Val torpedo = release(self, obj::torpedo);
    torpedo[image_xscale] = self[image_xscale];
    torpedo[init](90 - 90 * self[image_xscale], kTorpedoSpeed);
}

SKL_EVENT(o_mess_enemy39, Create_0) {
    start_steady(self, 1200);
    self[spawn] = obj::jack;
}

// In view or not.
SKL_EVENT(o_mess_enemy39, Alarm_0) {
    self[alarm][0] = self[period];
    release(self, self[spawn]);
}

SKL_EVENT(o_mess_enemy40, Create_0) {
    event_inherited(self);
    self[spawn] = obj::diving_jack;
}

}  // namespace game::props

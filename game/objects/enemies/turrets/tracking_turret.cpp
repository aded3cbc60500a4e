// A turret with twelve barrel directions. At a steady beat it either turns one notch towards the player it
// has picked or, when it points at him, fires.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

constexpr int kEntryMargin = 16;
constexpr int kNotches = 12;
constexpr int kNotchAngle = 360 / kNotches;
constexpr int kBeat = 40;
constexpr int kFirstAimFrame = 2;
constexpr int kTargetHeight = 16;

struct Notch {
    State state;
    Var on_beat;
    Point muzzle;
    bool owns_upper_border;  // a target exactly between this notch and the next
};

constinit const Notch kBarrel[kNotches] = {
    {State{"aim0"}, Var{"aim0_update"}, {9, -1}, true},
    {State{"aim30"}, Var{"aim30_update"}, {10, -6}, false},
    {State{"aim60"}, Var{"aim60_update"}, {5, -11}, false},
    {State{"aim90"}, Var{"aim90_update"}, {-1, -12}, true},
    {State{"aim120"}, Var{"aim120_update"}, {-7, -11}, true},
    {State{"aim150"}, Var{"aim150_update"}, {-11, -6}, false},
    {State{"aim180"}, Var{"aim180_update"}, {-12, -1}, true},
    {State{"aim210"}, Var{"aim210_update"}, {-11, 5}, false},
    {State{"aim240"}, Var{"aim240_update"}, {-6, 10}, false},
    {State{"aim270"}, Var{"aim270_update"}, {-1, 11}, true},
    {State{"aim300"}, Var{"aim300_update"}, {5, 10}, true},
    {State{"aim330"}, Var{"aim330_update"}, {10, 5}, false},
};

int notch_towards(Num aim) {
    for (int notch = 0; notch < kNotches; ++notch) {
        const Num border = (notch + 0.5) * kNotchAngle;
        if (aim < border || (aim == border && kBarrel[notch].owns_upper_border)) return notch;
    }
    return 0;
}

// The shorter way round. With the target right behind it, a barrel that points upwards turns anticlockwise.
int next_notch(int notch, Num aim) {
    const int angle = notch * kNotchAngle;
    const Num ahead = aim < angle ? aim + 360 - angle : aim - angle;
    const bool anticlockwise = ahead == 180 ? angle > 0 && angle < 180 : ahead < 180;
    return (notch + (anticlockwise ? 1 : kNotches - 1)) % kNotches;
}

void turn_or_fire(Self self, int notch) {
    if (!instance_exists(self[tag])) self[tag] = nearest_player(self);
    const Val target = self[tag];
    if (!target) return;
    const Num aim = point_direction(self[x], self[y], target[x], target[y] - kTargetHeight);
    if (notch_towards(aim) != notch) {
        anim_switch(self, kBarrel[next_notch(notch, aim)].state);
    } else if (in_view(self)) {
        const Point offset = kBarrel[notch].muzzle;
        fire(self, {self[x] + offset.x, self[y] + offset.y}, notch * kNotchAngle);
    }
}

}  // namespace

SKL_EVENT(o_enemy10, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[y] += 1;
    self[hp] = 80;
    self[visible] = true;
    self[bspd] = 1.5;
}

SKL_STATE_METHOD(o_enemy10, appear_update) {
    self[unhit] = kShotsHurt;
    self[tag] = nearest_player(self);
    const bool points_left = self[x] > cam_x() + kViewWidth / 2;
    anim_switch(self, kBarrel[points_left ? kNotches / 2 : 0].state);
}

SKL_FAMILY(o_enemy10_aims) {
    for (int notch = 0; notch < kNotches; ++notch) {
        define_method("o_enemy10", user_event(kDeclareMethods), kBarrel[notch].on_beat,
                      [notch](Self self) { turn_or_fire(self, notch); });
    }
}

SKL_STATES(o_enemy10) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kAppear,
             {.event = kGroundLogic, .image = {1}, .time = {10}, .update = self[appear_update]});
    int frame = kFirstAimFrame;
    for (const Notch& notch : kBarrel) {
        anim_add(self, notch.state,
                 {.event = kGroundLogic, .image = {frame++}, .time = {kBeat}, .update = self[notch.on_beat]});
    }
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enemy10) {
    if (!in_state(self, kWait) || !is_come(self, kEntryMargin)) return;
    wake_covered(self);
    anim_switch(self, kAppear);
}

SKL_SHARED_DEATH(o_enemy10, machine_death);

}  // namespace game

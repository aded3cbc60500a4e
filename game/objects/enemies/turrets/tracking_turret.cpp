// Two turrets with twelve barrel directions. At a steady beat each either turns one notch towards the player
// it has picked or, when it points at him, fires.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

const Var appear_update{"appear_update"};

constexpr int kEntryMargin = 16;
constexpr int kOpeningFrameSteps = 10;
constexpr int kNotches = 12;
constexpr int kNotchAngle = 360 / kNotches;
constexpr int kTargetHeight = 16;

struct Notch {
    State state;
    Var on_beat;
    bool owns_upper_border;  // a target exactly between this notch and the next
};

constinit const Notch kBarrel[kNotches] = {
    {State{"aim0"}, Var{"aim0_update"}, true},      {State{"aim30"}, Var{"aim30_update"}, false},
    {State{"aim60"}, Var{"aim60_update"}, false},   {State{"aim90"}, Var{"aim90_update"}, true},
    {State{"aim120"}, Var{"aim120_update"}, true},  {State{"aim150"}, Var{"aim150_update"}, false},
    {State{"aim180"}, Var{"aim180_update"}, true},  {State{"aim210"}, Var{"aim210_update"}, false},
    {State{"aim240"}, Var{"aim240_update"}, false}, {State{"aim270"}, Var{"aim270_update"}, true},
    {State{"aim300"}, Var{"aim300_update"}, true},  {State{"aim330"}, Var{"aim330_update"}, false},
};

struct Model {
    const char* object;
    CreatureEvent logic;
    int beat;
    int opening_frames;  // between the shut frame and those of the barrel
    Point muzzles[kNotches];
};

// clang-format off
constexpr Model kWallTurret{"o_enemy10", kGroundLogic, 40, 1, {
    {9, -1},   {10, -6}, {5, -11}, {-1, -12}, {-7, -11}, {-11, -6},
    {-12, -1}, {-11, 5}, {-6, 10}, {-1, 11},  {5, 10},   {10, 5}}};
constexpr Model kBallTurret{"o_enemy49", kAirLogic, 38, 2, {
    {14, 0},  {12, -7}, {6, -13}, {0, -15}, {-7, -13}, {-13, -7},
    {-15, 0}, {-13, 6}, {-7, 12}, {0, 14},  {6, 12},   {12, 6}}};
// clang-format on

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

void turn_or_fire(Self self, const Model& model, int notch) {
    if (!instance_exists(self[tag])) self[tag] = nearest_player(self);
    const Val target = self[tag];
    if (!target) return;
    const Num aim = point_direction(self[x], self[y], target[x], target[y] - kTargetHeight);
    if (notch_towards(aim) != notch) {
        anim_switch(self, kBarrel[next_notch(notch, aim)].state);
    } else if (in_view(self)) {
        const Point offset = model.muzzles[notch];
        fire(self, {self[x] + offset.x, self[y] + offset.y}, notch * kNotchAngle);
    }
}

void create_turret(Self self, int hit_points, double bullet_speed) {
    event_inherited(self);
    self[depth] = 8;
    self[y] += 1;
    self[hp] = hit_points;
    self[visible] = true;
    self[bspd] = bullet_speed;
}

void add_states(Self self, const Model& model) {
    anim_add(self, kWait, {.event = model.logic, .image = {0}});
    anim_add(self, kAppear,
             {.event = model.logic,
              .image = frame_range(1, model.opening_frames),
              .time = evenly(model.opening_frames, kOpeningFrameSteps),
              .update = self[appear_update]});
    int frame = model.opening_frames + 1;
    for (const Notch& notch : kBarrel) {
        anim_add(
            self, notch.state,
            {.event = model.logic, .image = {frame++}, .time = {model.beat}, .update = self[notch.on_beat]});
    }
    anim_switch(self, kWait);
}

void open_when_in_view(Self self) {
    if (!in_state(self, kWait) || !is_come(self, kEntryMargin)) return;
    wake_covered(self);
    anim_switch(self, kAppear);
}

void start_tracking(Self self, int angle) {
    self[unhit] = kShotsHurt;
    self[tag] = nearest_player(self);
    anim_switch(self, kBarrel[angle / kNotchAngle].state);
}

}  // namespace

SKL_FAMILY(tracking_turret_aims) {
    for (const Model* model : {&kWallTurret, &kBallTurret}) {
        for (int notch = 0; notch < kNotches; ++notch) {
            define_method(model->object, user_event(kDeclareMethods), kBarrel[notch].on_beat,
                          [model, notch](Self self) { turn_or_fire(self, *model, notch); });
        }
    }
}

SKL_EVENT(o_enemy10, Create_0) { create_turret(self, 80, 1.5); }

SKL_STATE_IMPLEMENT(o_enemy10, appear_update) {
    start_tracking(self, self[x] > cam_x() + kViewWidth / 2 ? 180 : 0);
}

SKL_STATES(o_enemy10) { add_states(self, kWallTurret); }

SKL_SHARED_GROUND_LOGIC(o_enemy10, open_when_in_view);
SKL_SHARED_DEATH(o_enemy10, machine_death);

SKL_EVENT(o_enemy49, Create_0) { create_turret(self, 70, 1.6); }

SKL_STATE_IMPLEMENT(o_enemy49, appear_update) {
    if (args[0] == 0) start_tracking(self, 270);
}

SKL_STATES(o_enemy49) { add_states(self, kBallTurret); }

SKL_SHARED_AIR_LOGIC(o_enemy49, open_when_in_view);
SKL_SHARED_DEATH(o_enemy49, machine_death);

}  // namespace game

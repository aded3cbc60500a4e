// The three kinds of bat that the warping hatch lets out: one swoops (o_enemy47), one crosses the view on a
// wave (o_enemy47a), and one hovers and shoots (o_enemy47b).
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var angle{"angle"};  // where on its wave it starts
const Var atime{"atime"};  // steps until the next shot

constexpr int kBodyHeight = 8;

constexpr int kTurningMargin = 12;
constexpr int kDiveSpeed = 2;

constexpr double kCrossingSpeed = 1.6;
constexpr int kWaveHeight = 48;
constexpr double kStepsPerDegree = 0.3;
constexpr int kExitMargin = 16;

constexpr double kBraking = 0.25;
constexpr int kShots = 5;
constexpr int kShotSpeed = 2;
constexpr int kClimbSpeed = 4;

void add_flapping_states(Self self, std::initializer_list<State> states) {
    for (const State state : states)
        anim_add(self, state, {.event = kAirLogic, .image = {0, 1, 2}, .time = evenly(3, 4)});
}

void bat_death(Self self) { machine_death_above(self, kBodyHeight); }

// Whether its flight has brought it to the line that it was heading for.
bool at_turning_line(Self self) {
    return (self[xspd] > 0 && self[x] >= self[max_x]) || (self[xspd] < 0 && self[x] <= self[min_x]);
}

void dive(Self self) {
    self[y] += kDiveSpeed;
    if (self[y] < self[max_y]) return;
    self[y] = self[max_y];
    self[xspd] *= -1;
    anim_switch_keep(self, kMove);
}

void hover(Self self) {
    if (!every(self, atime, self[shot_tm])) return;
    self[count] += 1;
    if (self[count] > kShots) return anim_switch_keep(self, kGo);
    const Point from = offset(self, 0, -kBodyHeight);
    shoot(obj::o_blt_e_aimed, from, get_near_player_dir(from.x, from.y), kShotSpeed);
}

}  // namespace

// The swooper flies out to the view's side, dives, and comes back low.

SKL_EVENT(o_enemy47, Create_0) {
    event_inherited(self);
    self[depth] = 7;
    self[hp] = 20;
    wake(self);
    self[min_x] = cam_x() + kTurningMargin;
    self[max_x] = cam_x() + kViewWidth - kTurningMargin;
}

SKL_IMPLEMENT(o_enemy47, Create_0, init) {
    self[max_y] = args[0];
    self[xspd] = args[1];
}

SKL_STATES(o_enemy47) {
    add_flapping_states(self, {kCome, kDown, kMove});
    anim_switch(self, kCome);
}

SKL_AIR_LOGIC(o_enemy47) {
    if (in_state(self, kDown)) return dive(self);
    self[x] += self[xspd];
    if (in_state(self, kCome) && at_turning_line(self)) anim_switch_keep(self, kDown);
    if (in_state(self, kMove) && !in_view(self)) instance_destroy(self);
}

SKL_SHARED_DEATH(o_enemy47, bat_death);

// The one on a wave.

SKL_EVENT(o_enemy47a, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[depth] = 7;
    self[hp] = 30;
}

SKL_IMPLEMENT(o_enemy47a, Create_0, init) { self[angle] = args[0]; }

SKL_STATES(o_enemy47a) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    add_flapping_states(self, {kFly});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy47a) {
    if (in_state(self, kWait)) {
        self[xspd] = self[x] < cam_x() + kViewWidth / 2 ? kCrossingSpeed : -kCrossingSpeed;
        wake(self);
        self[swing_time] = 0;
        return anim_switch(self, kFly);
    }
    self[y] =
        swing(self, self[ystart] - kWaveHeight, self[ystart] + kWaveHeight, self[angle], kStepsPerDegree);
    self[swing_time] += 1;
    self[x] += self[xspd];
    const Num past_middle = sign(self[xspd]) * (self[x] - cam_x() - kViewWidth / 2);
    if (past_middle > kViewWidth / 2 + kExitMargin) instance_destroy(self);
}

SKL_SHARED_DEATH(o_enemy47a, bat_death);

// The gunner glides to a halt, fires, and leaves upwards.

SKL_EVENT(o_enemy47b, Create_0) {
    event_inherited(self);
    self[hp] = 50;
    wake(self);
    self[shot_tm] = 24;
    self[atime] = self[shot_tm];
    self[count] = 0;
}

SKL_IMPLEMENT(o_enemy47b, Create_0, init) { self[xspd] = args[0]; }

SKL_STATES(o_enemy47b) {
    add_flapping_states(self, {kCome, kIdle, kGo});
    anim_switch(self, kCome);
}

SKL_AIR_LOGIC(o_enemy47b) {
    if (in_state(self, kCome)) {
        self[x] += self[xspd];
        self[xspd] -= sign(self[xspd]) * kBraking;
        if (abs(self[xspd]) <= kBraking) anim_switch_keep(self, kIdle);
    } else if (in_state(self, kIdle)) {
        hover(self);
    } else {
        self[y] -= kClimbSpeed;
        if (self[bbox_bottom] < cam_y()) instance_destroy(self);
    }
}

SKL_SHARED_DEATH(o_enemy47b, bat_death);

}  // namespace game

#include "runtime/world/motion/motion_steps.h"

#include <cmath>

#include "runtime/world/collision/queries.h"

namespace skl {
namespace {

constexpr int kMostStalls = 100;
constexpr size_t kMostRoutePoints = 1 << 20;  // a goal at infinity is never reached

struct PotentialSettings {
    float max_rotation = 30;
    float rotation_step = 10;
    float look_ahead = 3;
    bool turn_on_spot = true;
};
PotentialSettings g_potential;

float distance(float x1, float y1, float x2, float y2) {
    return std::sqrt(Point_SquaredDistance({x1, y1}, {x2, y2}));
}
float distance_to(const CInstance& self, const MotionGoal& goal) {
    return distance(self.i_x, self.i_y, goal.x, goal.y);
}
bool stands_on(const CInstance& self, float x, float y) { return self.i_x == x && self.i_y == y; }

bool is_free(CInstance& self, float x, float y, const MotionGoal& goal) {
    if (goal.obstacles == kAll && !goal.check_all) return Command_PlaceFree(self, x, y);
    return Command_PlaceEmpty(self, x, y, goal.obstacles);
}

void move_if_free(CInstance& self, float x, float y, const MotionGoal& goal) {
    if (stands_on(self, x, y) || !is_free(self, x, y, goal)) return;
    self.SetDirection(Point_Direction({x - self.i_x, y - self.i_y}));
    self.SetPosition(x, y);
}

float turn_between(float a, float b) {
    const auto normalised = [](float degrees) { return degrees - 360 * std::floor(degrees / 360); };
    const float turn = std::fabs(normalised(a) - normalised(b));
    return turn > 180 ? 360 - turn : turn;
}

bool Motion_TryPotentialDirection(float direction, CInstance& self, const MotionGoal& goal) {
    if (!(turn_between(direction, self.i_direction) <= g_potential.max_rotation)) return false;
    const auto [dx, dy] = Rotation(direction).unit() * goal.step_size;
    const float ahead = g_potential.look_ahead;
    if (!is_free(self, self.i_x + dx * ahead, self.i_y + dy * ahead, goal) ||
        !is_free(self, self.i_x + dx, self.i_y + dy, goal))
        return false;
    self.SetDirection(direction);
    self.SetPosition(self.i_x + dx, self.i_y + dy);
    return true;
}

// Steps until the goal is within a step or `go_on(route)` says no, and then puts self back.
template <typename GoOn>
bool plan_route(CInstance& self, CPath& path, const MotionGoal& goal,
                bool (*step)(CInstance&, const MotionGoal&), GoOn go_on) {
    const float direction = self.i_direction;
    std::vector<PathPoint> route{{self.i_x, self.i_y}};
    bool arrived = step(self, goal);
    while (!arrived && go_on(route) && route.size() < kMostRoutePoints) arrived = step(self, goal);
    if (arrived) route.push_back({goal.x, goal.y});
    self.SetPosition(route.front().x, route.front().y);
    self.SetDirection(direction);
    path.SetRoute(std::move(route));
    return arrived;
}

}  // namespace

bool Motion_LinearStep(CInstance& self, const MotionGoal& goal) {
    const float left = distance_to(self, goal);
    if (stands_on(self, goal.x, goal.y) || left <= goal.step_size) {
        move_if_free(self, goal.x, goal.y, goal);
        return true;
    }
    move_if_free(self, self.i_x + goal.step_size * (goal.x - self.i_x) / left,
                 self.i_y + goal.step_size * (goal.y - self.i_y) / left, goal);
    return false;
}

bool Motion_PotentialStep(CInstance& self, const MotionGoal& goal) {
    if (stands_on(self, goal.x, goal.y) || distance_to(self, goal) <= goal.step_size)
        return Motion_LinearStep(self, goal);
    const float straight = Point_Direction({goal.x - self.i_x, goal.y - self.i_y});
    for (float detour = 0; detour < 180; detour += g_potential.rotation_step)
        if (Motion_TryPotentialDirection(straight - detour, self, goal) ||
            Motion_TryPotentialDirection(straight + detour, self, goal))
            return false;
    if (g_potential.turn_on_spot) self.SetDirection(self.i_direction + g_potential.max_rotation);
    return false;
}

bool Motion_LinearPath(CInstance& self, CPath& path, const MotionGoal& goal) {
    if (!(goal.step_size > 0)) return false;
    return plan_route(self, path, goal, Motion_LinearStep, [&](std::vector<PathPoint>& route) {
        if (stands_on(self, route.back().x, route.back().y) || !std::isfinite(self.i_x + self.i_y))
            return false;
        route.push_back({self.i_x, self.i_y});
        return true;
    });
}

bool Motion_PotentialPath(CInstance& self, CPath& path, const MotionGoal& goal, float factor) {
    if (!(factor >= 1 && goal.step_size > 0)) return false;
    const float limit = factor * distance_to(self, goal);
    float length = 0;
    int stalls = 0;
    return plan_route(self, path, goal, Motion_PotentialStep, [&](std::vector<PathPoint>& route) {
        const float before = length;
        length += distance(route.back().x, route.back().y, self.i_x, self.i_y);
        route.push_back({self.i_x, self.i_y});
        stalls = length == before ? stalls + 1 : 0;
        return length <= limit && stalls <= kMostStalls;
    });
}

void Motion_PotentialSettings(float max_rotation, float rotation_step, float look_ahead, bool turn_on_spot) {
    const auto at_least_one = [](float value) { return value > 1 ? value : 1; };
    g_potential = {at_least_one(max_rotation), at_least_one(rotation_step), at_least_one(look_ahead),
                   turn_on_spot};
}

void Motion_ResetSettings() { g_potential = {}; }

}  // namespace skl

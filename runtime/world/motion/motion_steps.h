// Motion planning without a grid: straight towards a goal, or feeling the way around what is in between.
#pragma once

#include "runtime/world/instances/targets.h"
#include "runtime/world/motion/path.h"

namespace skl {

struct MotionGoal {
    float x;
    float y;
    float step_size;
    // What is in the way: a resolved target, and for kAll either every instance or only the solid ones.
    int obstacles = kAll;
    bool check_all = true;
};

// These move self by one step, and tell whether the goal was within it, even if it is blocked.
bool Motion_LinearStep(CInstance& self, const MotionGoal& goal);
bool Motion_PotentialStep(CInstance& self, const MotionGoal& goal);

// These write the steps to the path, as far as they get, and leave self where it is. The potential route
// gives up at `factor` times the straight distance.
bool Motion_LinearPath(CInstance& self, CPath& path, const MotionGoal& goal);
bool Motion_PotentialPath(CInstance& self, CPath& path, const MotionGoal& goal, float factor);

// Degrees per step, degrees between the directions tried, and steps looked ahead; each at least 1.
void Motion_PotentialSettings(float max_rotation, float rotation_step, float look_ahead, bool turn_on_spot);
void Motion_ResetSettings();

}  // namespace skl

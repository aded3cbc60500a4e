// The three kinds of constraint. Each moves its own bones; Skeleton::update_world sees to their descendants.
#pragma once

#include "runtime/skeletons/rig/skeleton.h"

namespace skl::rig {

void Constraint_Apply(Skeleton& skeleton, const ConstraintData& constraint, const IkRule& rule,
                      const ConstraintValues& values);
void Constraint_Apply(Skeleton& skeleton, const ConstraintData& constraint, const TransformRule& rule,
                      const ConstraintValues& values);
void Constraint_Apply(Skeleton& skeleton, const ConstraintData& constraint, const PathRule& rule,
                      const ConstraintValues& values);

}  // namespace skl::rig

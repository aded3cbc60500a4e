// Bones that copy another's transform, in part or whole.
#include "runtime/skeletons/rig/constraints.h"

namespace skl::rig {
namespace {

Transform with_offset(Transform target, const Transform& offset) {
    for (const auto field : {&Transform::x, &Transform::y, &Transform::rotation, &Transform::scale_x,
                             &Transform::scale_y, &Transform::shear_y})
        target.*field += offset.*field;
    return target;
}

// The offset's position lies on the target, and its angles are mirrored with it.
Transform goal_in_rig(const Affine& target, Transform offset) {
    const Point step = target.map_step({offset.x, offset.y});
    offset.x = step.x;
    offset.y = step.y;
    if (target.determinant() < 0) {
        offset.rotation = -offset.rotation;
        offset.shear_y = -offset.shear_y;
    }
    return with_offset(Transform::of(target), offset);
}

Transform moved_towards(Transform bone, Transform goal, bool relative, const ConstraintValues& values) {
    if (relative) {
        const Point scale{bone.scale_x * goal.scale_x, bone.scale_y * goal.scale_y};
        goal = with_offset(bone, goal);
        goal.scale_x = scale.x;
        goal.scale_y = scale.y;
    }
    bone.x = mixed(bone.x, goal.x, values.mix_x);
    bone.y = mixed(bone.y, goal.y, values.mix_y);
    bone.rotation = mixed_angle(bone.rotation, goal.rotation, values.mix_rotate);
    bone.scale_x = mixed(bone.scale_x, goal.scale_x, values.mix_scale_x);
    bone.scale_y = mixed(bone.scale_y, goal.scale_y, values.mix_scale_y);
    bone.shear_y = mixed_angle(bone.shear_y, goal.shear_y, values.mix_shear_y);
    return bone;
}

}  // namespace

void Constraint_Apply(Skeleton& skeleton, const ConstraintData& constraint, const TransformRule& rule,
                      const ConstraintValues& values) {
    const Bone& target = skeleton.bones[constraint.target];
    const Transform goal =
        rule.local ? with_offset(target.applied, rule.offset) : goal_in_rig(target.in_rig, rule.offset);
    for (const int index : constraint.bones) {
        const Bone& bone = skeleton.bones[index];
        if (rule.local)
            skeleton.set_applied(index, moved_towards(bone.applied, goal, rule.relative, values));
        else
            skeleton.set_in_rig(
                index, moved_towards(Transform::of(bone.in_rig), goal, rule.relative, values).affine());
    }
}

}  // namespace skl::rig

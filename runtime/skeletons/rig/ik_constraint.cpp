// Inverse kinematics. The limb is first given the length that it needs, and then turned towards the target.
#include "runtime/skeletons/rig/constraints.h"

namespace skl::rig {
namespace {

Transform turned_to(Transform transform, float rotation) {
    transform.rotation = rotation;
    return transform;
}

void lengthen(Transform& bone, float factor, const IkRule& rule, const ConstraintValues& values) {
    const float applied = mixed(1.0f, factor, values.mix_rotate);
    bone.scale_x *= applied;
    if (rule.uniform) bone.scale_y *= applied;
}

// A limb that snaps straight looks wrong, so over the last `softness` of its reach it falls behind the
// target, and is straight only when that is as far beyond.
float softened(float distance, float reach, float softness) {
    const float into = distance - (reach - softness);
    if (softness <= 0 || into <= 0) return distance;
    const float left = 1 - std::min(into / (2 * softness), 1.0f);
    return reach - softness * left * left;
}

void aim(Skeleton& skeleton, int index, Point target, const IkRule& rule, const ConstraintValues& values) {
    Transform bone = skeleton.bones[index].applied;
    const Point heading = turned_to(bone, 0).affine().x_axis;
    const float reach = skeleton.data().bones[index].length * length_of(heading);
    const float distance = length_of(target);
    if (reach > 0 && (distance > reach ? values.stretch : values.compress) != 0)
        lengthen(bone, distance / reach, rule, values);
    bone.rotation = mixed_angle(bone.rotation, angle_of(target) - angle_of(heading), values.mix_rotate);
    skeleton.set_applied(index, bone);
}

// The bend is searched for, because under uneven scale or shear the tip runs on an ellipse.
void bend(Skeleton& skeleton, int upper_index, int lower_index, Point target, const IkRule& rule,
          const ConstraintValues& values) {
    Transform upper = skeleton.bones[upper_index].applied;
    Transform lower = skeleton.bones[lower_index].applied;
    const Affine upper_axes = turned_to(upper, 0).affine();
    const Point joint{lower.x, lower.y};
    const Point forearm = turned_to(lower, 0).affine().x_axis * skeleton.data().bones[lower_index].length;
    const float straight = angle_of(joint) - angle_of(forearm);
    const float side = values.bend_positive != 0 ? 1 : -1;
    const auto tip = [&](float bent) {
        return upper_axes.map_step(joint + Affine::turning(straight + side * bent).map_step(forearm));
    };

    const float reach = length_of(tip(0));
    const float distance = length_of(target);
    const float wanted = softened(distance, reach, values.softness * std::abs(upper.scale_x));
    const float bent =
        wanted >= reach ? 0 : bisect(0, 180, [&](float angle) { return length_of(tip(angle)) > wanted; });
    if (values.stretch != 0 && wanted > reach && reach > 0) lengthen(upper, wanted / reach, rule, values);

    upper.rotation = mixed_angle(upper.rotation, angle_of(target) - angle_of(tip(bent)), values.mix_rotate);
    lower.rotation = mixed_angle(lower.rotation, straight + side * bent, values.mix_rotate);
    skeleton.set_applied(upper_index, upper);
    skeleton.set_applied(lower_index, lower);
}

}  // namespace

void Constraint_Apply(Skeleton& skeleton, const ConstraintData& constraint, const IkRule& rule,
                      const ConstraintValues& values) {
    if (values.mix_rotate == 0) return;
    const int first = constraint.bones[0];
    const Point target = skeleton.step_for_rotation(
        first, skeleton.bones[constraint.target].in_rig.origin - skeleton.bones[first].in_rig.origin);
    if (constraint.bones.size() == 1)
        aim(skeleton, first, target, rule, values);
    else
        bend(skeleton, first, constraint.bones[1], target, rule, values);
}

}  // namespace skl::rig

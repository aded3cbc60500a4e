#include "runtime/skeletons/rig/skeleton.h"

#include <numeric>

#include "runtime/skeletons/rig/constraints.h"

namespace skl::rig {
namespace {

constexpr Affine kIdentity;

bool ignores_scale(TransformMode mode) {
    return mode == TransformMode::NoScale || mode == TransformMode::NoScaleOrReflection;
}

// Stretches as the parent does, along and across its x axis, but turns and reflects nothing.
Affine stretch_of(const Affine& parent) {
    const float along = length_of(parent.x_axis);
    const float across = along > 0 ? std::abs(parent.determinant()) / along : length_of(parent.y_axis);
    const float turn = along > 0 ? angle_of(parent.x_axis) : angle_of(parent.y_axis) - 90;
    return Affine::turning(turn) * Affine{{along, 0}, {0, across}} * Affine::turning(-turn);
}

// Points a bone where the parent would, at its own size.
Affine turn_of(const Affine& parent, float rotation, bool may_reflect) {
    Affine axes = Affine::turning(angle_of(parent.map_step(direction_at(rotation))));
    if (may_reflect && parent.determinant() < 0) axes.y_axis = axes.y_axis * -1;
    return axes * Affine::turning(-rotation);
}

}  // namespace

Skeleton::Skeleton(std::shared_ptr<RigData> data)
    : slots(data->slots.size()), data_(std::move(data)), known_revision_(data_->revision) {
    bones.reserve(data_->bones.size());
    for (const BoneData& bone : data_->bones) {
        bones.push_back({bone.setup});
        known_setup_.push_back(bone.setup);
    }
    for (const ConstraintData& constraint : data_->constraints) constraints.push_back(constraint.setup);
    reset_slots();
    reset_draw_order();
    update_world();
}

const Attachment* Skeleton::find_attachment(int slot, std::string_view name) const {
    if (name.empty()) return nullptr;
    const Attachment* found = skin ? skin->find(slot, name) : nullptr;
    return found || !data_->default_skin ? found : data_->default_skin->find(slot, name);
}

void Skeleton::reset_slots() {
    for (int slot = 0; slot < std::ssize(slots); ++slot)
        slots[slot] = {data_->slots[slot].setup, find_attachment(slot, data_->slots[slot].attachment)};
}

void Skeleton::reset_draw_order() {
    draw_order.resize(slots.size());
    std::iota(draw_order.begin(), draw_order.end(), 0);
}

void Skeleton::follow_setup() {
    if (known_revision_ == data_->revision) return;
    known_revision_ = data_->revision;
    for (size_t bone = 0; bone < bones.size(); ++bone) {
        const Transform& setup = data_->bones[bone].setup;
        for (const auto field : {&Transform::x, &Transform::y, &Transform::rotation, &Transform::scale_x,
                                 &Transform::scale_y, &Transform::shear_x, &Transform::shear_y}) {
            if (setup.*field != known_setup_[bone].*field) bones[bone].local.*field = setup.*field;
        }
        known_setup_[bone] = setup;
    }
}

const Affine& Skeleton::parent_in_rig(int bone) const {
    const int parent = data_->bones[bone].parent;
    return parent == kNone ? kIdentity : bones[parent].in_rig;
}

Affine Skeleton::inherited_axes(int bone, float rotation) const {
    const Affine& parent = parent_in_rig(bone);
    const TransformMode mode = data_->bones[bone].mode;
    if (mode == TransformMode::Normal) return parent;
    if (mode == TransformMode::OnlyTranslation) return kIdentity;
    return ignores_scale(mode) ? turn_of(parent, rotation, mode == TransformMode::NoScale)
                               : stretch_of(parent);
}

Point Skeleton::step_for_rotation(int bone, Point step) const {
    if (!ignores_scale(data_->bones[bone].mode)) return inherited_axes(bone, 0).unmap_step(step);
    return direction_at(angle_of(parent_in_rig(bone).unmap_step(step))) * length_of(step);
}

void Skeleton::place(int index) {
    Bone& bone = bones[index];
    const Affine own = bone.applied.affine();
    const Affine axes = inherited_axes(index, bone.applied.rotation);
    bone.in_rig = {axes.map_step(own.x_axis), axes.map_step(own.y_axis),
                   parent_in_rig(index).map(own.origin)};
}

void Skeleton::set_applied(int bone, const Transform& applied) {
    bones[bone].applied = applied;
    place(bone);
}

// The applied values are worked out too: a later constraint may move the parent.
void Skeleton::set_in_rig(int bone, const Affine& in_rig) {
    const Affine axes = inherited_axes(bone, angle_of(step_for_rotation(bone, in_rig.x_axis)));
    bones[bone].applied = Transform::of({axes.unmap_step(in_rig.x_axis), axes.unmap_step(in_rig.y_axis),
                                         parent_in_rig(bone).unmap(in_rig.origin)});
    bones[bone].in_rig = in_rig;
}

void Skeleton::settle(const std::vector<int>& moved) {
    stale_.assign(bones.size(), false);
    for (const int bone : moved) stale_[bone] = true;
    for (int bone = 0; bone < std::ssize(bones); ++bone) {
        const int parent = data_->bones[bone].parent;
        if (stale_[bone] || parent == kNone || !stale_[parent]) continue;
        stale_[bone] = true;
        place(bone);
    }
}

void Skeleton::update_world() {
    for (int bone = 0; bone < std::ssize(bones); ++bone) set_applied(bone, bones[bone].local);
    for (int index = 0; index < std::ssize(constraints); ++index) {
        const ConstraintData& constraint = data_->constraints[index];
        if (constraint.needs_skin && !(skin && skin->constraints.contains(index))) continue;
        std::visit([&](const auto& rule) { Constraint_Apply(*this, constraint, rule, constraints[index]); },
                   constraint.rule);
        settle(constraint.bones);
    }
    const Affine placement{{scale.x, 0}, {0, -scale.y}, position};
    for (Bone& bone : bones) bone.in_world = placement * bone.in_rig;
}

void Skeleton::compute_vertices(int index, std::vector<Point>& vertices, Affine Bone::*space) const {
    const Slot& slot = slots[index];
    const Attachment& attachment = *slot.attachment;
    const auto point = [&](size_t i) {
        return slot.deform.empty() ? attachment.points[i] : attachment.points[i] + slot.deform[i];
    };
    vertices.assign(attachment.vertex_count, {});
    if (attachment.influences.empty()) {
        const Affine& bone = bones[data_->slots[index].bone].*space;
        for (size_t i = 0; i < vertices.size(); ++i) vertices[i] = bone.map(point(i));
    }
    for (size_t i = 0; i < attachment.influences.size(); ++i) {
        const auto& [vertex, bone, weight] = attachment.influences[i];
        vertices[vertex] = vertices[vertex] + (bones[bone].*space).map(point(i)) * weight;
    }
}

}  // namespace skl::rig

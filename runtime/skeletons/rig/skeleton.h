// One skeleton of a rig in one pose.
//
// Bones are worked out in the rig's own space, where y is up, and constraints act there. Only then is the
// whole placed in the world, where y is down, so that a mirrored or stretched skeleton moves like any other.
#pragma once

#include "runtime/skeletons/rig/rig_data.h"

namespace skl::rig {

struct Bone {
    Transform local;      // what animations and scripts set
    Transform applied{};  // the same after the constraints
    Affine in_rig{};
    Affine in_world{};
};

struct Slot {
    void show(const Attachment* another) {
        if (another != attachment) deform.clear();
        attachment = another;
    }

    Tint tint{};
    const Attachment* attachment = nullptr;
    std::vector<Point> deform{};  // an offset for each of its points, or none
};

class Skeleton {
public:
    // In the setup pose, without a skin.
    explicit Skeleton(std::shared_ptr<RigData> data);

    RigData& data() const { return *data_; }
    const std::shared_ptr<RigData>& shared_data() const { return data_; }

    // In the skin, else in the default skin.
    const Attachment* find_attachment(int slot, std::string_view name) const;
    void reset_slots();
    void reset_draw_order();
    // Takes over what has changed in the setup of the bones.
    void follow_setup();

    // From the local values, through the constraints, into the world.
    void update_world();

    // Of the slot's attachment, which must be there.
    void compute_vertices(int slot, std::vector<Point>& vertices,
                          Affine Bone::*space = &Bone::in_world) const;

    // For constraints. These two move one bone; its descendants follow when the constraint is done.
    void set_applied(int bone, const Transform& applied);
    void set_in_rig(int bone, const Affine& in_rig);
    // What turns the bone's own axes into those in the rig.
    Affine inherited_axes(int bone, float rotation) const;
    // A step in the rig as the bone's rotation sees it.
    Point step_for_rotation(int bone, Point step) const;

    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::vector<ConstraintValues> constraints;
    std::vector<int> draw_order;
    const Skin* skin = nullptr;  // of this rig, or merged from those
    Point position;
    Point scale{1, 1};

private:
    const Affine& parent_in_rig(int bone) const;
    void place(int bone);
    void settle(const std::vector<int>& moved);

    std::shared_ptr<RigData> data_;
    std::vector<Transform> known_setup_;
    int known_revision_;
    std::vector<bool> stale_;
};

}  // namespace skl::rig

#include "runtime/skeletons/instance_rig.h"

#include "runtime/base/scope.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/skeletons/shape_tests.h"
#include "runtime/skeletons/skeleton_rig.h"
#include "runtime/skeletons/skeleton_sprite.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/instances/instance.h"

namespace skl {
namespace {

using SharedRig = std::shared_ptr<SkeletonRig>;

SpritePose pose_of(CInstance& instance) {
    return {instance.GetImageIndex(), instance.i_x,           instance.i_y,
            instance.i_imagescalex,   instance.i_imagescaley, instance.i_imageangle};
}

// Takes and gives the rig by value: the events on the way may destroy its holder.
SharedRig posed(SharedRig rig, CInstance& instance, const CSprite* sprite = nullptr) {
    const ScopedValue measured(g_DrawInstance, &instance);
    rig->Pose(pose_of(instance), nullptr, sprite);
    return rig;
}

class InstanceRig final : public SkeletonAnimation {
public:
    explicit InstanceRig(SharedRig rig) : rig_(std::move(rig)) {}

    const SharedRig& rig() const { return rig_; }

    std::unique_ptr<SkeletonAnimation> Clone() const override {
        return std::make_unique<InstanceRig>(std::make_shared<SkeletonRig>(*rig_));
    }

    bool IsOf(const CSprite& sprite) const override { return rig_->IsOf(sprite); }
    float GetFrameCount(const CSprite& sprite) const override { return rig_->GetTrackFrameCount(&sprite, 0); }
    void ScaleFrame(float factor) override { rig_->ScaleFrame(factor); }

    std::optional<BoundingBox> GetBoundingBox(CInstance& instance) override {
        if (rig_->bounds().polygons.empty()) return std::nullopt;
        const SharedRig rig = posed(rig_, instance, Sprite_Get(instance.i_spriteindex));
        // This very pose may have hidden the last polygon.
        return rig->bounds().polygons.empty() ? std::nullopt : std::optional(rig->bounds().extents());
    }

    bool CollidePoint(CInstance& instance, Point point) override {
        return posed(rig_, instance)->bounds().containing(point) != nullptr;
    }

    bool CollideLine(CInstance& instance, Point from, Point to) override {
        return posed(rig_, instance)->bounds().crossed_by(from, to) != nullptr;
    }

    bool CollideRectangle(CInstance& instance, const BoundingBox& rectangle) override {
        return Bounds_CollideRect(posed(rig_, instance)->bounds(), rectangle);
    }

    bool CollideEllipse(CInstance& instance, const BoundingBox& ellipse) override {
        const SharedRig rig = posed(rig_, instance);
        return Bounds_CollideEllipse(rig->bounds(), pose_of(instance), ellipse);
    }

    bool CollideInstance(CInstance& instance, CInstance& other) override {
        const SharedRig rig = posed(rig_, instance);
        if (const SharedRig others = SkeletonRig::Of(&other))
            return Bounds_CollideBounds(rig->bounds(), posed(others, other)->bounds());
        const CSprite* mask = other.MaskSprite();
        return mask && Bounds_CollideSpriteMask(rig->bounds(), *mask, other.i_bbox, pose_of(other));
    }

private:
    SharedRig rig_;
};

}  // namespace

SharedRig SkeletonRig::Of(CInstance* instance) {
    const SkeletonAnimation* animation = instance ? instance->GetSkeletonAnimation() : nullptr;
    return animation ? static_cast<const InstanceRig*>(animation)->rig() : nullptr;
}

std::unique_ptr<SkeletonAnimation> SkeletonAnimation_Create(const CSprite& sprite) {
    return std::make_unique<InstanceRig>(std::make_shared<SkeletonRig>(SkeletonSprite::DataOf(sprite)));
}

std::vector<std::string> SkeletonAnimation_FindSlotsAt(CInstance& instance, Point point) {
    const SharedRig rig = SkeletonRig::Of(&instance);
    if (!rig) return {};
    SpritePose pose = pose_of(instance);
    pose.image_index = Math_FModPositive(pose.image_index, instance.GetImageNumber());
    rig->Pose(pose, &instance);

    std::vector<std::string> names;
    for (const int slot : rig->skeleton().draw_order) {
        if (Slot_Covers(rig->skeleton(), slot, point))
            names.insert(names.begin(), rig->data().slots[slot].name);
    }
    return names;
}

}  // namespace skl

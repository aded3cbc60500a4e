// The events of a pose may delete or replace the sprite, so it is looked up again by its index afterwards.
#include "runtime/skeletons/drawing.h"

#include "runtime/graphics/draw_state.h"
#include "runtime/skeletons/renderer.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/instances/instance.h"

namespace skl {
namespace {

void draw_posed(int sprite_index, const SkeletonRig& rig, const SpritePose& pose) {
    const CSprite* sprite = Sprite_Get(sprite_index);
    const SkeletonSprite* skeletal = SkeletonSprite::Of(sprite);
    if (skeletal && rig.IsOf(*sprite)) SkeletonSprite_DrawSkeleton(*skeletal, rig.skeleton(), pose);
}

void pose_and_draw(int sprite_index, SkeletonRig& rig, const SpritePose& pose,
                   CInstance* instance = nullptr) {
    rig.Pose(pose, instance);
    draw_posed(sprite_index, rig, pose);
}

}  // namespace

void SkeletonSprite_DrawForInstance(const CSprite& sprite, SpritePose pose) {
    const std::shared_ptr<SkeletonRig> rig = SkeletonRig::Of(g_DrawInstance);
    if (rig && rig->IsOf(sprite)) {
        pose.image_index = Math_FModPositive(pose.image_index, rig->GetTrackFrameCount(&sprite, 0));
        pose_and_draw(sprite.table_index, *rig, pose, g_DrawInstance);
        if (rig->draw_collision) SkeletonSprite_DrawBounds(rig->bounds());
        return;
    }
    // A rig without an instance counts frames of the game, not of the sprite.
    if (const float rate = Skeleton_SpriteRate(&sprite); rate > 0)
        pose.image_index *= Skeleton_GameRate() / rate;
    SkeletonSprite_DrawAnimation(sprite, {}, pose, nullptr);
}

void SkeletonSprite_DrawAnimation(const CSprite& sprite, const SkeletonLook& look, const SpritePose& pose,
                                  CInstance* instance) {
    std::shared_ptr<SkeletonRig> rig = SkeletonRig::Of(instance);
    if (!rig) rig = std::make_shared<SkeletonRig>(SkeletonSprite::DataOf(sprite));
    const rig::Animation* before = rig->current_animation();
    if (look.animation != rig->GetTrackAnimationName(0)) rig->SetAnimation(look.animation);
    if (look.skin != rig->GetSkinName()) rig->SetSkin(look.skin);
    if (rig->current_animation() != before) rig->MarkDirty();
    pose_and_draw(sprite.table_index, *rig, pose);
}

void SkeletonSprite_DrawAtTime(const CSprite& sprite, const SkeletonLook& look, SpritePose pose) {
    SkeletonRig rig(SkeletonSprite::DataOf(sprite));
    rig.SetAnimation(look.animation);
    rig.SetSkin(look.skin);
    const float duration = rig.GetTrackDuration(0);
    const float frames = Skeleton_GameRate() * duration;
    pose.image_index = duration > 0 ? std::floor(pose.image_index / duration * frames + 0.5f) : 0;
    pose_and_draw(sprite.table_index, rig, pose);
}

void SkeletonSprite_DrawInstanceCopy(const CSprite& sprite, const SkeletonRig& source,
                                     const SkeletonLook& look, const SpritePose& pose) {
    const int sprite_index = sprite.table_index;
    SkeletonRig copy(source);
    copy.SetAnimation(look.animation);
    copy.SetSkin(look.skin);
    copy.Pose(pose);
    for (size_t slot = 0; slot < source.skeleton().slots.size(); ++slot) {
        const rig::Attachment* shown = source.skeleton().slots[slot].attachment;
        copy.SetAttachment(source.data().slots[slot].name,
                           shown ? SkeletonRig::Name(shown->name) : std::nullopt,
                           /*custom_only=*/true);
    }
    draw_posed(sprite_index, copy, pose);
}

void SkeletonSprite_DrawCollision(const CSprite& sprite, const SkeletonRig::Name& animation,
                                  const SpritePose& pose) {
    SkeletonRig rig(SkeletonSprite::DataOf(sprite));
    rig.SetAnimation(animation);
    rig.Pose(pose, nullptr, &sprite);
    SkeletonSprite_DrawBounds(rig.UpdateBounds());
}

}  // namespace skl

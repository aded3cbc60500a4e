// Making, copying and posing a rig.
#include "runtime/skeletons/skeleton_rig.h"

#include "runtime/base/scope.h"
#include "runtime/core/values/operators.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/skeletons/skeleton_sprite.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/ds/map.h"
#include "runtime/world/geometry.h"
#include "runtime/world/time/game_speed.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr float kRateWithoutRoom = 30;

// To the instance that is being drawn or measured; without one the event is lost.
void deliver_event(int track, const rig::Event& event) {
    if (!g_DrawInstance) return;
    const int map = DS_Map_CreateWithPairs({{"name", event.name},
                                            {"track", track},
                                            {"integer", event.integer},
                                            {"float", event.real},
                                            {"string", event.text}});
    const ScopeExit destroy([map] { DS_Table<CDS_Map>().Take(map); });
    const ScopedValue data(g_World.event_data, map);
    g_DrawInstance->Perform(kEventOther, kOtherAnimationEvent);
}

}  // namespace

float Skeleton_SpriteRate(const CSprite* sprite) {
    if (!Data_LayerMode() && !g_World.room) return kRateWithoutRoom;
    const bool has_own =
        Data_LayerMode() && sprite && sprite->playback_speed_type != PlaybackSpeedType::FramesPerGameFrame;
    return has_own ? sprite->playback_speed : static_cast<float>(Run_GetRoomSpeed());
}

Pivot::Pivot(Point centre, float degrees) : centre_(centre) {
    const double radians = -double{degrees} * Rotation::kPi / 180;
    cos_ = static_cast<float>(std::cos(radians));
    sin_ = static_cast<float>(std::sin(radians));
}

SkeletonRig::SkeletonRig(std::shared_ptr<rig::RigData> data) : skeleton_(std::move(data)) {
    SetAnimation(std::nullopt);
    SetSkin(std::nullopt);
}

SkeletonRig::SkeletonRig(const SkeletonRig& source) : SkeletonRig(source.skeleton_.shared_data()) {
    if (const rig::TrackEntry* entry = source.state_.current(0)) SetAnimation(entry->animation->name);
    if (source.custom_skin_)
        SetSkinObject(*(*source.custom_skin_)->as<CSkeletonSkin>());
    else
        SetSkin(source.skeleton_.skin ? Name(source.GetSkinName()) : std::nullopt);
    custom_attachments_ = source.custom_attachments_;
    for (size_t slot = 0; slot < skeleton_.slots.size(); ++slot) {
        if (const rig::Attachment* shown = source.skeleton_.slots[slot].attachment)
            skeleton_.slots[slot].show(shown);
    }
    state_.mixes = source.state_.mixes;
    draw_collision = source.draw_collision;
    if (skeleton_.bones.empty()) return;

    const auto [x, y] = source.skeleton_.position;
    const rig::Transform& root = source.skeleton_.bones[0].local;
    // It catches up from frame 0, past events that have had their turn.
    const ScopedValue silent(g_DrawInstance, nullptr);
    dirty_ = true;
    Pose({source.last_frame_, x, y, root.scale_x, root.scale_y, source.last_angle_});
    last_direction_ = 0;
}

bool SkeletonRig::IsOf(const CSprite& sprite) const {
    return skeleton_.shared_data() == SkeletonSprite::DataOf(sprite);
}

// A frame number that has wrapped is told from a jump back by the direction of the step before.
void SkeletonRig::AdvanceTo(float frame, bool moved, float frame_count) {
    if (!(frame_count > 0)) {
        if (dirty_) state_.update(1);
        return;
    }
    float to = Math_FModPositive(frame, frame_count);
    float from = Math_FModPositive(last_frame_, frame_count);
    if (!std::isfinite(to) || !(dirty_ || (moved && from != to))) return;

    const int direction = frame_count * 0.5f > std::abs(to - from) ? (to > from) - (to < from) : 0;
    if (last_direction_ > 0 && from > to) to += frame_count;
    if (last_direction_ < 0 && to > from) from += frame_count;
    if (from - to >= frame_count - 1) to += frame_count;
    last_frame_ = frame;
    last_direction_ = direction;
    state_.update((to - from) / frame_count * current_animation_->duration);
}

void SkeletonRig::Pose(const SpritePose& pose, CInstance* instance, const CSprite* sprite) {
    if (skeleton_.bones.empty()) return;
    const Point position{pose.x, pose.y}, scale{pose.xscale, pose.yscale};
    const float angle = (scale.x < 0) != (scale.y < 0) ? -pose.angle : pose.angle;
    const bool moved = std::abs(double{last_frame_} - pose.image_index) > g_MathEpsilon;
    if (dirty_ || moved || skeleton_.position != position || skeleton_.scale != scale ||
        last_angle_ != angle) {
        if (!sprite && instance) sprite = Sprite_Get(instance->i_spriteindex);
        AdvanceTo(pose.image_index, moved, GetTrackFrameCount(sprite, 0));
        // Before the events, whose code may pose the rig again or change its animation.
        skeleton_.position = position;
        skeleton_.scale = scale;
        last_angle_ = angle;
        dirty_ = false;
        state_.apply(skeleton_, deliver_event);
    } else if (!instance) {
        return;
    }
    if (instance && !in_update_event_) {
        const ScopedValue no_recursion(in_update_event_, true);
        instance->Perform(kEventOther, kOtherAnimationUpdate);
    }
    UpdateBounds();
}

const rig::Bounds& SkeletonRig::UpdateBounds() {
    skeleton_.update_world();
    bounds_.update(skeleton_);
    const Pivot turn(skeleton_.position, last_angle_);
    for (rig::Polygon& polygon : bounds_.polygons)
        std::ranges::transform(polygon.vertices, polygon.vertices.begin(), turn);
    return bounds_;
}

}  // namespace skl

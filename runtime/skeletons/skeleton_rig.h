// SkeletonRig: the skeleton of one instance or one draw, with its tracks, skin and attachments.
//
// It never advances by itself: posing it turns the change of the frame number into a step of time. Posing
// also performs events, whose code may take the rig from its instance, so hold a rig by a shared pointer.
#pragma once

#include "runtime/core/collector/gc.h"
#include "runtime/skeletons/rig/animation_state.h"
#include "runtime/skeletons/rig/bounds.h"
#include "runtime/sprites/sprite.h"

namespace skl {

class CInstance;
class IBuffer;

inline constexpr int kOtherAnimationUpdate = 58;
inline constexpr int kOtherAnimationEvent = 59;

// Frames a second: the sprite's own speed where it has one, else the game's.
float Skeleton_SpriteRate(const CSprite* sprite);
inline float Skeleton_GameRate() { return Skeleton_SpriteRate(nullptr); }

// Turns points about a centre, counter-clockwise on the screen.
class Pivot {
public:
    Pivot(Point centre, float degrees);
    Point operator()(Point point) const {
        const Point arm = point - centre_;
        return {arm.x * cos_ - arm.y * sin_ + centre_.x, arm.x * sin_ + arm.y * cos_ + centre_.y};
    }

private:
    Point centre_;
    float cos_, sin_;
};

// A skin that a script has merged from those of a rig.
class CSkeletonSkin final : public ZVObjectBase {
public:
    static constexpr ObjectKind kKind{23};

    CSkeletonSkin(std::shared_ptr<rig::RigData> of, rig::Skin merged)
        : ZVObjectBase(kKind), data(std::move(of)), skin(std::move(merged)) {}

    const std::shared_ptr<rig::RigData> data;
    const rig::Skin skin;
};

// A frame of a sprite as an attachment.
struct SpriteAttachment {
    int frame = 0;
    rig::Transform placement{};
    uint32_t colour = kColourWhite;
    float alpha = 1;
};

class SkeletonRig {
public:
    using Name = std::optional<std::string>;

    // With its first animation and its default skin.
    explicit SkeletonRig(std::shared_ptr<rig::RigData> data);
    // Takes over the animation of track 0, the skin, the attachments and the mixes.
    SkeletonRig(const SkeletonRig& source);
    SkeletonRig& operator=(const SkeletonRig&) = delete;

    // Null unless the instance shows a skeleton sprite.
    static std::shared_ptr<SkeletonRig> Of(CInstance* instance);

    const rig::Skeleton& skeleton() const { return skeleton_; }
    const rig::Bounds& bounds() const { return bounds_; }
    rig::RigData& data() const { return skeleton_.data(); }
    bool IsOf(const CSprite& sprite) const;

    // rig_tracks.cpp. No name stands for the first animation. True when the animation fades in.
    bool SetAnimation(const Name& name, bool loop = true, const CInstance* instance = nullptr) {
        return SetTrackAnimation(name, 0, loop, instance);
    }
    bool SetTrackAnimation(const Name& name, int track, bool loop, const CInstance* instance);
    void ClearTrack(int track) { state_.clear_track(track); }
    void SetMix(std::string_view from, std::string_view to, float seconds);
    std::string GetTrackAnimationName(int track) const;
    float GetTrackDuration(int track) const;
    float GetTrackFrameCount(const CSprite* sprite, int track) const;
    float GetTrackFrame(int track) const;
    void SetTrackFrame(int track, float frame);
    bool IsTrackFinished(int track) const;
    bool IsTrackLooping(int track) const;
    // These warn of a name that is not found.
    float GetAnimationDuration(const std::string& name) const;
    int GetAnimationFrames(const std::string& name) const;
    std::vector<float> GetEventFrames(const std::string& name, const std::string& event) const;

    // rig_attachments.cpp. No name stands for the default skin, and for no attachment.
    void SetSkin(const Name& name);
    void SetSkinObject(CSkeletonSkin& skin);
    CSkeletonSkin* CreateSkin(std::string name, std::span<const std::string> parts) const;
    std::string GetSkinName() const { return skeleton_.skin ? skeleton_.skin->name : ""; }
    void SetAttachment(const std::string& slot, const Name& name, bool custom_only = false);
    bool AttachmentExists(const Name& slot, const std::string& name, bool custom_only) const;
    void CreateSpriteAttachment(const std::string& name, const CSprite& sprite, const SpriteAttachment& look,
                                bool replace);
    bool DestroyAttachment(std::string_view name);
    // Null for a name that is not found.
    rig::Slot* FindSlot(std::string_view name);

    // rig_bones.cpp. False when there is no such bone or no such map.
    bool GetBoneData(const std::string& name, int map) const;
    bool SetBoneData(const std::string& name, int map);
    bool GetBoneState(const std::string& name, int map) const;
    bool SetBoneState(const std::string& name, int map);

    // skeleton_rig.cpp. The instance gets its Animation Update event. The sprite, or else the instance's,
    // says how many frames make a second.
    void Pose(const SpritePose& pose, CInstance* instance = nullptr, const CSprite* sprite = nullptr);
    const rig::Bounds& UpdateBounds();
    void ScaleFrame(float factor) { last_frame_ *= factor; }
    void MarkDirty() { dirty_ = true; }
    const rig::Animation* current_animation() const { return current_animation_; }

    // saved_rig.cpp
    void Save(IBuffer& out) const;
    void Load(IBuffer& in);

    bool draw_collision = false;

private:
    using CustomAttachments = std::vector<std::shared_ptr<const rig::Attachment>>;

    void AdvanceTo(float frame, bool moved, float frame_count);
    const rig::Animation* FindAnimationOrWarn(const std::string& name) const;
    CustomAttachments::const_iterator FindCustom(std::string_view name) const;
    const rig::Attachment* FindInSkins(int slot, std::string_view name) const;
    void ReplaceAttachmentInSlots(const rig::Attachment* old, const rig::Attachment* replacement);

    rig::Skeleton skeleton_;
    rig::AnimationState state_;
    rig::Bounds bounds_;
    const rig::Animation* current_animation_ = nullptr;  // the last one set on track 0
    CustomAttachments custom_attachments_;
    std::optional<Rooted> custom_skin_;

    float last_frame_ = 0;
    int last_direction_ = 0;  // 0 after a jump
    float last_angle_ = 0;    // of the bounding polygons
    bool dirty_ = false;      // the next pose applies the tracks, even if nothing has changed
    bool in_update_event_ = false;
};

}  // namespace skl

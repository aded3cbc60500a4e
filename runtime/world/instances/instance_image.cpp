// An instance's sprite, its transform and its animation.
#include "runtime/base/numeric.h"
#include "runtime/data/game_data.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/hooks.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/time/game_speed.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr float kImageTolerance = 0.00001f;

const FrameSequence* sequence_of(const CSprite* sprite) {
    const FrameSequence* sequence =
        sprite && sprite->sequence ? g_WorldHooks.sequences.of_sprite(sprite) : nullptr;
    return sequence && sequence->HasFramesTrack() ? sequence : nullptr;
}

float sequence_step(const CInstance& instance, const FrameSequence& sequence) {
    return instance.i_imagespeed * instance.i_sequenceDir * sequence.SpeedPerStep(GameSpeed_GetFPS());
}

// Where in the sequence an image index lies; `fraction` is that index over the number of images.
float sequence_position_at(const FrameSequence& sequence, float fraction) {
    const float keys = static_cast<float>(sequence.KeyCount()) * (fraction - std::floor(fraction));
    int index = to_int(keys);
    float within = keys - static_cast<float>(index);
    if (within + kImageTolerance >= 1) {
        ++index;
        within = 0;
    }
    const FrameSequence::Key key = sequence.KeyAt(std::clamp(index, 0, sequence.KeyCount() - 1));
    return key.start + within * key.length;
}

void advance_sequence(CInstance& instance, const FrameSequence& sequence) {
    const bool moved_by_script =
        std::abs(instance.i_imageindex - sequence.ImageAt(instance.i_sequencePos)) > kImageTolerance;
    if (moved_by_script && sequence.KeyCount() > 0) {
        const float fraction = instance.i_imageindex / instance.GetImageNumber();
        instance.SetSequencePosition(sequence_position_at(sequence, fraction), true);
    }
    instance.SetSequencePosition(instance.i_sequencePos + sequence_step(instance, sequence), false);
}

float frames_per_step(const CSprite* sprite) {
    if (!sprite || !Data_LayerMode()) return 1;
    if (sprite->playback_speed_type != PlaybackSpeedType::FramesPerSecond) return sprite->playback_speed;
    return sprite->playback_speed / static_cast<float>(GameSpeed_GetFPS());
}

float image_number(CInstance& instance, const CSprite* sprite) {
    if (!sprite) return 0;
    const SkeletonAnimation* skeleton =
        sprite->type == SpriteKind::Skeleton ? instance.GetSkeletonAnimation() : nullptr;
    return skeleton ? skeleton->GetFrameCount(*sprite) : static_cast<float>(sprite->num_subimages);
}

}  // namespace

const CSprite* CInstance::MaskSprite() const {
    return Sprite_Get(i_maskindex >= 0 ? i_maskindex : i_spriteindex);
}

bool CInstance::HasShape() const { return Sprite_Exists(i_spriteindex) || Sprite_Exists(i_maskindex); }

void CInstance::SetSpriteIndex(int index) {
    if (index == i_spriteindex) return;
    i_spriteindex = index;
    i_lastImageNumber = -1;
    m_pSkeletonAnim.reset();

    const CSprite* sprite = Sprite_Get(index);
    if (to_int(i_imageindex) >= to_int(image_number(*this, sprite))) {
        const FrameSequence* sequence = sequence_of(sprite);
        if (sequence && sequence->KeyCount() > 0) i_sequencePos = sequence->KeyAt(0).start;
        i_imageindex = 0;
    }
    InvalidateBox();
}

void CInstance::SetMaskIndex(int mask) {
    if (mask == i_maskindex) return;
    i_maskindex = mask;
    InvalidateBox();
}

void CInstance::SetTransform(float& field, float value) {
    if (value == field) return;
    field = value;
    UpdateIdentityDrawFlag();
    InvalidateBox();
}

void CInstance::SetImageAlpha(float alpha) {
    i_imagealpha = alpha;
    UpdateIdentityDrawFlag();
}

void CInstance::SetImageBlend(uint32_t colour) {
    i_imageblend = colour;
    UpdateIdentityDrawFlag();
}

void CInstance::UpdateIdentityDrawFlag() {
    SetFlag(InstanceFlag::kIdentityDraw, i_imagescalex == 1 && i_imagescaley == 1 && i_imageangle == 0 &&
                                             i_imageblend == kColourWhite && i_imagealpha == 1);
}

SkeletonAnimation* CInstance::GetSkeletonAnimation() {
    const CSprite* sprite = Sprite_Get(i_spriteindex);
    if (!sprite || sprite->type != SpriteKind::Skeleton)
        m_pSkeletonAnim.reset();
    else if (!m_pSkeletonAnim || !m_pSkeletonAnim->IsOf(*sprite))
        m_pSkeletonAnim = g_WorldHooks.skeletons.create(*sprite);
    return m_pSkeletonAnim.get();
}

// Keeps the same point of the animation when a skeleton has switched to one of another length.
float CInstance::RescaledImageIndex() {
    SkeletonAnimation* skeleton = GetSkeletonAnimation();
    const float frames = skeleton ? skeleton->GetFrameCount(*Sprite_Get(i_spriteindex)) : 0;
    if (frames <= 0) return i_imageindex;
    if (i_lastImageNumber > 0 && i_lastImageNumber != frames) {
        i_imageindex *= frames / i_lastImageNumber;
        skeleton->ScaleFrame(frames / i_lastImageNumber);
    }
    i_lastImageNumber = frames;
    return i_imageindex;
}

float CInstance::GetImageNumber() { return image_number(*this, Sprite_Get(i_spriteindex)); }

void CInstance::AdvanceImage() {
    const CSprite* sprite = Sprite_Get(i_spriteindex);
    if (const FrameSequence* sequence = Data_LayerMode() ? sequence_of(sprite) : nullptr)
        return advance_sequence(*this, *sequence);

    i_imageindex += frames_per_step(sprite) * i_imagespeed;
    const float frames = image_number(*this, sprite);
    if (i_imageindex >= frames)
        i_imageindex -= frames;
    else if (i_imageindex < 0)
        i_imageindex += frames;
    else
        return;
    // Without a sprite this is reached in every step, so spare most objects the dispatch.
    if (m_pObject && m_pObject->has_animation_end) Perform(kEventOther, kOtherAnimationEnd);
}

void CInstance::SetSequencePosition(float position, bool no_events) {
    i_lastSequencePos = std::exchange(i_sequencePos, position);
    const FrameSequence* sequence = sequence_of(Sprite_Get(i_spriteindex));
    if (!sequence) return;

    const float heading = i_imagespeed * i_sequenceDir;
    float new_heading = heading;
    const bool wrapped = sequence->ApplyLoopMode(i_sequencePos, new_heading);
    if (heading * new_heading < 0) i_sequenceDir = -i_sequenceDir;
    i_imageindex = sequence->ImageAt(i_sequencePos);
    const LayerElement* element = g_World.room ? Layer_FindInstanceElement(*g_World.room, i_id) : nullptr;
    if (element && !no_events)
        sequence->QueueMessageEvents(element->id, i_lastSequencePos, i_sequencePos,
                                     sequence_step(*this, *sequence));
    if (wrapped) Perform(kEventOther, kOtherAnimationEnd);
}

void Instance_InvalidateBoxesOfSprite(int sprite) {
    for (const InstanceList* list : {&World_ActiveInstances(), &World_InactiveInstances()}) {
        for (CInstance* instance : *list) {
            if (instance->i_spriteindex == sprite || instance->i_maskindex == sprite)
                instance->InvalidateBox();
        }
    }
}

}  // namespace skl

// The sequence that times the frames of a sprite. Its first track says which image shows when.
#pragma once

#include "runtime/data/reader.h"
#include "runtime/sequences/model/sequence.h"
#include "runtime/world/hooks.h"

namespace skl {

class SpriteSequence final : public CSequence, public FrameSequence {
public:
    // Of keys of the class CSpriteFramesTrackKey. Null when the first track is of another type.
    const CKeyFrameStore* GetFrameKeyframes() const;

    // Shown by a track of another sequence: its image after so many frames of that one.
    float FrameWithin(const CSequence& outer, float outer_frames) const;

    bool HasFramesTrack() const override { return GetFrameKeyframes() != nullptr; }
    int KeyCount() const override;
    Key KeyAt(int key_index) const override;
    float ImageAt(float position) const override;
    float FrameAt(float position) const override;
    float SpeedPerStep(double fps) const override { return GetStep(fps); }
    bool ApplyLoopMode(float& position, float& direction) const override;
    void QueueMessageEvents(int element_id, float from, float to, float step) const override;
};

// Null for no sprite, and for one without a sequence.
inline const SpriteSequence* Sequence_OfSprite(const CSprite* sprite) {
    return sprite ? dynamic_cast<const SpriteSequence*>(sprite->sequence) : nullptr;
}

// The sprite takes its origin from the sequence.
void Sequence_ReadForSprite(CSprite& sprite, DataReader record);

}  // namespace skl

// Sequences: time lines of tracks, with messages to broadcast and functions to call on the way.
#pragma once

#include "runtime/sequences/model/track.h"
#include "runtime/sprites/sprite.h"

namespace skl {

// The data file may hold any other number, which lets the head run on.
enum class LoopMode : int { Once, Loop, PingPong };

// The data file names those before BroadcastMessage by these numbers.
enum class SequenceEvent : int {
    Create,
    Destroy,
    CleanUp,
    Step,
    StepBegin,
    StepEnd,
    AsyncSystem,
    BroadcastMessage
};

// The members of a sequence that hold their functions.
inline constexpr const char* kSequenceEventMembers[] = {
    "event_create",     "event_destroy",  "event_clean_up",     "event_step",
    "event_step_begin", "event_step_end", "event_async_system", "event_broadcast_message"};

class CSequence : public CTrackHolder {
public:
    CSequence();

    // How far the head moves in a step of the game.
    float GetStep(double fps) const {
        const bool per_second = playbackSpeedType == PlaybackSpeedType::FramesPerSecond;
        return per_second ? static_cast<float>(playbackSpeed / fps) : playbackSpeed;
    }
    float GetFramesPerSecond() const;
    // How many frames of what it shows, which has a speed of its own, pass during one of the sequence.
    float GetRateOf(float speed, PlaybackSpeedType type) const;

    void Trace(Tracer& tracer) const override;
    void PreRelease() override;

    int index = -1;  // -1 for that of a sprite, and for one that is destroyed
    std::string name;
    LoopMode loopmode = LoopMode::Once;
    float playbackSpeed = 30;
    PlaybackSpeedType playbackSpeedType = PlaybackSpeedType::FramesPerSecond;
    float length = 0;
    float xorigin = 0, yorigin = 0;
    float volume = 1;
    bool fromDataFile = false;
    CKeyFrameStore* const messageEventKeyframes = GC_New<CKeyFrameStore>();
    CKeyFrameStore* const momentKeyframes = GC_New<CKeyFrameStore>();
    std::map<SequenceEvent, int> eventFunctions;  // function ids from the data file
};

struct LoopResult {
    bool finished = false;
    bool wrapped = false;  // the head has met an end
};

// Brings a head that has moved back into the sequence. A bounce makes the direction exactly 1 or -1.
LoopResult Sequence_ApplyLoopMode(const CSequence& sequence, float& head, float& direction);

// Limited to 0 and, when there is a sequence, to its length.
float Sequence_ClampHead(const CSequence* sequence, float head);

// The table. A destroyed sequence no longer plays.
CSequence* Sequence_Create();
void Sequence_Destroy(CSequence& sequence);
void Sequence_DestroyAll();
CSequence* Sequence_Get(int index);
inline bool Sequence_Exists(int index) { return Sequence_Get(index) != nullptr; }
const char* Sequence_GetName(int index);              // null for none
int Sequence_FindIndexByName(std::string_view name);  // -1 for none

}  // namespace skl

#include "runtime/sequences/model/sequence.h"

#include <cmath>

#include "runtime/base/numeric.h"
#include "runtime/sequences/properties/classes.h"
#include "runtime/sequences/rooted_table.h"
#include "runtime/world/time/game_speed.h"

namespace skl {
namespace {

RootedTable<CSequence> g_sequences;

void bounce(float length, float& head, float& direction) {
    if (length <= 0) {
        head = 0;
        return;
    }
    const float distance = std::abs(head);
    const float rest = Math_FModPositive(distance, length);
    const bool returning = to_int(distance / length) % 2 != 0;
    head = returning ? length - rest : rest;
    direction = returning ? -1 : 1;
}

float frames_per_second(float speed, PlaybackSpeedType type) {
    const bool per_second = type == PlaybackSpeedType::FramesPerSecond;
    return per_second ? speed : static_cast<float>(speed * GameSpeed_GetFPS());
}

}  // namespace

CSequence::CSequence() : CTrackHolder(SequenceObjectKind::kSequence, kSequenceClass) {
    for (const char* member : kSequenceEventMembers) SetMember(member, -1);
}

float CSequence::GetFramesPerSecond() const { return frames_per_second(playbackSpeed, playbackSpeedType); }

float CSequence::GetRateOf(float speed, PlaybackSpeedType type) const {
    return playbackSpeed == 0 ? 1 : frames_per_second(speed, type) / GetFramesPerSecond();
}

void CSequence::Trace(Tracer& tracer) const {
    CTrackHolder::Trace(tracer);
    tracer.mark(messageEventKeyframes);
    tracer.mark(momentKeyframes);
}

void CSequence::PreRelease() { Sequence_Destroy(*this); }

LoopResult Sequence_ApplyLoopMode(const CSequence& sequence, float& head, float& direction) {
    const float length = sequence.length;
    const bool outside = head < 0 || head >= length;
    switch (sequence.loopmode) {
        case LoopMode::Once: {
            const bool finished = head <= 0 ? direction < 0 : head >= length && direction > 0;
            head = head <= 0 ? 0 : std::min(head, length);
            return {finished, finished};
        }
        case LoopMode::Loop:
            if (outside) head = Math_FModPositive(head, length);
            return {.wrapped = outside};
        case LoopMode::PingPong:
            if (outside) bounce(length, head, direction);
            return {.wrapped = outside};
    }
    return {};
}

float Sequence_ClampHead(const CSequence* sequence, float head) {
    head = std::max(0.0f, head);
    return sequence ? std::min(head, sequence->length) : head;
}

CSequence* Sequence_Create() { return g_sequences.create(); }
void Sequence_Destroy(CSequence& sequence) { g_sequences.remove(sequence); }
void Sequence_DestroyAll() { g_sequences.clear(); }
CSequence* Sequence_Get(int index) { return g_sequences.get(index); }
const char* Sequence_GetName(int index) { return g_sequences.name_of(index); }
int Sequence_FindIndexByName(std::string_view name) { return g_sequences.find(name); }

}  // namespace skl

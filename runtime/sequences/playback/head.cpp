#include "runtime/sequences/playback/head.h"

#include <cmath>

#include "runtime/sequences/search.h"

namespace skl {
namespace {

// A head that has come less far than this part of its step has bounced on the way.
constexpr float kFullStep = 0.99f;

class Crossing {
public:
    Crossing(const CKeyFrameStore& store, float length) : keyframes_(store.keyframes), length_(length) {}

    // With `from` and without `to`, unless that is the end of the sequence and `takes_end` is set.
    void add_span(float from, float to, bool forwards, bool takes_end) {
        const float low = std::min(from, to), high = std::max(from, to);
        const bool with_low = forwards || (takes_end && low == 0);
        const bool with_high = !forwards || (takes_end && high == length_);
        const auto starts_in_time = [&](int i) {
            return with_high ? keyframes_[i]->frame <= high : keyframes_[i]->frame < high;
        };
        const auto ends_too_soon = [&](int i) {
            const float end = keyframes_[i]->frame + keyframes_[i]->length;
            return with_low ? end < low : end <= low;
        };
        if (!starts_in_time(0)) return;
        int first = last_index_where(keyframes_.size(), [&](int i) { return keyframes_[i]->frame <= low; });
        if (ends_too_soon(first)) ++first;
        const int last = last_index_where(keyframes_.size(), starts_in_time);
        for (int i = 0; i <= last - first; ++i)
            found.push_back(keyframes_[from <= to ? first + i : last - i]);
    }

    std::vector<Keyframe*> found;

private:
    const std::vector<Keyframe*>& keyframes_;
    const float length_;
};

}  // namespace

std::vector<Keyframe*> KeyframeStore_FindCrossed(const CKeyFrameStore& store, const CSequence& sequence,
                                                 const HeadMove& head, float step, bool wrapped) {
    const float from = head.previous, to = head.position;
    // A head that has bounced may be back where it was.
    const bool moved = from != to || wrapped || (sequence.loopmode == LoopMode::PingPong && step != 0);
    if (store.keyframes.empty() || !moved) return {};
    const bool forwards = head.direction > 0;
    const float advance = forwards ? to - from : from - to;
    const float start = forwards ? 0 : sequence.length, end = forwards ? sequence.length : 0;

    Crossing crossing(store, sequence.length);
    switch (sequence.loopmode) {
        case LoopMode::Once: crossing.add_span(from, to, forwards, true); break;
        case LoopMode::Loop:
            wrapped |= advance < 0;
            if (wrapped && from != end) crossing.add_span(from, end, forwards, true);
            crossing.add_span(wrapped ? start : from, to, forwards, true);
            break;
        case LoopMode::PingPong:
            wrapped |= advance < kFullStep * std::abs(step);
            if (wrapped && (forwards ? from > start : from < start))
                crossing.add_span(from, start, !forwards, false);
            crossing.add_span(wrapped ? start : from, to, forwards, wrapped);
            break;
    }
    return std::move(crossing.found);
}

HeadMove Sequence_WrapMove(const CSequence& sequence, HeadMove head) {
    float lap_direction = 1, unused = 1;
    Sequence_ApplyLoopMode(sequence, head.position, lap_direction);
    Sequence_ApplyLoopMode(sequence, head.previous, unused);
    head.direction *= lap_direction;
    return head;
}

NestedSequence SequenceTrack_FindNested(CSequenceBaseTrack& track, const CSequence& outer, float head) {
    const float frame = std::trunc(head);
    const auto key =
        KeyframeStore_FindKey<CSequenceTrackKey>(track.GetLinkedKeyframeStore(), frame, outer.length);
    CSequence* inner = key && frame < key.end ? Sequence_Get(key->sequence) : nullptr;
    if (!inner) return {key};
    return {key, inner, outer.GetRateOf(inner->playbackSpeed, inner->playbackSpeedType)};
}

}  // namespace skl

#include "runtime/skeletons/rig/animation_state.h"

#include <algorithm>
#include <utility>

#include "runtime/skeletons/rig/blending.h"

namespace skl::rig {
namespace {

// Beyond this the oldest of a track, which counts least, is dropped.
constexpr size_t kMostFading = 8;

using PassedEvents = std::vector<std::pair<int, const Event*>>;

// In the order in which they are passed, and each at most once, however many laps that took.
void collect_events(TrackEntry& entry, int track, PassedEvents& passed) {
    const double from = std::exchange(entry.reported_time, entry.time);
    const bool from_counts = std::exchange(entry.just_placed, false);
    const double lap = entry.loop ? entry.animation->duration : 0;
    const double direction = entry.time < from ? -1 : 1;

    std::vector<std::pair<double, const Event*>> reached;
    for (const Event& event : entry.animation->events) {
        double ahead = (event.time - from) * direction;
        // A key at the end of a loop is passed as the lap ends, not as the first one begins.
        if (lap > 0 && !(from_counts && ahead == lap)) ahead -= std::floor(ahead / lap) * lap;
        if (ahead == 0 && !from_counts) ahead = lap > 0 ? lap : -1;
        if (ahead >= 0 && ahead <= std::abs(entry.time - from)) reached.emplace_back(ahead, &event);
    }
    // Where two laps meet, the end of the old one comes first.
    std::ranges::stable_sort(
        reached, {}, [&](const auto& key) { return std::pair(key.first, -direction * key.second->time); });
    for (const auto& [ahead, event] : reached) passed.emplace_back(track, event);
}

}  // namespace

void TrackEntry::set_time(double seconds) {
    if (!std::isfinite(seconds) || seconds == time) return;
    time = reported_time = seconds;
    just_placed = true;
}

float TrackEntry::animation_time() const {
    const double duration = animation->duration;
    const double wrapped = loop && duration > 0 ? time - std::floor(time / duration) * duration : time;
    return static_cast<float>(std::clamp(wrapped, 0.0, duration));
}

const Animation& AnimationState::empty_animation() {
    static const Animation empty{"<empty>"};
    return empty;
}

float AnimationState::mix_between(const Animation& from, const Animation& to) const {
    const auto found = mixes.find({&from, &to});
    return found != mixes.end() && found->second > 0 ? found->second : 0;
}

void AnimationState::set_animation(int track, const Animation& animation, bool loop) {
    const TrackEntry* playing = current(track);
    start(track, {&animation, loop, playing ? mix_between(*playing->animation, animation) : 0});
}

void AnimationState::set_empty_animation(int track, float mix_duration) {
    start(track, {&empty_animation(), false, mix_duration});
}

void AnimationState::start(int index, const TrackEntry& entry) {
    Track& track = tracks_[index];
    if (entry.faded_in() == 1)
        retire(track, track.size());
    else if (track.size() > kMostFading)
        retire(track, 1);
    track.push_back(entry);
}

void AnimationState::retire(Track& track, size_t count) {
    for (size_t i = 0; i < count; ++i) retired_.insert(track[i].animation);
    track.erase(track.begin(), track.begin() + static_cast<ptrdiff_t>(count));
}

std::vector<int> AnimationState::tracks() const {
    std::vector<int> numbers;
    for (const auto& [index, track] : tracks_) numbers.push_back(index);
    return numbers;
}

const TrackEntry* AnimationState::current(int track) const {
    const auto found = tracks_.find(track);
    return found == tracks_.end() ? nullptr : &found->second.back();
}

TrackEntry* AnimationState::current(int track) {
    return const_cast<TrackEntry*>(std::as_const(*this).current(track));
}

void AnimationState::update(float seconds) {
    if (!std::isfinite(seconds)) return;
    for (auto& [index, track] : tracks_) {
        size_t hidden = 0;
        for (size_t i = 0; i < track.size(); ++i) {
            track[i].time += seconds;
            track[i].mix_time += std::abs(seconds);
            if (track[i].faded_in() == 1) hidden = i;
        }
        retire(track, hidden);
    }
}

void AnimationState::apply(Skeleton& skeleton, const Listener& listener) {
    skeleton.follow_setup();
    for (const Animation* animation : retired_) Blend_Reset(skeleton, *animation);
    retired_.clear();
    for (const auto& [index, track] : tracks_) {
        for (const TrackEntry& entry : track) Blend_Reset(skeleton, *entry.animation);
    }
    // Attachments come first, because a deform applies to the one that is shown.
    for (const auto& [index, track] : tracks_) Blend_ApplySwitches(skeleton, track.back());
    PassedEvents passed;
    for (auto& [index, track] : tracks_) {
        Blend_ApplyNumbers(skeleton, track);
        if (!track.back().animation->events.empty()) collect_events(track.back(), index, passed);
    }
    for (const auto& [track, event] : passed) listener(track, *event);
}

}  // namespace skl::rig

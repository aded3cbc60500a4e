// Plays animations on numbered tracks. A higher track overrides what it keys, and within a track a new
// animation may fade in over the old. What no animation keys is left as it is, so scripts can set it.
#pragma once

#include <functional>

#include "runtime/skeletons/rig/skeleton.h"

namespace skl::rig {

struct TrackEntry {
    // Jumps, without the events on the way.
    void set_time(double seconds);
    // Within the animation.
    float animation_time() const;
    float faded_in() const { return mix_time >= mix_duration ? 1 : mix_time / mix_duration; }

    const Animation* animation;
    bool loop;
    float mix_duration;
    float mix_time = 0;
    double time = 0;  // runs on past the end, and below 0

    double reported_time = 0;  // the events up to here have been delivered,
    bool just_placed = true;   // except for those at that very time
};

class AnimationState {
public:
    using Listener = std::function<void(int track, const Event& event)>;
    using MixTable = std::map<std::pair<const Animation*, const Animation*>, float>;

    // Keys nothing, so that what was playing returns to the setup pose.
    static const Animation& empty_animation();

    // Seconds from one animation to another; 0 unless the table has the pair.
    float mix_between(const Animation& from, const Animation& to) const;

    void set_animation(int track, const Animation& animation, bool loop);
    void set_empty_animation(int track, float mix_duration);
    // Leaves the skeleton as it was posed.
    void clear_track(int track) { tracks_.erase(track); }

    std::vector<int> tracks() const;
    // Null for an empty track.
    const TrackEntry* current(int track) const;
    TrackEntry* current(int track);

    // Fades go on whichever way time runs.
    void update(float seconds);

    // Sets the skeleton's local values, and then tells of the events passed since the last time. The listener
    // may change the tracks.
    void apply(Skeleton& skeleton, const Listener& listener);

    MixTable mixes;

private:
    using Track = std::vector<TrackEntry>;  // the last is current, and the others are fading out

    void start(int track, const TrackEntry& entry);
    void retire(Track& track, size_t count);

    std::map<int, Track> tracks_;
    std::set<const Animation*> retired_;  // what they keyed is still to be put back
};

}  // namespace skl::rig

// A rig's tracks and animations, counted in frames.
#include "runtime/core/reports/console.h"
#include "runtime/skeletons/skeleton_rig.h"
#include "runtime/world/instances/instance.h"

namespace skl {
namespace {

// How far a restart moves the tracks of an instance whose image index stands still.
constexpr float kNudgeSeconds = 0.001f;

float whole_game_rate() { return std::trunc(Skeleton_GameRate()); }

}  // namespace

bool SkeletonRig::SetTrackAnimation(const Name& name, int track, bool loop, const CInstance* instance) {
    if (data().animations.empty() || track < 0) return false;
    const rig::Animation* animation =
        name ? rig::find_named(data().animations, *name) : &data().animations[0];
    if (!animation) return false;

    const rig::TrackEntry* playing = state_.current(track);
    const bool fades = playing && state_.mix_between(*playing->animation, *animation) > 0;
    if (track == 0) current_animation_ = animation;
    if (track == 0 && !fades) {
        state_.set_empty_animation(track, 0);
        if (instance && instance->i_imagespeed == 0) state_.update(kNudgeSeconds);
        last_frame_ = 0;
        dirty_ = true;
    }
    state_.set_animation(track, *animation, loop);
    return fades;
}

void SkeletonRig::SetMix(std::string_view from, std::string_view to, float seconds) {
    const rig::Animation* first = rig::find_named(data().animations, from);
    const rig::Animation* second = rig::find_named(data().animations, to);
    if (first && second) state_.mixes[{first, second}] = seconds;
}

std::string SkeletonRig::GetTrackAnimationName(int track) const {
    const rig::TrackEntry* entry = state_.current(track);
    return entry ? entry->animation->name : "";
}

float SkeletonRig::GetTrackDuration(int track) const {
    const rig::TrackEntry* entry = state_.current(track);
    return entry ? entry->animation->duration : 0;
}

float SkeletonRig::GetTrackFrameCount(const CSprite* sprite, int track) const {
    return Skeleton_SpriteRate(sprite) * GetTrackDuration(track);
}

float SkeletonRig::GetTrackFrame(int track) const {
    const rig::TrackEntry* entry = state_.current(track);
    const float rate = whole_game_rate();
    if (!entry || rate <= 0) return 0;
    return Math_FModPositive(rate * static_cast<float>(entry->time), rate * entry->animation->duration);
}

void SkeletonRig::SetTrackFrame(int track, float frame) {
    rig::TrackEntry* entry = state_.current(track);
    const float rate = whole_game_rate();
    if (!entry || rate <= 0) return;
    entry->set_time(Math_FModPositive(frame, rate * entry->animation->duration) / rate);
    dirty_ = true;
}

bool SkeletonRig::IsTrackFinished(int track) const {
    const rig::TrackEntry* entry = state_.current(track);
    return entry && !entry->loop && static_cast<float>(entry->time) >= entry->animation->duration;
}

bool SkeletonRig::IsTrackLooping(int track) const {
    const rig::TrackEntry* entry = state_.current(track);
    return entry && entry->loop;
}

const rig::Animation* SkeletonRig::FindAnimationOrWarn(const std::string& name) const {
    const rig::Animation* animation = rig::find_named(data().animations, name);
    if (!animation) g_DebugConsole.Output("WARNING: Could not find animation \"%s\"\n", name.c_str());
    return animation;
}

float SkeletonRig::GetAnimationDuration(const std::string& name) const {
    const rig::Animation* animation = FindAnimationOrWarn(name);
    return animation ? animation->duration : 0;
}

int SkeletonRig::GetAnimationFrames(const std::string& name) const {
    return to_int(whole_game_rate() * GetAnimationDuration(name) + 0.5);
}

std::vector<float> SkeletonRig::GetEventFrames(const std::string& name, const std::string& event) const {
    std::vector<float> frames;
    const rig::Animation* animation = FindAnimationOrWarn(name);
    if (!animation) return frames;
    for (const rig::Event& key : animation->events) {
        if (key.name == event) frames.push_back(Skeleton_GameRate() * key.time);
    }
    if (!animation->has_timelines()) {
        g_DebugConsole.Output("WARNING: Animation \"%s\" has no timelines\n", name.c_str());
    } else if (animation->events.empty()) {
        g_DebugConsole.Output("WARNING: Could not find any events in animation \"%s\"\n", name.c_str());
    } else if (frames.empty()) {
        g_DebugConsole.Output("WARNING: Could not find event with name \"%s\" in animation \"%s\"\n",
                              event.c_str(), name.c_str());
    }
    return frames;
}

}  // namespace skl

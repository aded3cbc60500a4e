// The built-ins for the animations and tracks of an instance's rig.
#include "runtime/builtins/skeletons/rig_builtin.h"

namespace skl {
namespace {

void play(SkeletonRig& own, ZVObjectBase* self, const std::string& name, int track, bool loop) {
    CInstance* instance = CInstance::From(self);
    if (own.SetTrackAnimation(name, track, loop, instance) || track != 0) return;
    instance->i_imageindex = 0;
    own.SetTrackFrame(0, 0);
}

int whole_frames(const SkeletonRig& own, int track) { return to_int(own.GetTrackFrameCount(nullptr, track)); }

}  // namespace

SKL_RIG_BUILTIN(skeleton_animation_set, 1, 0) {
    const std::string name = args.string(0);
    play(own, self, name, 0, args.boolean_or(1, true));
    result = 1;
}

SKL_RIG_BUILTIN(skeleton_animation_set_ext, 2, -1) {
    const std::string name = args.string(0);
    const int track = args.int32(1);
    play(own, self, name, track, args.boolean_or(2, true));
    result = 1;
}

SKL_RIG_BUILTIN(skeleton_animation_get, 0, "") { result = own.GetTrackAnimationName(0); }

SKL_RIG_BUILTIN(skeleton_animation_get_ext, 1, "") {
    result = own.GetTrackAnimationName(args.count() == 1 ? args.int32(0) : 0);
}

SKL_RIG_BUILTIN(skeleton_animation_mix, 3, -1) {
    const std::string from = args.string(0), to = args.string(1);
    own.SetMix(from, to, args.float32(2));
    result = 1;
}

SKL_RIG_BUILTIN(skeleton_animation_clear, 1, -1) {
    own.ClearTrack(args.int32(0));
    result = 0;
}

SKL_RIG_BUILTIN(skeleton_animation_get_duration, 1, 0) { result = own.GetAnimationDuration(args.string(0)); }
SKL_RIG_BUILTIN(skeleton_animation_get_frames, 1, 0) { result = own.GetAnimationFrames(args.string(0)); }
SKL_RIG_BUILTIN(skeleton_animation_get_frame, 1, -1) { result = own.GetTrackFrame(args.int32(0)); }

SKL_RIG_BUILTIN(skeleton_animation_set_frame, 2, -1) {
    const int track = args.int32(0);
    own.SetTrackFrame(track, args.float32(1));
    result = 0;
}

SKL_RIG_BUILTIN(skeleton_animation_is_looping, 1, RValue::boolean(false)) {
    result = RValue::boolean(own.IsTrackLooping(args.int32(0)));
}

SKL_RIG_BUILTIN(skeleton_animation_is_finished, 1, RValue::boolean(false)) {
    result = RValue::boolean(own.IsTrackFinished(args.int32(0)));
}

SKL_RIG_BUILTIN(skeleton_animation_get_position, 1, -1) {
    const int track = args.int32(0);
    if (const double frames = whole_frames(own, track))
        result = std::clamp(to_int(own.GetTrackFrame(track)) / frames, 0.0, 1.0);
}

SKL_RIG_BUILTIN(skeleton_animation_set_position, 2, -1) {
    const int track = args.int32(0);
    const float position = args.float32(1);
    const double fraction = position - std::floor(position);
    if (const int frames = whole_frames(own, track); frames > 0)
        own.SetTrackFrame(track, static_cast<float>(std::clamp(to_int(frames * fraction), 0, frames - 1)));
    result = 0;
}

SKL_RIG_BUILTIN(skeleton_animation_get_event_frames, 2, RValue_MakeArray({-1})) {
    const std::string animation = args.string(0);
    const std::vector<float> frames = own.GetEventFrames(animation, args.string(1));
    if (!frames.empty()) result = RValue_MakeArray(std::vector<RValue>(frames.begin(), frames.end()));
}

}  // namespace skl

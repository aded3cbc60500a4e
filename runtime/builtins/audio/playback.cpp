// Playing sounds, their properties, and the audio system as a whole.
#include <cmath>

#include "runtime/audio/gain_ramp.h"
#include "runtime/base/numeric.h"
#include "runtime/builtins/audio/audio_builtin.h"
#include "runtime/builtins/vector_arguments.h"

namespace skl {
namespace {

bool has_at_least(const Args& args, int count) {
    if (args.count() < count) Error_Raise("%s requires at least %d arguments", args.function(), count);
    return args.count() >= count;
}

// Gain, offset, pitch and listener mask may follow the required arguments; undefined keeps a default.
int play_with_options(SoundPlayParams params, const Args& args, int first) {
    constexpr int kOptions = 4;
    const auto given = [&](int index) {
        return args.count() <= first + kOptions && !args.or_undefined(index).is_undefined();
    };
    if (given(first)) params.gain = at_least_zero(args.float32(first));
    if (given(first + 1)) params.offset = at_least_zero(args.float32(first + 1));
    if (given(first + 2)) params.pitch = at_least_zero(args.float32(first + 2));
    if (given(first + 3)) params.listener_mask = static_cast<int>(args.uint32(first + 3));
    return Audio_PlaySound(params);
}

double number_in(ZVObjectBase& object, const char* name, double fallback) {
    const RValue value = object.GetMember(name);
    return value.is_real() || value.kind() == Kind::Int32 || value.kind() == Kind::Bool ? value.number()
                                                                                        : fallback;
}

SoundPlayParams::At place_in(ZVObjectBase& position) {
    const auto member = [&](const char* name, float fallback) {
        return static_cast<float>(number_in(position, name, fallback));
    };
    return {{member("x", 0), member("y", 0), member("z", 0)},
            {member("falloff_ref", 0), member("falloff_max", 1), member("falloff_factor", 1)}};
}

SoundPlayParams params_in(ZVObjectBase& request) {
    SoundPlayParams params{to_int(number_in(request, "sound", -1)),
                           static_cast<float>(number_in(request, "priority", 0)),
                           number_in(request, "loop", 0) != 0};
    if (const int emitter = to_int(number_in(request, "emitter", -1)); emitter != -1)
        params.place = SoundPlayParams::OnEmitter{emitter};
    else if (ZVObjectBase* position = request.GetMember("position").object())
        params.place = place_in(*position);
    const double offset = number_in(request, "offset", SoundPlayParams::kNoOffset);
    if (offset != SoundPlayParams::kNoOffset) params.offset = at_least_zero(offset);
    params.gain = at_least_zero(number_in(request, "gain", 1));
    params.pitch = at_least_zero(number_in(request, "pitch", 1));
    params.listener_mask = low_int32(number_in(request, "listener_mask", 1));
    return params;
}

void report_deprecated(const Args& args) {
    g_ReleaseConsole.Output("%s :: deprecated function\n", args.function());
}

}  // namespace

SKL_AUDIO_BUILTIN(audio_play_sound, kAnyCount) {
    constexpr int kRequired = 3;
    if (!has_at_least(args, kRequired)) return;
    result = play_with_options(SoundPlayParams::InitPlain(args.int32(0), args.float32(1), args.boolean(2)),
                               args, kRequired);
}

SKL_AUDIO_BUILTIN(audio_play_sound_at, kAnyCount) {
    constexpr int kRequired = 9;
    if (!has_at_least(args, kRequired)) return;
    const SoundPlayParams::At place{Arg_Vector3(args, 1), read_audio_falloff(args, 4)};
    result = play_with_options(
        SoundPlayParams::InitAt(args.int32(0), args.boolean(7), args.float32(8), place), args, kRequired);
}

SKL_AUDIO_BUILTIN(audio_play_sound_on, kAnyCount) {
    constexpr int kRequired = 4;
    if (!has_at_least(args, kRequired)) return;
    result = play_with_options(
        SoundPlayParams::InitOnEmitter(args.int32(0), args.int32(1), args.boolean(2), args.float32(3)), args,
        kRequired);
}

SKL_AUDIO_BUILTIN(audio_play_sound_ext, 1) {
    if (ZVObjectBase* request = args.object(0)) result = Audio_PlaySound(params_in(*request));
}

SKL_AUDIO_BUILTIN(audio_stop_sound, 1) { Audio_StopSound(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_stop_all, 0) { Audio_StopAll(false); }
SKL_AUDIO_BUILTIN(audio_pause_sound, 1) { Audio_PauseSound(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_pause_all, 0) { Audio_PauseAll(); }
SKL_AUDIO_BUILTIN(audio_resume_sound, 1) { Audio_ResumeSound(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_resume_all, 0) { Audio_ResumeAll(); }
SKL_AUDIO_BUILTIN(audio_is_playing, 1) { result = Audio_IsPlaying(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_is_paused, 1) { result = Audio_IsPaused(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_exists, 1) { result = Audio_SoundExists(args.int32(0)); }
SKL_BUILTIN(audio_sound_is_playable, 1) { result = Audio_SoundExists(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_get_name, 1) { result = Audio_GetName(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_get_type, 1) { result = Audio_GetType(args.int32(0)); }

SKL_AUDIO_BUILTIN(audio_sound_gain, 3) { Audio_SetSoundGain(args.int32(0), args.float32(1), args.int32(2)); }
SKL_AUDIO_BUILTIN(audio_sound_get_gain, 1) { result = Audio_GetSoundGain(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_sound_pitch, 2) { Audio_SetSoundPitch(args.int32(0), args.float32(1)); }
SKL_AUDIO_BUILTIN(audio_sound_get_pitch, 1) { result = Audio_GetSoundPitch(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_sound_length, 1) { result = Audio_GetSoundLength(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_sound_set_track_position, 2) {
    Audio_SetTrackPosition(args.int32(0), args.float32(1));
}
SKL_AUDIO_BUILTIN(audio_sound_get_track_position, 1) { result = Audio_GetTrackPosition(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_sound_loop, 2) { Audio_SetLoop(args.int32(0), args.boolean(1)); }
SKL_AUDIO_BUILTIN(audio_sound_get_loop, 1) { result = RValue::boolean(Audio_GetLoop(args.int32(0))); }
SKL_AUDIO_BUILTIN(audio_sound_loop_start, 2) { Audio_SetLoopStart(args.int32(0), args.real(1)); }
SKL_AUDIO_BUILTIN(audio_sound_get_loop_start, 1) { result = Audio_GetLoopStart(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_sound_loop_end, 2) { Audio_SetLoopEnd(args.int32(0), args.real(1)); }
SKL_AUDIO_BUILTIN(audio_sound_get_loop_end, 1) { result = Audio_GetLoopEnd(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_sound_set_listener_mask, 2) {
    Audio_SetSoundListenerMask(args.int32(0), args.int32(1));
}
SKL_AUDIO_BUILTIN(audio_sound_get_listener_mask, 1) { result = Audio_GetSoundListenerMask(args.int32(0)); }
SKL_AUDIO_BUILTIN(lin_to_db, 1) { result = 20 * std::log10(args.real(0)); }
SKL_AUDIO_BUILTIN(db_to_lin, 1) { result = std::pow(10.0, args.real(0) / 20); }

SKL_AUDIO_BUILTIN(audio_system, 0) { result = Audio_IsEnabled(); }
// The null output stands in for a missing sound card, so there is always an audio system.
SKL_BUILTIN(audio_system_is_available, 0) { result = RValue::boolean(true); }
SKL_BUILTIN_ALIAS(audio_system_is_initialised, audio_system_is_available, 0);
SKL_AUDIO_BUILTIN(audio_channel_num, 1) { Audio_SetChannelCount(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_debug, 1) {
    g_Launch.debug_overlay_flags = args.int32(0) > 0 ? LaunchOptions::kOverlayAudio : 0;
}

SKL_AUDIO_BUILTIN(audio_play_music, 2) { report_deprecated(args); }
SKL_BUILTIN_ALIAS(audio_stop_music, audio_play_music, 0);
SKL_BUILTIN_ALIAS(audio_pause_music, audio_play_music, 0);
SKL_BUILTIN_ALIAS(audio_resume_music, audio_play_music, 0);
SKL_BUILTIN_ALIAS(audio_music_gain, audio_play_music, 2);
SKL_AUDIO_BUILTIN(audio_music_is_playing, 0) {
    report_deprecated(args);
    result = 0;
}

// This platform has no multimedia command interface.
SKL_BUILTIN(MCI_command, 1) { result = ""; }

}  // namespace skl

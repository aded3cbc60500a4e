// Where sounds come from besides the data file: audio groups, buffers, queues, streams, sync groups,
// recorders.
#include "runtime/audio/debug_view.h"
#include "runtime/audio/groups.h"
#include "runtime/audio/recording.h"
#include "runtime/audio/script_sounds.h"
#include "runtime/builtins/audio/audio_builtin.h"

namespace skl {
namespace {

// The rate follows the type.
PcmFormat read_format(const Args& args, int type, int channels) {
    return {static_cast<BufferType>(args.int32(type)), args.int32(type + 1),
            static_cast<AudioChannels>(args.int32(channels))};
}

}  // namespace

SKL_AUDIO_BUILTIN(audio_group_load, 1) { result = AudioGroup_LoadGroup(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_group_unload, 1) { result = AudioGroup_UnloadGroup(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_group_is_loaded, 1) { result = AudioGroup_IsLoaded(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_group_load_progress, 1) { result = AudioGroup_GetProgress(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_group_name, 1) { result = AudioGroup_GetName(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_group_stop_all, 1) { Audio_StopGroupSounds(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_group_set_gain, 3) {
    AudioGroup_SetGain(args.int32(0), args.float32(1), args.int32(2));
}
SKL_AUDIO_BUILTIN(audio_group_get_gain, 1) { result = AudioGroup_GetGain(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_group_get_assets, 1) { result = int32_array(Audio_GetGroupAssets(args.int32(0))); }
SKL_AUDIO_BUILTIN(audio_sound_get_audio_group, 1) {
    result = RValue::int32(Audio_GetSoundGroup(args.int32(0)));
}

SKL_AUDIO_BUILTIN(audio_create_buffer_sound, 6) {
    result = Audio_CreateBufferSound(args.int32(0), read_format(args, 1, 5), args.int32(3), args.int32(4));
}
SKL_AUDIO_BUILTIN(audio_free_buffer_sound, 1) { result = Audio_FreeBufferSound(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_create_play_queue, 3) { result = Audio_CreatePlayQueue(read_format(args, 0, 2)); }
SKL_AUDIO_BUILTIN(audio_free_play_queue, 1) { result = Audio_FreePlayQueue(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_queue_sound, 4) {
    result = Audio_QueueBufferSound(args.int32(0), args.int32(1), args.int32(2), args.int32(3));
}
SKL_AUDIO_BUILTIN(audio_create_stream, 1) { result = Audio_CreateStream(args.string(0)); }
SKL_AUDIO_BUILTIN(audio_destroy_stream, 1) { result = Audio_DestroyStream(args.int32(0)) ? 1 : -1; }

SKL_AUDIO_BUILTIN(audio_create_sync_group, 1) { result = Audio_CreateSyncGroup(args.int32(0) > 0); }
SKL_AUDIO_BUILTIN(audio_destroy_sync_group, 1) { Audio_DestroySyncGroup(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_play_in_sync_group, 2) {
    result = Audio_PlayInSyncGroup(args.int32(0), args.int32(1));
}
SKL_AUDIO_BUILTIN(audio_start_sync_group, 1) { Audio_StartSyncGroup(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_pause_sync_group, 1) { Audio_PauseSyncGroup(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_resume_sync_group, 1) { Audio_ResumeSyncGroup(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_stop_sync_group, 1) { Audio_StopSyncGroup(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_sync_group_get_track_pos, 1) {
    result = Audio_GetSyncGroupTrackPosition(args.int32(0));
}
SKL_AUDIO_BUILTIN(audio_sync_group_is_playing, 1) { result = Audio_IsSyncGroupPlaying(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_sync_group_is_paused, 1) { result = Audio_IsSyncGroupPaused(args.int32(0)); }

SKL_AUDIO_BUILTIN(audio_sync_group_debug, 1) {
    const int group = args.int32(0);
    g_Launch.debug_overlay_flags = group == -1 ? 0 : LaunchOptions::kOverlaySyncGroup;
    Audio_SetDebugSyncGroup(group);
}

SKL_AUDIO_BUILTIN(audio_get_recorder_count, 0) { result = Audio_EnumerateRecorders(); }
SKL_AUDIO_BUILTIN(audio_get_recorder_info, 1) { result = Audio_GetRecorderInfo(args.int32(0)); }
SKL_AUDIO_BUILTIN(audio_start_recording, 1) { result = Audio_StartRecording(args.int32(0)); }
SKL_BUILTIN(audio_stop_recording, 1) { result = Audio_StopRecording(args.int32(0)) ? 0 : -1; }

}  // namespace skl

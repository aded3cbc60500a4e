// Sounds that scripts make while the game runs: from buffers, as queues of buffers, from files, and sync
// groups.
#pragma once

#include <string_view>

#include "runtime/storage/buffer/buffer.h"

namespace skl {

// Scripts may pass any number. 3D sounds are mono.
enum class AudioChannels { Mono, Stereo, ThreeD };

struct PcmFormat {
    BufferType type = BufferType::S16;  // or U8
    int rate = 44100;
    AudioChannels channels = AudioChannels::Mono;
};

// Those that make a sound give its id, or -1. A bad format raises a script error.

// Plays the buffer's bytes in place. A length of 0 is the rest of the buffer.
int Audio_CreateBufferSound(int buffer, PcmFormat format, int offset, int length);
bool Audio_FreeBufferSound(int sound);

// Every buffer that a queue has finished with is handed back in an asynchronous event.
int Audio_CreatePlayQueue(PcmFormat format);
// Gives the instance id of the queue's voice, or -1.
int Audio_QueueBufferSound(int queue, int buffer, int offset, int length);
bool Audio_FreePlayQueue(int queue);

// An Ogg file of the save area or the bundle area.
int Audio_CreateStream(std::string_view file_name);
bool Audio_DestroyStream(int stream);

// Sync groups have indices of their own. One that names no group is ignored.
int Audio_CreateSyncGroup(bool looping);
void Audio_DestroySyncGroup(int group);
int Audio_PlayInSyncGroup(int group, int sound);  // the track's index, or -1
void Audio_StartSyncGroup(int group);
void Audio_StopSyncGroup(int group);
void Audio_PauseSyncGroup(int group);
void Audio_ResumeSyncGroup(int group);
bool Audio_IsSyncGroupPlaying(int group);  // also while paused
bool Audio_IsSyncGroupPaused(int group);
float Audio_GetSyncGroupTrackPosition(int group);  // -1 before the first start

}  // namespace skl

// Sound assets: their chunks, their ids and what can be asked about them.
#pragma once

#include <string_view>

#include "runtime/data/reader.h"

namespace skl {

// One number names a sound or a playing instance of one; its range tells which. Assets start at 0.
inline constexpr int kFirstBufferSoundId = 100000;
inline constexpr int kFirstPlayQueueId = 200000;
inline constexpr int kFirstStreamId = 300000;
inline constexpr int kFirstSoundInstanceId = 400000;

constexpr bool Audio_IsInstanceId(int id) { return id >= kFirstSoundInstanceId; }
constexpr bool Audio_IsPlayQueueId(int id) { return id >= kFirstPlayQueueId && id < kFirstStreamId; }

// The chunks SOND, AGRP and AUDO, in this order. An entry that lies outside the file counts as absent.
void Audio_Load(Chunk chunk);
void AudioGroup_Load(Chunk chunk);
void Audio_WAVs(Chunk chunk, int group = 0);

// After Audio_Init: makes the sounds of the default group playable.
void Audio_Prepare();

// These take a sound or an instance.
bool Audio_SoundExists(int id);
const char* Audio_GetName(int id);   // "<undefined>" unless it is an asset
float Audio_GetSoundLength(int id);  // seconds; -1 for none

int Audio_GetType(int sound);  // 1 streamed from a file, 0 in memory, -1 none

// The asset table, whether audio is on or off.
int Audio_SoundCount();                            // holes included
const char* Audio_GetSoundName(int asset);         // null for a hole and outside the table
int Audio_FindSoundByName(std::string_view name);  // -1 for none

}  // namespace skl

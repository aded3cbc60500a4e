// Audio groups: sets of sounds that are loaded, unloaded and faded together. Group 0 lives in the data file
// and is always loaded; every other has a file of its own.
#pragma once

#include <vector>

namespace skl {

// These only begin the work, and tell whether they did. A load ends with an asynchronous event.
bool AudioGroup_LoadGroup(int group);
bool AudioGroup_UnloadGroup(int group);

bool AudioGroup_IsLoaded(int group);
int AudioGroup_GetProgress(int group);  // percent
const char* AudioGroup_GetName(int group);
void AudioGroup_SetGain(int group, float gain, int milliseconds);
float AudioGroup_GetGain(int group);  // 1 for no group

void Audio_StopGroupSounds(int group);
std::vector<int> Audio_GetGroupAssets(int group);
int Audio_GetSoundGroup(int id);  // of a sound or an instance; -1 for none

}  // namespace skl

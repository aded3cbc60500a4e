// Makes sure that every play of a sound ends in exactly one playback-ended event, whoever notices its end
// first.
#pragma once

namespace skl {

// Before the voice starts, since a short sound may end at once. Forget it if it fails to.
void EndOfPlaybackManager_AddVoice(int instance, int sound);
void EndOfPlaybackManager_Forget(int instance);

// Only the first report counts. The mixer calls ReportEnded under its locks, so this module takes none of
// those and allocates nothing there.
void EndOfPlaybackManager_MarkStopped(int instance);
void EndOfPlaybackManager_ReportEnded(int instance);
// Marks every play as stopped.
void EndOfPlaybackManager_FlushAll();

// Posts the events, in the order in which the plays ended.
void EndOfPlaybackManager_Dispatch();
void EndOfPlaybackManager_Reset();

}  // namespace skl

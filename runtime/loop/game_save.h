// Saved games: a snapshot of the run's globals, the global variables, the cameras, the live rooms with their
// instances, and the virtual keys. Data structures, buffers, surfaces and sounds are not part of it.
//
// Saving happens at once. Loading is queued and carried out at the start of the next step.
#pragma once

#include <string_view>

namespace skl {

// False when the state could not be written; a file that was there stays whole.
bool SaveGame_Save(std::string_view file_name);
// At the buffer's position.
bool SaveGame_SaveBuffer(int buffer);

// False, with a console line, when the source is missing or a load from a file is queued already.
bool SaveGame_QueueLoad(std::string_view file_name);
// The load reads from the start of the buffer.
bool SaveGame_QueueLoadBuffer(int buffer);

// True when a game was loaded. A damaged one is refused with a console line, and the running game goes on.
bool SaveGame_PerformQueuedLoad();

// Drops a queued load.
void SaveGame_Reset();

}  // namespace skl

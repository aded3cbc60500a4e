// The process as a whole: runs the game that the command line names, and any game that replaces it.
#pragma once

namespace skl {

// Gives the exit code: the game's own, or 1 after a failed start or an error that the game did not handle.
int Engine_Main(int argc, const char* const* argv);

}  // namespace skl

// The signals that would end the process without its shutdown.
#pragma once

namespace skl {

// A closed pipe or a limit on file sizes then only makes the write fail.
void Signals_SurviveFailedWrites();

// For a run without a window, where SDL does not do it: SIGINT and SIGTERM become a quit event. One that
// comes more than a moment later ends the process, in case the game hangs.
void Signals_TakeAsQuit();

// True once for such a signal.
bool Signals_TakeQuitRequest();

}  // namespace skl

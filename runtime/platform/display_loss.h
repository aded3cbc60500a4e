// What happens when the display goes away under the running game.
#pragma once

namespace skl {

// From now on a lost X server, or a request that it refuses, ends the process with one line and exit code 1.
// Must precede the first window, because SDL passes errors on to the handler that it found.
void Display_ExitWhenLost();

}  // namespace skl

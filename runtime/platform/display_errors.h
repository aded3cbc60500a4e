// What becomes of the errors that the display reports to the running game.
#pragma once

#include <string>

namespace skl {

// From now on a lost X server ends the process with one line and exit code 1. A request that it refuses, as
// it does when another program's window has just gone, changes nothing: each kind of refusal is reported
// once. Must precede the first window, because SDL passes errors on to the handler that it found.
void Display_HandleErrors(void (*report)(const std::string& refusal));

}  // namespace skl

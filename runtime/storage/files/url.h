// Opening an address, or one of the game's files, in the program that the desktop has for it.
#pragma once

#include <string>

namespace skl {

// False when that program could not be started. Raises for an address that is refused.
bool URL_Open(const std::string& address);

}  // namespace skl

// The switches of the command line.
#pragma once

#include "runtime/data/launch_options.h"

namespace skl {

// The first word is the program. Case does not matter, and a word that is no switch is left for the game to
// read. Throws StartupError for a switch whose value is missing or is not a number.
LaunchOptions CommandLine_Parse(std::vector<std::string> words);

// Splits at blanks, but not between double quotes.
std::vector<std::string> CommandLine_Split(std::string_view text);

}  // namespace skl

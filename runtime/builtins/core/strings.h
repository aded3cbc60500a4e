// Turning a built-in's arguments into one text, for the families that print.
#pragma once

#include <optional>

#include "runtime/core/calls/args.h"

namespace skl {

// The text of the first argument, or, when that is a pattern and values follow, the filled pattern.
std::string Arguments_ToText(const Args& args);

// A pattern filled from an array of values. Raises under the name `function` for other kinds.
std::optional<std::string> Arguments_FillFromArray(const Args& args, const char* function);

}  // namespace skl

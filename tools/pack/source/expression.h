// The arithmetic between braces in content files.
#pragma once

#include "tools/pack/source/node.h"

namespace pack {

// The text of a variable that stands alone, else the number that the expression gives. Throws
// std::invalid_argument with the reason.
std::string evaluate(std::string_view expression, const Scope& scope);

// 0 up to 1, the same for the same arguments on every machine.
double noise(int x, int y, int seed);

}  // namespace pack

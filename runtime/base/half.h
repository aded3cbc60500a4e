// IEEE 754 half-precision numbers, as buffers and surfaces store them.
#pragma once

#include <cstdint>

namespace skl {

// Rounds to nearest, ties away from zero; what is too large becomes infinity.
uint16_t Half_FromReal(double value);
float Half_ToFloat(uint16_t half);

}  // namespace skl

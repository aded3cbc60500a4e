// Conversions between floating-point and integer numbers that are defined for every input.
#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace skl {

// Truncates towards zero. Saturates at the limits of Int, and gives 0 for NaN.
template <std::integral Int = int32_t>
constexpr Int to_int(double value) {
    using Limits = std::numeric_limits<Int>;
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    if (value > static_cast<double>(Limits::min())) return static_cast<Int>(value);
    return value != value ? 0 : Limits::min();
}

// To the nearest integer, ties to even.
inline int32_t round_to_int(double value) { return to_int(std::rint(value)); }
inline int32_t floor_to_int(double value) { return to_int(std::floor(value)); }
inline int32_t ceil_to_int(double value) { return to_int(std::ceil(value)); }

// The low 32 bits of the truncated value, so that 4294967295.0 keeps its bit pattern.
constexpr int32_t low_int32(double value) { return static_cast<int32_t>(to_int<int64_t>(value)); }

constexpr uint32_t Support_NextPowerOfTwo(uint32_t n) {
    uint32_t power = 1;
    while (power < n && power < 0x80000000u) power <<= 1;
    return power;
}

}  // namespace skl

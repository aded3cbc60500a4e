#include "runtime/base/half.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "runtime/base/numeric.h"

namespace skl {
namespace {

constexpr int kSign = 0x8000;
constexpr int kInfinity = 0x7C00;
constexpr int kQuietNaN = 0x7E00;
constexpr int kMantissaBits = 10;
constexpr int kLowestExponent = -14;
constexpr double kOverflow = 65520;  // halfway between the largest half and 2^16

}  // namespace

uint16_t Half_FromReal(double value) {
    const int sign = std::signbit(value) ? kSign : 0;
    if (std::isnan(value)) return sign | kQuietNaN;
    if (std::fabs(value) >= kOverflow) return sign | kInfinity;
    const float magnitude = std::fabs(static_cast<float>(value));
    const int exponent = magnitude == 0 ? kLowestExponent : std::max(std::ilogb(magnitude), kLowestExponent);
    // The leading one, and any carry out of the rounding, add themselves to the exponent field.
    const int mantissa = to_int(std::round(std::ldexp(magnitude, kMantissaBits - exponent)));
    return sign | (((exponent - kLowestExponent) << kMantissaBits) + mantissa);
}

float Half_ToFloat(uint16_t half) {
    using Limits = std::numeric_limits<float>;
    const int bits = half & ~kSign;
    const int steps = std::max((bits >> kMantissaBits) - 1, 0);
    float magnitude = std::ldexp(static_cast<float>(bits - (steps << kMantissaBits)),
                                 kLowestExponent + steps - kMantissaBits);
    if (bits >= kInfinity) magnitude = bits == kInfinity ? Limits::infinity() : Limits::quiet_NaN();
    return half & kSign ? -magnitude : magnitude;
}

}  // namespace skl

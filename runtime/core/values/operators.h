// Comparison, arithmetic and hashing of values.
#pragma once

#include <cmath>

#include "runtime/core/values/value.h"

namespace skl {

inline constexpr double kDefaultMathEpsilon = 0.00001;

// Numbers closer than this are equal to scripts.
inline double g_MathEpsilon = kDefaultMathEpsilon;

// The result of comparing two values that have no order, such as undefined and a number.
inline constexpr int kUnordered = -2;

// -1, 0 or 1. With NaN on either side it is 1.
inline int Number_Compare(double a, double b, double epsilon) {
    const double difference = a - b;
    if (std::fabs(difference) <= epsilon || a == b) return 0;
    return difference < 0 ? -1 : 1;
}

// -1, 0, 1 or kUnordered. Arrays compare by identity; ordering two different ones raises if `report_arrays`.
int RValue_Compare(const RValue& a, const RValue& b, double epsilon, bool report_arrays);

inline bool RValue_Equal(const RValue& a, const RValue& b) {
    return RValue_Compare(a, b, g_MathEpsilon, false) == 0;
}

uint32_t RValue_HashKey(const RValue& value);

// In place. Two integers give an integer of the wider width, except in a division; all else gives a real.
void RValue_AddAssign(RValue& left, const RValue& right);
void RValue_SubAssign(RValue& left, const RValue& right);
void RValue_MulAssign(RValue& left, const RValue& right);
void RValue_DivAssign(RValue& left, const RValue& right);
void RValue_ModAssign(RValue& left, const RValue& right);

inline void RValue_AddAssignInt(RValue& left, int32_t right) { RValue_AddAssign(left, RValue::int32(right)); }
inline void RValue_Increment(RValue& value) { RValue_AddAssignInt(value, 1); }
inline void RValue_Decrement(RValue& value) { RValue_AddAssignInt(value, -1); }

// The remainder with the sign of the dividend; raises for a divisor of 0.
double Number_Mod(double dividend, double divisor);

}  // namespace skl

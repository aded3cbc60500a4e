// Maths and random numbers for game code. Directions are in degrees: 0 is right and 90 is up.
//
// C++ leaves the order of arguments open, so give each random draw a statement of its own.
#pragma once

#include <algorithm>

#include "runtime/core/library/maths.h"
#include "runtime/core/library/random.h"
#include "runtime/script/values.h"

namespace game {

inline Num abs(Num a) { return std::fabs(a.value()); }
inline Num sign(Num a) { return skl::Math_Sign(a.value()); }
inline Num floor(Num a) { return std::floor(a.value()); }
inline Num ceil(Num a) { return std::ceil(a.value()); }
inline Num round(Num a) { return skl::Math_Round(a.value()); }
inline Num min(Num a, Num b) { return std::min(a.value(), b.value()); }
inline Num max(Num a, Num b) { return std::max(a.value(), b.value()); }
inline Num clamp(Num a, Num low, Num high) { return skl::Math_Clamp(a.value(), low.value(), high.value()); }
inline Num lerp(Num a, Num b, Num amount) { return skl::Math_Lerp(a.value(), b.value(), amount.value()); }
inline Num dsin(Num degrees) { return skl::Math_DSin(degrees.value()); }
inline Num dcos(Num degrees) { return skl::Math_DCos(degrees.value()); }

inline Num point_direction(Num x1, Num y1, Num x2, Num y2) {
    return skl::Math_PointDirection(x1.to_float(), y1.to_float(), x2.to_float(), y2.to_float());
}
inline Num point_distance(Num x1, Num y1, Num x2, Num y2) {
    return skl::Math_PointDistance(x1.to_float(), y1.to_float(), x2.to_float(), y2.to_float());
}
inline Num lengthdir_x(Num length, Num angle) {
    return skl::Math_LengthdirX(length.to_float(), angle.to_float());
}
inline Num lengthdir_y(Num length, Num angle) {
    return skl::Math_LengthdirY(length.to_float(), angle.to_float());
}
inline Num angle_difference(Num to, Num from) {
    return skl::Math_AngleDifference(to.to_float(), from.to_float());
}

inline void randomize() { skl::Random_Randomize(); }
inline Num random(Num limit) { return skl::Math_Random(limit.value()); }
inline Num random_range(Num a, Num b) { return skl::Math_RandomRange(a.value(), b.value()); }
inline Num irandom(Num limit) { return skl::Math_IRandom(limit.to_int()); }
inline Num irandom_range(Num a, Num b) { return skl::Math_IRandomRange(a.to_int(), b.to_int()); }

template <typename... Choices>
Val choose(Choices&&... choices) {
    const skl::RValue values[] = {Val(std::forward<Choices>(choices)).raw()...};
    return Val(skl::Math_Choose(values));
}

struct Point {
    Num x, y;
};

}  // namespace game

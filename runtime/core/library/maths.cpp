#include "runtime/core/library/maths.h"

#include <algorithm>
#include <functional>

#include "runtime/base/vector.h"
#include "runtime/core/library/random.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/operators.h"

namespace skl {
namespace {

constexpr double kSmallestEpsilon = 1e-11;

// Drops the residue of a single-precision sine, so that a step along an axis stays on it. A value just short
// of a whole number is left alone.
float snapped(float value) {
    constexpr float kResidue = 0.0001f;
    float whole = 0;
    return std::fabs(std::modf(value, &whole)) < kResidue ? whole : value;
}

double within_unit_range(double x, const char* function) {
    if (x >= -1 - g_MathEpsilon && x <= 1 + g_MathEpsilon) return std::clamp(x, -1.0, 1.0);
    Error_Raise("Error in function %s().", function);
    return 0;
}

template <typename Beats>
RValue best_of(std::span<const RValue> values, Beats beats) {
    if (values.empty()) return 0;
    const RValue* best = &values.front();
    double best_number = RValue_ToReal(*best);
    for (const RValue& value : values.subspan(1)) {
        const double number = RValue_ToReal(value);
        if (!beats(number, best_number)) continue;
        best = &value;
        best_number = number;
    }
    return *best;
}

}  // namespace

double Math_Sqrt(double x) {
    if (x >= 0) return std::sqrt(x);
    Error_Raise(x < 0 ? "Cannot apply sqrt to negative number." : "Cannot apply sqrt to NaN");
    return 0;
}

double Math_ArcSin(double x) { return std::asin(within_unit_range(x, "arcsin")); }
double Math_ArcCos(double x) { return std::acos(within_unit_range(x, "arccos")); }

float Math_PointDistance(float x1, float y1, float x2, float y2) {
    const float dx = x2 - x1;
    const float dy = y2 - y1;
    return std::sqrt(dx * dx + dy * dy);
}

float Math_PointDirection(float x1, float y1, float x2, float y2) {
    return Point_Direction({x2 - x1, y2 - y1});
}

float Math_LengthdirX(float length, float direction) {
    return snapped(length * std::cos(Math_DegToRadFloat(direction)));
}

float Math_LengthdirY(float length, float direction) {
    return snapped(-(length * std::sin(Math_DegToRadFloat(direction))));
}

float Math_AngleDifference(float to, float from) {
    return std::fmod(std::fmod(to - from, 360.0f) + 540, 360.0f) - 180;
}

RValue Math_Min(std::span<const RValue> values) { return best_of(values, std::less{}); }
RValue Math_Max(std::span<const RValue> values) { return best_of(values, std::greater{}); }

RValue Math_Choose(std::span<const RValue> values) {
    return values.empty() ? RValue(0) : values[Random_Int(static_cast<int32_t>(values.size()))];
}

void Math_SetEpsilon(double epsilon) {
    if (epsilon >= 0 && epsilon < 1) g_MathEpsilon = epsilon == 0 ? kSmallestEpsilon : epsilon;
}

}  // namespace skl

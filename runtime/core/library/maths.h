// The maths of scripts. Which functions compute in single precision is part of their result: movement and
// aiming must come out the same on every machine, so keep the widths and the order of operations.
//
// Directions are in degrees, counter-clockwise on a screen whose y grows downward: 0 is right and 90 is up.
#pragma once

#include <cmath>
#include <numbers>
#include <span>

#include "runtime/core/values/value.h"

namespace skl {

inline double Math_Abs(double x) { return std::fabs(x); }
constexpr double Math_Sign(double x) { return x > 0 ? 1 : x == 0 ? 0 : -1; }  // -1 for NaN
inline double Math_Round(double x) { return std::rint(x); }                   // ties to even
inline double Math_Frac(double x) { return std::modf(x, &x); }
constexpr double Math_Lerp(double a, double b, double amount) { return a + (b - a) * amount; }

// The upper limit wins when the two cross.
constexpr double Math_Clamp(double x, double low, double high) {
    const double raised = low > x ? low : x;
    return high < raised ? high : raised;
}

constexpr double Math_DegToRad(double degrees) { return degrees * std::numbers::pi / 180; }
constexpr double Math_RadToDeg(double radians) { return radians * 180 / std::numbers::pi; }
constexpr float Math_DegToRadFloat(float degrees) { return degrees * std::numbers::pi_v<float> / 180; }
inline double Math_DSin(double degrees) { return std::sin(Math_DegToRad(degrees)); }
inline double Math_DCos(double degrees) { return std::cos(Math_DegToRad(degrees)); }
inline double Math_DTan(double degrees) { return std::tan(Math_DegToRad(degrees)); }

// These raise outside their domain, which for the last two is wider by the comparison epsilon.
double Math_Sqrt(double x);
double Math_ArcSin(double x);
double Math_ArcCos(double x);

float Math_PointDistance(float x1, float y1, float x2, float y2);
float Math_PointDirection(float x1, float y1, float x2, float y2);  // 0 to 360
float Math_LengthdirX(float length, float direction);
float Math_LengthdirY(float length, float direction);
float Math_AngleDifference(float to, float from);  // the shortest turn, from -180 up to 180

// The first of the winning values, with its own kind; the real 0 for no values.
RValue Math_Min(std::span<const RValue> values);
RValue Math_Max(std::span<const RValue> values);

// Takes one random output, or none for no values.
RValue Math_Choose(std::span<const RValue> values);

// Ignores a tolerance that is negative or not below 1.
void Math_SetEpsilon(double epsilon);

}  // namespace skl

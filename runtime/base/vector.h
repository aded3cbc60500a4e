// Points and vectors of the plane and of space, in single precision.
#pragma once

#include <cmath>
#include <numbers>

namespace skl {

struct Point {
    float x = 0;
    float y = 0;

    bool operator==(const Point&) const = default;
};

inline Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
inline Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
inline Point operator*(Point a, float factor) { return {a.x * factor, a.y * factor}; }
inline float Point_Dot(Point a, Point b) { return a.x * b.x + a.y * b.y; }
inline float Point_SquaredDistance(Point a, Point b) { return Point_Dot(a - b, a - b); }

// In degrees from 0 to 360, counter-clockwise on a screen whose y points down.
inline float Point_Direction(Point step) {
    if (step.x == 0) return step.y > 0 ? 270 : step.y < 0 ? 90 : 0;
    const float clockwise = std::atan2(step.y, step.x) * 180 / std::numbers::pi_v<float>;
    return (clockwise <= 0 ? 0 : 360) - clockwise;
}

struct Vector3 {
    float x = 0;
    float y = 0;
    float z = 0;
};

inline Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vector3 operator/(Vector3 v, float divisor) { return {v.x / divisor, v.y / divisor, v.z / divisor}; }
inline float Vector_Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline float Vector_Length(Vector3 v) { return std::sqrt(Vector_Dot(v, v)); }

inline Vector3 Vector_Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// Not finite for a vector of length 0.
inline Vector3 Vector_Normalise(Vector3 v) { return v / Vector_Length(v); }

}  // namespace skl

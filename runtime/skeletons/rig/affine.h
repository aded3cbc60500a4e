// Affine maps of the plane, and the seven numbers by which an animator describes one.
// Rigs are authored with y up, so angles, in degrees, run from the x axis towards the y axis.
#pragma once

#include <numbers>

#include "runtime/base/vector.h"

namespace skl::rig {

inline constexpr float kRadiansPerDegree = std::numbers::pi_v<float> / 180;

inline Point direction_at(float degrees) {
    return {std::cos(degrees * kRadiansPerDegree), std::sin(degrees * kRadiansPerDegree)};
}
inline float angle_of(Point step) { return std::atan2(step.y, step.x) / kRadiansPerDegree; }
inline float length_of(Point step) { return std::sqrt(Point_Dot(step, step)); }
inline Point quarter_turn(Point step) { return {-step.y, step.x}; }
inline float cross(Point a, Point b) { return a.x * b.y - a.y * b.x; }
inline float shortest_turn(float degrees) { return std::remainder(degrees, 360.0f); }

template <typename Value>
Value mixed(Value from, Value to, float amount) {
    return from + (to - from) * amount;
}
inline float mixed_angle(float from, float to, float amount) {
    return from + shortest_turn(to - from) * amount;
}

struct Affine {
    static Affine turning(float degrees) {
        const Point along = direction_at(degrees);
        return {along, quarter_turn(along)};
    }

    Point map_step(Point step) const { return x_axis * step.x + y_axis * step.y; }
    Point map(Point point) const { return map_step(point) + origin; }
    float determinant() const { return cross(x_axis, y_axis); }

    // The inverses. A map that flattens the plane has none, and gives 0.
    Point unmap_step(Point step) const {
        const float area = determinant();
        return area == 0 ? Point{} : Point{cross(step, y_axis) / area, cross(x_axis, step) / area};
    }
    Point unmap(Point point) const { return unmap_step(point - origin); }

    Point x_axis{1, 0};
    Point y_axis{0, 1};
    Point origin{};
};

inline Affine operator*(const Affine& outer, const Affine& inner) {
    return {outer.map_step(inner.x_axis), outer.map_step(inner.y_axis), outer.map(inner.origin)};
}

// Shear turns one axis alone.
struct Transform {
    // With positive scales: a reflection comes out as a shear of half a turn.
    static Transform of(const Affine& map) {
        const float turn = angle_of(map.x_axis);
        return {.x = map.origin.x,
                .y = map.origin.y,
                .rotation = turn,
                .scale_x = length_of(map.x_axis),
                .scale_y = length_of(map.y_axis),
                .shear_y = shortest_turn(angle_of(map.y_axis) - turn - 90)};
    }

    Affine affine() const {
        const Point along = direction_at(rotation + shear_x);
        const Point across = quarter_turn(shear_y == shear_x ? along : direction_at(rotation + shear_y));
        return {along * scale_x, across * scale_y, {x, y}};
    }

    float x = 0, y = 0;
    float rotation = 0;
    float scale_x = 1, scale_y = 1;
    float shear_x = 0, shear_y = 0;
};

// One coordinate or point of a cubic Bezier curve.
template <typename Value>
Value bezier(Value start, Value leaving, Value arriving, Value end, float t) {
    const float u = 1 - t;
    return start * (u * u * u) + leaving * (3 * u * u * t) + arriving * (3 * u * t * t) + end * (t * t * t);
}

// Where between `low` and `high` a test that holds at `low` stops holding.
template <typename Test>
float bisect(float low, float high, Test holds) {
    constexpr int kHalvings = 22;
    for (int i = 0; i < kHalvings; ++i) {
        const float middle = (low + high) / 2;
        (holds(middle) ? low : high) = middle;
    }
    return (low + high) / 2;
}

}  // namespace skl::rig

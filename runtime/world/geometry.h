// Plane geometry in single precision. Angles are degrees, counter-clockwise on a screen whose y points down.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "runtime/base/rect.h"
#include "runtime/base/vector.h"

namespace skl {

// Of an instance. With integer bounding boxes right and bottom are inclusive, otherwise exclusive.
using BoundingBox = RectF;

struct Rotation {
    static constexpr float kPi = 3.1415927f;

    explicit Rotation(float degrees)
        : cos(std::cos(degrees * kPi / 180)), sin(std::sin(degrees * kPi / 180)) {}

    // The step of length 1 in this direction.
    Point unit() const { return {cos, -sin}; }
    Point apply(Point p) const { return {p.x * cos + p.y * sin, p.y * cos - p.x * sin}; }

    float cos;
    float sin;
};

// The rectangle between two opposite corners.
inline RectF Rect_Between(float x1, float y1, float x2, float y2) {
    return {std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)};
}
inline RectF Rect_Normalised(const RectF& r) { return Rect_Between(r.left, r.top, r.right, r.bottom); }

// These two count the edges in. Rect_Meets has no branches, for the sake of the collision tree.
inline bool Rect_Meets(const RectF& a, const RectF& b) {
    return !((a.left > b.right) | (b.left > a.right) | (a.top > b.bottom) | (b.top > a.bottom));
}
inline bool Point_InRectangle(Point p, const RectF& r) {
    return r.left <= p.x && p.x <= r.right && r.top <= p.y && p.y <= r.bottom;
}

struct Segment {
    Point from;
    Point to;
};

// The part of the segment between the rectangle's sides, from left to right. Nothing when the segment misses
// the rectangle, whose right and bottom edges do not count.
std::optional<Segment> Segment_Clip(Segment segment, const RectF& r);

using Triangle = std::array<Point, 3>;

// The edge opposite the first corner does not count.
bool Point_InTriangle(Point p, const Triangle& triangle);
bool Point_InCircle(Point p, Point centre, float radius);

enum class Containment { Outside = 0, Inside = 1, Overlapping = 2 };

Containment Rectangle_InRectangle(const RectF& source, const RectF& destination);
Containment Rectangle_InCircle(const RectF& source, Point centre, float radius);
Containment Rectangle_InTriangle(const RectF& source, const Triangle& triangle);

// A rotated rectangle. Shapes that only touch it do not intersect it.
struct RotatedQuad {
    bool ContainsPoint(Point point) const;
    bool IntersectsQuad(const RotatedQuad& other) const;
    bool IntersectsSegment(const Segment& segment) const;
    bool IntersectsEllipse(Point centre, float x_radius, float y_radius) const;

    std::array<Point, 4> corners;
};

}  // namespace skl

// Containment tests, and the separating-axis tests of convex shapes.
#include "runtime/world/geometry.h"

#include <span>

namespace skl {
namespace {

using Points = std::span<const Point>;

struct Interval {
    float low;
    float high;
};

Interval Polygon_ProjectOnAxis(Points points, Point axis) {
    Interval range{INFINITY, -INFINITY};
    for (const Point point : points) {
        const float projection = Point_Dot(point, axis);
        range = {std::min(range.low, projection), std::max(range.high, projection)};
    }
    return range;
}

bool apart(Interval a, Interval b) { return a.high <= b.low || b.high <= a.low; }

bool apart_on(Point axis, Points a, Points b) {
    return apart(Polygon_ProjectOnAxis(a, axis), Polygon_ProjectOnAxis(b, axis));
}

Point normal_of(Point from, Point to) { return {from.y - to.y, to.x - from.x}; }

// An edge without length has no normal, and separates nothing.
std::optional<Point> unit_normal_of(Point from, Point to) {
    const Point normal = normal_of(from, to);
    const float length = std::sqrt(Point_Dot(normal, normal));
    if (!(length > 0)) return std::nullopt;
    return Point{normal.x / length, normal.y / length};
}

bool edge_separates(Point from, Point to, Points a, Points b) {
    const std::optional<Point> axis = unit_normal_of(from, to);
    return axis && apart_on(*axis, a, b);
}

bool quad_separates(const RotatedQuad& quad, Points other) {
    const auto& corners = quad.corners;
    return edge_separates(corners[0], corners[1], corners, other) ||
           edge_separates(corners[1], corners[2], corners, other);
}

template <typename Test>
int count_corners(const RectF& rectangle, Test inside) {
    const std::array<Point, 4> corners = Rect_Corners(rectangle);
    return static_cast<int>(std::count_if(corners.begin(), corners.end(), inside));
}

}  // namespace

std::optional<Segment> Segment_Clip(Segment segment, const RectF& r) {
    auto& [from, to] = segment;
    if (to.x < from.x) std::swap(from, to);
    if (from.x >= r.right || r.left > to.x) return std::nullopt;
    if (std::min(from.y, to.y) >= r.bottom || r.top > std::max(from.y, to.y)) return std::nullopt;

    if (r.left > from.x) from = {r.left, from.y + (r.left - from.x) * (to.y - from.y) / (to.x - from.x)};
    if (r.right < to.x) to = {r.right, to.y + (r.right - to.x) * (to.y - from.y) / (to.x - from.x)};
    if ((from.y < r.top && to.y < r.top) || (from.y >= r.bottom && to.y >= r.bottom)) return std::nullopt;
    return segment;
}

bool Point_InTriangle(Point p, const Triangle& triangle) {
    const Point e = triangle[1] - triangle[0];
    const Point f = triangle[2] - triangle[0];
    const Point w = p - triangle[0];
    const float ee = Point_Dot(e, e), ff = Point_Dot(f, f), ef = Point_Dot(e, f);
    const float we = Point_Dot(w, e), wf = Point_Dot(w, f);
    const float scale = 1 / (ee * ff - ef * ef);
    const float v = (ee * wf - we * ef) * scale;
    const float u = (we * ff - wf * ef) * scale;
    return v >= 0 && u >= 0 && u + v < 1;
}

bool Point_InCircle(Point p, Point centre, float radius) {
    return std::sqrt(Point_SquaredDistance(p, centre)) <= radius;
}

Containment Rectangle_InRectangle(const RectF& source, const RectF& destination) {
    const RectF outer = Rect_Normalised(destination);
    if (count_corners(source, [&](Point p) { return Point_InRectangle(p, outer); }) == 4)
        return Containment::Inside;
    return Rect_Meets(Rect_Normalised(source), outer) ? Containment::Overlapping : Containment::Outside;
}

Containment Rectangle_InCircle(const RectF& source, Point centre, float radius) {
    const auto inside = [&](Point p) { return Point_SquaredDistance(p, centre) <= radius * radius; };
    const Point nearest{std::min(source.right, std::max(source.left, centre.x)),
                        std::min(source.bottom, std::max(source.top, centre.y))};
    if (!inside(nearest)) return Containment::Outside;
    return count_corners(source, inside) == 4 ? Containment::Inside : Containment::Overlapping;
}

Containment Rectangle_InTriangle(const RectF& source, const Triangle& triangle) {
    const int inside = count_corners(source, [&](Point p) { return Point_InTriangle(p, triangle); });
    if (inside > 0) return inside == 4 ? Containment::Inside : Containment::Overlapping;

    const std::array<Point, 4> corners = Rect_Corners(source);
    for (const Point axis : {Point{0, 1}, Point{1, 0}, normal_of(triangle[0], triangle[1]),
                             normal_of(triangle[1], triangle[2]), normal_of(triangle[2], triangle[0])}) {
        if (apart_on(axis, triangle, corners)) return Containment::Outside;
    }
    return Containment::Overlapping;
}

bool RotatedQuad::ContainsPoint(Point point) const { return !quad_separates(*this, {&point, 1}); }

bool RotatedQuad::IntersectsQuad(const RotatedQuad& other) const {
    return !quad_separates(*this, other.corners) && !quad_separates(other, corners);
}

bool RotatedQuad::IntersectsSegment(const Segment& segment) const {
    const std::array ends{segment.from, segment.to};
    return !quad_separates(*this, ends) && !edge_separates(segment.from, segment.to, corners, ends);
}

bool RotatedQuad::IntersectsEllipse(Point centre, float x_radius, float y_radius) const {
    // Stretching everything sideways turns the ellipse into a circle.
    const float stretch = std::abs(y_radius / x_radius);
    const float radius = std::abs(y_radius);
    std::array<Point, 4> stretched = corners;
    for (Point& corner : stretched) corner.x *= stretch;
    centre.x *= stretch;

    for (const int edge : {0, 1}) {
        const std::optional<Point> axis = unit_normal_of(stretched[edge], stretched[edge + 1]);
        if (!axis) continue;
        const float middle = Point_Dot(centre, *axis);
        if (apart(Polygon_ProjectOnAxis(stretched, *axis), {middle - radius, middle + radius})) return false;
    }
    return true;
}

}  // namespace skl

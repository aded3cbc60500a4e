#include "runtime/physics/shapes.h"

#include <algorithm>
#include <numbers>

namespace skl {
namespace {

using ShapeKind = FixtureShape::Kind;

constexpr float kShortestEdge = b2_linearSlop;
constexpr float kWeldDistance = b2_linearSlop / 2;

bool are_within(Point a, Point b, float distance) {
    return Point_SquaredDistance(a, b) <= distance * distance;
}

// Twice the triangle's signed area.
double turn(Point a, Point b, Point c) {
    return (double{b.x} - a.x) * (double{c.y} - a.y) - (double{b.y} - a.y) * (double{c.x} - a.x);
}

std::vector<Point> welded(const std::vector<Point>& points) {
    std::vector<Point> distinct;
    for (const Point point : points) {
        if (std::ranges::none_of(distinct,
                                 [&](Point kept) { return are_within(kept, point, kWeldDistance); }))
            distinct.push_back(point);
    }
    return distinct;
}

// The monotone chain: one side from left to right, then the other on the way back.
std::vector<Point> hull_of(std::vector<Point> points) {
    if (points.size() < 3) return {};
    std::ranges::sort(points, {}, [](Point point) { return std::pair(point.x, point.y); });
    std::vector<Point> hull;
    for (int side = 0; side < 2; ++side) {
        const size_t start = hull.size();
        for (const Point point : points) {
            while (hull.size() >= start + 2 && turn(hull.end()[-2], hull.back(), point) <= 0) hull.pop_back();
            hull.push_back(point);
        }
        hull.pop_back();
        std::ranges::reverse(points);
    }
    return hull;
}

AreaMoments measure_polygon(const b2PolygonShape& polygon) {
    AreaMoments sum;
    for (int i = 0; i < polygon.m_count; ++i) {
        const b2Vec2 from = polygon.m_vertices[i], to = polygon.m_vertices[(i + 1) % polygon.m_count];
        const double x1 = from.x, y1 = from.y, x2 = to.x, y2 = to.y;
        const double area = (x1 * y2 - y1 * x2) / 2;  // of the triangle that the edge makes with the origin
        sum.add({1, (x1 + x2) / 3, (y1 + y2) / 3,
                 (x1 * x1 + x1 * x2 + x2 * x2 + y1 * y1 + y1 * y2 + y2 * y2) / 6},
                area);
    }
    return sum;
}

AreaMoments measure_circle(const b2CircleShape& circle) {
    const double x = circle.m_p.x, y = circle.m_p.y, radius = circle.m_radius;
    AreaMoments moments;
    moments.add({1, x, y, radius * radius / 2 + x * x + y * y}, std::numbers::pi * radius * radius);
    return moments;
}

std::unique_ptr<b2Shape> build_polygon(const std::vector<Point>& points) {
    const std::vector<Point> hull = hull_of(welded(points));
    if (hull.size() < 3 || hull.size() > kMostPolygonPoints) return nullptr;
    auto polygon = std::make_unique<b2PolygonShape>();
    polygon->m_count = static_cast<int>(hull.size());
    for (size_t i = 0; i < hull.size(); ++i) {
        polygon->m_vertices[i] = to_library(hull[i]);
        polygon->m_normals[i] = b2Cross(to_library(hull[(i + 1) % hull.size()] - hull[i]), 1);
        polygon->m_normals[i].Normalize();
    }
    const AreaMoments moments = measure_polygon(*polygon);
    if (!(moments.area > b2_epsilon)) return nullptr;
    polygon->m_centroid = to_library(moments.centre());
    return polygon;
}

// A mirrored instance has a negative radius.
std::unique_ptr<b2Shape> build_circle(Point centre, float radius) {
    if (!Physics_IsPlace(centre) || !Physics_IsLength(radius)) return nullptr;
    auto circle = std::make_unique<b2CircleShape>();
    circle->m_p = to_library(centre);
    circle->m_radius = std::abs(radius);
    return circle;
}

LibraryShapes build_edges(std::vector<Point> points, bool loop) {
    if (points.size() < (loop ? 3u : 2u)) return {};
    if (loop && !are_within(points.front(), points.back(), kShortestEdge)) points.push_back(points.front());
    LibraryShapes edges;
    for (size_t i = 1; i < points.size(); ++i) {
        if (are_within(points[i - 1], points[i], kShortestEdge)) return {};
        auto edge = std::make_unique<b2EdgeShape>();
        edge->SetTwoSided(to_library(points[i - 1]), to_library(points[i]));
        edges.push_back(std::move(edge));
    }
    return edges;
}

// As thin as things may be there: far from the origin, single precision tells fewer places apart.
float thickness_at(Point point) {
    return std::max(kShortestEdge, 1e-6f * std::max(std::abs(point.x), std::abs(point.y)));
}

// Along the longest line between two of the points.
std::vector<Point> plank_through(const std::vector<Point>& points) {
    Point from = points[0], to = points[0];
    for (const Point a : points) {
        for (const Point b : points) {
            if (Point_SquaredDistance(a, b) > Point_SquaredDistance(from, to))
                std::tie(from, to) = std::tie(a, b);
        }
    }
    b2Vec2 along = to_library(to - from);
    if (along.Normalize() == 0) along = {1, 0};
    const Point end = to_point(along) * std::max(thickness_at(from), thickness_at(to)),
                side = {-end.y, end.x};
    return {from - end - side, to + end - side, to + end + side, from - end + side};
}

// Without the points that repeat the one before them, but at least two.
std::vector<Point> spread(std::vector<Point> points) {
    const auto are_twins = [](Point a, Point b) { return are_within(a, b, kShortestEdge); };
    points.erase(std::unique(points.begin(), points.end(), are_twins), points.end());
    if (points.size() == 1) points.push_back(points[0] + Point{2 * thickness_at(points[0]), 0});
    return points;
}

LibraryShapes build_nearest(const FixtureShape& shape, Point offset) {
    constexpr char kRequirement[] = "shape is in range";
    std::vector<Point> points = shape.points;
    if (points.empty()) points.push_back({});
    for (Point& point : points) point = Physics_FitPlace(point + offset, kRequirement);
    if (shape.kind == ShapeKind::Edge || shape.kind == ShapeKind::Chain) {
        points = spread(points);
        return build_edges(points, shape.loop && points.size() > 2);
    }
    LibraryShapes pieces;
    pieces.push_back(
        shape.kind == ShapeKind::Circle
            ? build_circle(points[0], Physics_RangeUpTo(kFarthestMetres, kRequirement).fit(shape.radius))
            : build_polygon(points));
    if (!pieces[0]) pieces[0] = build_polygon(plank_through(points));
    return pieces;
}

// That of a mirrored instance may be negative.
bool has_size(const FixtureShape& box) { return box.points[2].x > 0 && box.points[2].y > 0; }

}  // namespace

LibraryShapes Shape_Build(const FixtureShape& shape, Point offset) {
    std::vector<Point> points = shape.points;
    for (Point& point : points) point = point + offset;
    if (!std::ranges::all_of(points, Physics_IsPlace)) return {};
    if (shape.kind == ShapeKind::Box && !has_size(shape)) return {};
    if (shape.kind == ShapeKind::Edge || shape.kind == ShapeKind::Chain)
        return build_edges(points, shape.loop);

    LibraryShapes pieces;
    if (auto piece =
            shape.kind == ShapeKind::Circle ? build_circle(offset, shape.radius) : build_polygon(points))
        pieces.push_back(std::move(piece));
    return pieces;
}

LibraryShapes Shape_BuildForBody(const FixtureShape& shape, Point offset) {
    LibraryShapes pieces = Shape_Build(shape, offset);
    if (!Physics_Check(!pieces.empty(), "shape has a size, and its points lie apart"))
        pieces = build_nearest(shape, offset);
    return pieces;
}

bool Shape_Contains(const b2Shape& shape, Point point) {
    return shape.TestPoint({b2Vec2_zero, b2Rot(0)}, to_library(point));
}

AreaMoments Shape_Measure(const b2Shape& shape) {
    switch (shape.GetType()) {
        case b2Shape::e_circle: return measure_circle(static_cast<const b2CircleShape&>(shape));
        case b2Shape::e_polygon: return measure_polygon(static_cast<const b2PolygonShape&>(shape));
        default: return {};
    }
}

}  // namespace skl

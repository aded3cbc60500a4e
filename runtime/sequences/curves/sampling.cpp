#include "runtime/sequences/curves/sampling.h"

#include <algorithm>
#include <array>
#include <cfloat>
#include <cmath>

#include "runtime/core/reports/console.h"

namespace skl {
namespace {

using Points = std::vector<CCurvePoint*>;

// The iterations are stored unchecked, and must not use up the memory.
constexpr int kMostIterationsInAll = 1 << 18;
constexpr double kLeastKnotDistanceSquared = 0.0001;

Point position_of(const CCurvePoint* point) { return {point->posx, point->value}; }

float bezier(float from, float from_handle, float to, float to_handle, float t) {
    const float a = 3 * (from + from_handle), b = 3 * (to + to_handle);
    const float u = 1 - t;
    return a * (u * u) * t + u * u * u * from + b * u * (t * t) + t * t * t * to;
}

std::vector<Point> build_bezier(const Points& points, int iterations) {
    std::vector<Point> samples;
    for (size_t segment = 0; segment + 1 < points.size(); ++segment) {
        const CCurvePoint &from = *points[segment], &to = *points[segment + 1];
        for (int i = 0; i < 2 * iterations; ++i) {
            const float t = static_cast<float>(i) * (1 / static_cast<float>(2 * iterations));
            samples.push_back({bezier(from.posx, from.bezierOutX, to.posx, to.bezierInX, t),
                               bezier(from.value, from.bezierOutY, to.value, to.bezierInY, t)});
        }
    }
    return samples;
}

// The part of a centripetal Catmull-Rom spline between the middle two of four points.
class CatmullRomSegment {
public:
    explicit CatmullRomSegment(const std::array<Point, 4>& points) : points_(points) {
        for (int i = 1; i < 4; ++i) {
            const float dx = points[i].x - points[i - 1].x, dy = points[i].y - points[i - 1].y;
            const double squared = dx * dx + dy * dy;
            knots_[i] =
                knots_[i - 1] + std::pow(std::sqrt(squared == 0 ? kLeastKnotDistanceSquared : squared), 0.5);
        }
    }

    // The pyramid of Barry and Goldman.
    Point at(int step, int steps) const {
        const double t = knots_[1] + step * (knots_[2] - knots_[1]) / steps;
        const auto mix = [&](Point a, Point b, int from, int to) {
            const double span = knots_[to] - knots_[from];
            const double of_a = (knots_[to] - t) / span, of_b = (t - knots_[from]) / span;
            return Point{static_cast<float>(of_a * a.x + of_b * b.x),
                         static_cast<float>(of_a * a.y + of_b * b.y)};
        };
        const auto edge = [&](int i) { return mix(points_[i], points_[i + 1], i, i + 1); };
        const Point middle = edge(1);
        return mix(mix(edge(0), middle, 0, 2), mix(middle, edge(2), 1, 3), 1, 2);
    }

private:
    std::array<Point, 4> points_;
    std::array<double, 4> knots_{};
};

// The values are first brought to about 0..1, so that the spacing of the knots does not depend on their
// range.
std::vector<Point> build_catmull_rom(const Points& points, int iterations) {
    float lowest = FLT_MAX, highest = FLT_MIN;
    for (const CCurvePoint* point : points) {
        lowest = std::min(lowest, point->value);
        highest = std::max(highest, point->value);
    }
    const float scale = std::max(1.0f, highest - lowest);
    const int last = static_cast<int>(points.size()) - 1;
    const auto normalised = [&](int i) {
        const CCurvePoint& point = *points[std::clamp(i, 0, last)];
        return Point{point.posx, (point.value - lowest) * (1 / scale)};
    };

    std::vector<Point> samples;
    for (int i = 0; i < last; ++i) {
        const CatmullRomSegment segment(
            {normalised(i - 1), normalised(i), normalised(i + 1), normalised(i + 2)});
        float x = points[i]->posx;
        for (int step = 0; step < iterations; ++step) {
            const Point sample = segment.at(step, iterations);
            x = std::min(points[i + 1]->posx, std::max(x, sample.x));  // a spline may double back
            samples.push_back({x, sample.y * scale + lowest});
        }
    }
    return samples;
}

}  // namespace

std::vector<Point> AnimCurveChannel_BuildSamples(const CAnimCurveChannel& channel) {
    const Points& points = channel.points;
    const bool is_bezier = channel.type == CurveType::Bezier;
    std::vector<Point> samples;
    if (!is_bezier && channel.type != CurveType::CatmullRom) {
        for (const CCurvePoint* point : points) samples.push_back(position_of(point));
    } else if (points.size() < 2) {
        g_DebugConsole.Output("Cannot evaluate %s animation curve, a minimum of 2 points is required",
                              is_bezier ? "bezier" : "catmull-rom");
    } else {
        const int most = std::max(1, kMostIterationsInAll / static_cast<int>(points.size()));
        samples =
            (is_bezier ? build_bezier : build_catmull_rom)(points, std::clamp(channel.iterations, 0, most));
        samples.push_back(position_of(points.back()));
    }
    return samples;
}

}  // namespace skl

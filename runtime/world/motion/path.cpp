// The geometry of a path: editing its control points, computing its curve and evaluating it.
#include "runtime/world/motion/path.h"

#include <algorithm>
#include <cmath>

#include "runtime/base/numeric.h"
#include "runtime/world/geometry.h"

namespace skl {
namespace {

constexpr float kShortLegSquared = 16;  // a curve with legs this short is not refined further
constexpr float kPixelsPerVertex = 4;
constexpr float kFarAway = 100000000;

PathPoint midpoint(PathPoint a, PathPoint b) {
    return {(a.x + b.x) / 2, (a.y + b.y) / 2, (a.speed + b.speed) / 2};
}

float squared_distance(PathPoint a, PathPoint b) { return Point_SquaredDistance({a.x, a.y}, {b.x, b.y}); }

}  // namespace

void CPath::LoadFromChunk(DataReader& record) {
    kind_ = record.i32();
    closed_ = record.bool32();
    precision_ = std::clamp(record.i32(), 0, kMaxPrecision);  // the work doubles with every level
    points_.resize(record.count(sizeof(PathPoint)));
    for (PathPoint& point : points_) point = record.read<PathPoint>();
    Recompute();
}

int CPath::AddPoint(float x, float y, float speed) {
    const int index = GetPointCount();
    InsertPoint(index, x, y, speed);
    return index;
}

void CPath::InsertPoint(int index, float x, float y, float speed) {
    if (index < 0 || index > GetPointCount()) return;
    points_.insert(points_.begin() + index, {x, y, speed});
    Recompute();
}

void CPath::ChangePoint(int index, float x, float y, float speed) {
    if (!HasPoint(index)) return;
    points_[index] = {x, y, speed};
    Recompute();
}

void CPath::DeletePoint(int index) {
    if (!HasPoint(index)) return;
    points_.erase(points_.begin() + index);
    Recompute();
}

void CPath::Clear() {
    points_.clear();
    computed_.clear();
}

void CPath::Append(const CPath* other) {
    if (!other) return;
    const std::vector<PathPoint> added = other->points_;  // a path may be appended to itself
    points_.insert(points_.end(), added.begin(), added.end());
    Recompute();
}

void CPath::SetRoute(std::vector<PathPoint> points) {
    points_ = std::move(points);
    kind_ = kStraight;
    closed_ = false;
    Recompute();
}

void CPath::Shift(float dx, float dy) {
    for (PathPoint& point : points_) point = {point.x + dx, point.y + dy, point.speed};
    Recompute();
}

void CPath::Reverse() {
    std::reverse(points_.begin(), points_.end());
    Recompute();
}

template <typename Transform>
void CPath::TransformAboutCentre(Transform transform) {
    PathPoint least{kFarAway, kFarAway};
    PathPoint most{-kFarAway, -kFarAway};
    for (const PathPoint& point : points_) {
        least = {std::min(least.x, point.x), std::min(least.y, point.y)};
        most = {std::max(most.x, point.x), std::max(most.y, point.y)};
    }
    const PathPoint centre = midpoint(least, most);
    for (PathPoint& point : points_) {
        const auto [x, y] = transform(Point{point.x - centre.x, point.y - centre.y});
        point = {x + centre.x, y + centre.y, point.speed};
    }
    Recompute();
}

void CPath::Rotate(float degrees) {
    TransformAboutCentre([turn = Rotation(degrees)](Point offset) { return turn.apply(offset); });
}

void CPath::Scale(float xscale, float yscale) {
    TransformAboutCentre([=](Point offset) { return Point{offset.x * xscale, offset.y * yscale}; });
}

void CPath::SetKind(int kind) {
    kind_ = kind == kSmooth ? kSmooth : kStraight;
    Recompute();
}

void CPath::SetClosed(bool closed) {
    closed_ = closed;
    Recompute();
}

void CPath::SetPrecision(int precision) {
    precision_ = std::clamp(precision, 0, kMaxPrecision);
    Recompute();
}

PathPoint CPath::GetPoint(int index) const { return HasPoint(index) ? points_[index] : PathPoint{0, 0, 1}; }

void CPath::Recompute() {
    computed_.clear();
    if (points_.empty()) return;
    // A closed curve of precision 0 would have no points at all.
    if (kind_ == kSmooth && (precision_ > 0 || !closed_))
        ComputeSmooth();
    else
        ComputeStraight();
}

void CPath::ComputeStraight() {
    for (const PathPoint& point : points_) AppendComputedPoint(point);
    if (closed_) AppendComputedPoint(points_.front());
}

void CPath::ComputeSmooth() {
    const int count = GetPointCount();
    if (!closed_) AppendComputedPoint(points_.front());
    for (int i = 0; i < (closed_ ? count : count - 2); ++i) {
        const PathPoint corner = points_[(i + 1) % count];
        SubdivideCurve(precision_, midpoint(points_[i], corner), corner,
                       midpoint(corner, points_[(i + 2) % count]));
    }
    AppendComputedPoint(closed_ ? computed_.front().point : points_.back());
}

void CPath::SubdivideCurve(int depth, PathPoint start, PathPoint control, PathPoint end) {
    if (depth == 0) return;
    const PathPoint middle{(start.x + 2 * control.x + end.x) / 4, (start.y + 2 * control.y + end.y) / 4,
                           (start.speed + 2 * control.speed + end.speed) / 4};
    if (squared_distance(start, control) > kShortLegSquared)
        SubdivideCurve(depth - 1, start, midpoint(start, control), middle);
    AppendComputedPoint(middle);
    if (squared_distance(control, end) > kShortLegSquared)
        SubdivideCurve(depth - 1, middle, midpoint(control, end), end);
}

void CPath::AppendComputedPoint(PathPoint point) {
    const float step = computed_.empty() ? 0 : std::sqrt(squared_distance(computed_.back().point, point));
    computed_.push_back({point, GetLength() + step});
}

PathPoint CPath::GetPosition(float t) const {
    if (computed_.empty()) return {};
    if (computed_.size() == 1 || GetLength() == 0 || t <= 0) return computed_.front().point;
    if (t >= 1) return computed_.back().point;

    const float distance = GetLength() * t;
    const auto to =
        std::partition_point(computed_.begin() + 1, computed_.end() - 1,
                             [=](const ComputedPoint& next) { return !(distance < next.distance); });
    const auto from = to - 1;
    const float span = to->distance - from->distance;
    if (span == 0) return from->point;
    const float along = (distance - from->distance) / span;
    const auto blend = [=](float a, float b) { return a + along * (b - a); };
    return {blend(from->point.x, to->point.x), blend(from->point.y, to->point.y),
            blend(from->point.speed, to->point.speed)};
}

std::vector<PathPoint> CPath::Outline(float x, float y, bool absolute) const {
    constexpr int kMostVertices = 1 << 20;
    int count = std::min(round_to_int(GetLength() / kPixelsPerVertex), kMostVertices);
    if (count <= 0) return {};
    if (closed_) ++count;

    const PathPoint start = GetPosition(0);
    const float dx = absolute ? 0 : x - start.x;
    const float dy = absolute ? 0 : y - start.y;
    std::vector<PathPoint> vertices(count);
    float t = 0;
    for (PathPoint& vertex : vertices) {
        const PathPoint point = GetPosition(t);
        vertex = {point.x + dx, point.y + dy, point.speed};
        t += 1 / static_cast<float>(count);
    }
    return vertices;
}

}  // namespace skl

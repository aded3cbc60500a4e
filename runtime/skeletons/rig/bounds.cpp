#include "runtime/skeletons/rig/bounds.h"

namespace skl::rig {
namespace {

// By the number of edges to its left.
bool contains(const Polygon& polygon, Point point) {
    bool inside = false;
    any_edge(polygon.vertices, [&](Point a, Point b) {
        if ((a.y <= point.y) != (b.y <= point.y) && mixed(a.x, b.x, (point.y - a.y) / (b.y - a.y)) <= point.x)
            inside = !inside;
        return false;
    });
    return inside;
}

// Touching counts, and lying in one line does not.
bool segments_cross(Point a, Point b, Point c, Point d) {
    const float area = cross(b - a, d - c);
    if (area == 0) return false;
    const float along_first = cross(c - a, d - c) / area;
    const float along_second = cross(c - a, b - a) / area;
    return along_first >= 0 && along_first <= 1 && along_second >= 0 && along_second <= 1;
}

template <typename Test>
const Polygon* first_of(const std::vector<Polygon>& polygons, Test test) {
    const auto found = std::ranges::find_if(polygons, test);
    return found == polygons.end() ? nullptr : &*found;
}

}  // namespace

void Bounds::update(const Skeleton& skeleton) {
    size_t count = 0;
    for (int slot = 0; slot < std::ssize(skeleton.slots); ++slot) {
        const Attachment* attachment = skeleton.slots[slot].attachment;
        if (!attachment || attachment->kind != AttachmentKind::BoundingBox) continue;
        if (count == polygons.size()) polygons.emplace_back();
        polygons[count].attachment = attachment;
        skeleton.compute_vertices(slot, polygons[count++].vertices);
    }
    polygons.resize(count);
}

RectF Bounds::extents() const {
    std::optional<RectF> all;
    for (const Polygon& polygon : polygons) {
        for (const auto [x, y] : polygon.vertices) all = Rect_Union(all, RectF{x, y, x, y});
    }
    return all.value_or(RectF{});
}

const Polygon* Bounds::containing(Point point) const {
    return first_of(polygons, [&](const Polygon& polygon) { return contains(polygon, point); });
}

const Polygon* Bounds::crossed_by(Point from, Point to) const {
    return first_of(polygons, [&](const Polygon& polygon) {
        return any_edge(polygon.vertices, [&](Point a, Point b) { return segments_cross(from, to, a, b); });
    });
}

}  // namespace skl::rig

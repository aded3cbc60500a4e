// The polygons of the bounding boxes that a skeleton shows, and the tests against them.
#pragma once

#include <span>

#include "runtime/base/rect.h"
#include "runtime/skeletons/rig/skeleton.h"

namespace skl::rig {

// Whether the test holds for the two ends of some edge, the closing one included.
template <typename Test>
bool any_edge(std::span<const Point> polygon, Test test) {
    for (size_t i = 0; i < polygon.size(); ++i) {
        if (test(polygon[i], polygon[(i + 1) % polygon.size()])) return true;
    }
    return false;
}

struct Polygon {
    const Attachment* attachment = nullptr;
    std::vector<Point> vertices;
};

struct Bounds {
    // In the order of the slots, in the world.
    void update(const Skeleton& skeleton);

    // Zero without vertices.
    RectF extents() const;

    // These give the first polygon that is hit, or null. A segment hits only by crossing an edge.
    const Polygon* containing(Point point) const;
    const Polygon* crossed_by(Point from, Point to) const;

    std::vector<Polygon> polygons;
};

}  // namespace skl::rig

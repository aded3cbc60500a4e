// Cuts textured triangles down to what lies inside a polygon, which may be concave.
#pragma once

#include <span>

#include "runtime/skeletons/rig/attachment.h"

namespace skl::rig {

struct MeshVertex {
    Point position;
    Point texel;
};

class Clipper {
public:
    // In either winding.
    void set_outline(std::vector<Point> outline);

    // Three vertices for each triangle that is left. Valid until the next call.
    std::span<const MeshVertex> clip(std::span<const Point> positions, std::span<const Point> texels,
                                     std::span<const uint16_t> triangles);

private:
    void cut_along(Point from, Point to);

    std::vector<std::vector<Point>> pieces_;  // convex, with the inside to the left of each edge
    std::vector<MeshVertex> shape_, uncut_, result_;
};

}  // namespace skl::rig

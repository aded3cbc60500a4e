// Small rigs for the tests of the animation layer. Expected positions are in the rig's space, with y up.
#pragma once

#include <gmock/gmock.h>

#include "runtime/skeletons/rig/animation_state.h"
#include "tests/support/sample_rig.h"

namespace skl {

inline void PrintTo(const Point& point, std::ostream* out) { *out << point.x << ", " << point.y; }

}  // namespace skl

namespace skl::test {

MATCHER_P2(IsAt, x, y, "") { return std::abs(arg.x - x) < 0.02 && std::abs(arg.y - y) < 0.02; }

// From the members of the JSON object.
inline rig::Skeleton skeleton_of(const std::string& members) {
    return rig::Skeleton(rig::Rig_Read("{" + members + "}", rig::Atlas_Read(kPartsAtlas)));
}

// Where a point of the bone lies.
inline Point on_bone(const rig::Skeleton& skeleton, std::string_view name, Point point = {}) {
    return skeleton.bones.at(rig::index_named(skeleton.data().bones, name)).in_rig.map(point);
}

inline std::vector<Point> vertices_of(const rig::Skeleton& skeleton, int slot) {
    std::vector<Point> vertices;
    skeleton.compute_vertices(slot, vertices, &rig::Bone::in_rig);
    return vertices;
}

}  // namespace skl::test

// An axis-aligned rectangle by its edges. Whether right and bottom are inside is up to the user.
#pragma once

#include <algorithm>
#include <array>
#include <optional>

#include "runtime/base/vector.h"

namespace skl {

struct RectF {
    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;

    bool operator==(const RectF&) const = default;
};

// Clockwise from the top left.
inline std::array<Point, 4> Rect_Corners(const RectF& r) {
    return {{{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}}};
}

// Around both, or around the one that is there.
inline std::optional<RectF> Rect_Union(const std::optional<RectF>& a, const std::optional<RectF>& b) {
    if (!a || !b) return a ? a : b;
    return RectF{std::min(a->left, b->left), std::min(a->top, b->top), std::max(a->right, b->right),
                 std::max(a->bottom, b->bottom)};
}

}  // namespace skl

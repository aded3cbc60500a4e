// An axis-aligned rectangle by its edges. Whether right and bottom are inside is up to the user.
#pragma once

namespace skl {

struct RectF {
    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;

    bool operator==(const RectF&) const = default;
};

}  // namespace skl

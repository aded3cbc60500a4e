// The per-pixel collision tests: samples of the room are mapped into a frame, where its mask is read.
//
// Gameplay depends on every rounding here. Keep the single precision and the order of the operations.
#include <algorithm>
#include <cmath>

#include "runtime/core/library/maths.h"
#include "runtime/core/reports/profile.h"
#include "runtime/core/values/operators.h"
#include "runtime/sprites/sprite.h"

namespace skl {
namespace {

// Below this many degrees, the tests against shapes take an instance as unrotated.
constexpr float kLeastAngle = 0.0001f;

// Inclusive, and wide enough to count past any edge.
struct PixelArea {
    int64_t left, top, right, bottom;
};

RectF overlap(const RectF& a, const RectF& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}

PixelArea truncated(const RectF& area) {
    return {to_int(area.left), to_int(area.top), to_int(area.right), to_int(area.bottom)};
}

// The pixels that the area touches, with its right and bottom edges outside it.
PixelArea touched(const RectF& area) {
    constexpr int kBias = 32768;
    const auto floor = [](float edge) { return int64_t{to_int(edge + kBias)} - kBias; };
    const auto ceiling = [](float edge) { return kBias - int64_t{to_int(kBias - edge)}; };
    return {floor(area.left), floor(area.top), ceiling(area.right) - 1, ceiling(area.bottom) - 1};
}

template <typename Test>
bool any_pixel(const PixelArea& area, Test test) {
    for (int64_t y = area.top; y <= area.bottom; ++y) {
        for (int64_t x = area.left; x <= area.right; ++x) {
            if (test(x, y)) return true;
        }
    }
    return false;
}

// Undoes a rotation.
class Unrotation {
public:
    explicit Unrotation(float degrees) {
        if (degrees == 0) return;
        sine_ = std::sin(Math_DegToRadFloat(-degrees));
        cosine_ = std::cos(Math_DegToRadFloat(-degrees));
    }
    Point operator()(float dx, float dy) const {
        return {dy * sine_ + dx * cosine_, dy * cosine_ - dx * sine_};
    }

private:
    float sine_ = 0;
    float cosine_ = 1;
};

// A frame with its mask, at a position rounded to whole pixels.
class PlacedFrame {
public:
    PlacedFrame(const CSprite& sprite, const SpritePlacement& at)
        : sprite_(sprite),
          at_(at),
          mask_(sprite.GetMask(at.frame)),
          x_(round_to_int(at.x)),
          y_(round_to_int(at.y)) {}

    bool has_mask() const { return mask_ != nullptr; }

    // For a frame that is neither scaled nor rotated.
    bool solid_plain(int64_t x, int64_t y) const {
        return solid_in_frame(x - x_ + sprite_.xoffset, y - y_ + sprite_.yoffset);
    }

    bool solid(float x, float y, const Unrotation& unrotate) const {
        const Point local = unrotate(x - (x_ - 0.5f), y - (y_ - 0.5f));
        const float column = std::floor(local.x / at_.xscale + sprite_.xoffset);
        const float row = std::floor(local.y / at_.yscale + sprite_.yoffset);
        return column >= 0 && row >= 0 && solid_in_frame(to_int(column), to_int(row));
    }

    // Whether a pixel that is in the instance's box, in `bounds` and in the shape is solid.
    template <typename InShape>
    bool meets(const RectF& bounds, InShape in_shape) const {
        if (!has_mask()) return true;
        if (sprite_.num_subimages <= 0) return false;
        const PixelArea area = truncated(overlap(at_.bbox, bounds));
        if (at_.xscale == 1 && at_.yscale == 1 && std::fabs(at_.angle) < kLeastAngle) {
            return any_pixel(area, [&](int64_t x, int64_t y) { return in_shape(x, y) && solid_plain(x, y); });
        }
        const Unrotation unrotate(at_.angle);
        return any_pixel(area, [&](int64_t x, int64_t y) { return in_shape(x, y) && solid(x, y, unrotate); });
    }

private:
    bool solid_in_frame(int64_t x, int64_t y) const {
        return x >= 0 && x < sprite_.width && y >= 0 && y < sprite_.height && sprite_.MaskBitSet(x, y, mask_);
    }

    const CSprite& sprite_;
    const SpritePlacement& at_;
    const uint8_t* mask_;
    int x_, y_;
};

// An end of a line, along the line's longer axis and across it.
struct LineEnd {
    int64_t along, across;
};

template <typename Test>
bool any_on_line(LineEnd from, LineEnd to, float first_edge, float last_edge, Test test) {
    if (from.along > to.along) std::swap(from, to);
    const float slope =
        static_cast<float>(to.across - from.across) / static_cast<float>(to.along - from.along);
    const int64_t last = to_int(std::min<float>(last_edge, to.along));
    for (int64_t along = to_int(std::max<float>(first_edge, from.along)); along <= last; ++along) {
        if (test(along, from.across + (along - from.along) * slope)) return true;
    }
    return false;
}

bool is_rotated(const SpritePlacement& at) { return std::fabs(double{at.angle}) > g_MathEpsilon; }

bool is_scaled(const SpritePlacement& at) {
    const auto is_one = [](float scale) {
        return scale >= static_cast<float>(1 - g_MathEpsilon) &&
               scale <= static_cast<float>(1 + g_MathEpsilon);
    };
    return !is_one(at.xscale) || !is_one(at.yscale);
}

bool has_area(const SpritePlacement& at) { return at.xscale != 0 && at.yscale != 0; }

// One of the two frames of a test of instance against instance.
struct Side {
    Side(const CSprite& frames, const SpritePlacement& at, float angle)
        : sprite(frames),
          mask(frames.GetMask(at.frame)),
          x(at.x),
          y(at.y),
          x_step(1 / at.xscale),
          y_step(1 / at.yscale),
          unrotate(angle),
          usable{0, 0, 1.0f * frames.width, 1.0f * frames.height} {}

    // Is limited to the bounding box, and samples at the centres of pixels.
    static Side exact(const CSprite& sprite, const SpritePlacement& at) {
        Side side(sprite, at, is_rotated(at) ? at.angle : 0);
        const RectF box = {sprite.bbox.left, sprite.bbox.top, sprite.bbox.right + 1, sprite.bbox.bottom + 1};
        side.usable = sprite.use_mask ? overlap(box, side.usable) : box;
        return side;
    }

    // Uses the whole frame, and samples at the corners of pixels, which moves a mirrored frame by one.
    static Side integer(const CSprite& sprite, const SpritePlacement& at, bool rotated) {
        Side side(sprite, at, rotated ? at.angle : 0);
        if (at.xscale < 0) side.x -= 1;
        if (at.yscale < 0) side.y -= 1;
        return side;
    }

    float column_at(float room_x) const { return (room_x - x) * x_step + sprite.xoffset; }
    float row_at(float room_y) const { return (room_y - y) * y_step + sprite.yoffset; }
    bool uses_column(float column) const { return column >= usable.left && column < usable.right; }
    bool uses_row(float row) const { return row >= usable.top && row < usable.bottom; }
    bool bit(float column, float row) const { return sprite.MaskBitSet(to_int(column), to_int(row), mask); }

    bool accepts(float room_x, float room_y) const {
        const Point local = unrotate(room_x - x, room_y - y);
        const float column = local.x * x_step + sprite.xoffset;
        const float row = local.y * y_step + sprite.yoffset;
        return uses_column(column) && uses_row(row) && bit(column, row);
    }

    bool accepts_in_column(float column, float room_y) const {
        if (!mask) return true;
        const float row = row_at(room_y);
        return uses_row(row) && bit(column, row);
    }

    // Truncates before it tests the bounds, so that the first column and row reach out to -1.
    bool accepts_truncated(float room_x, float room_y) const {
        const float column = std::trunc(column_at(room_x));
        const float row = std::trunc(row_at(room_y));
        return uses_column(column) && uses_row(row) && bit(column, row);
    }

    const CSprite& sprite;
    const uint8_t* mask;
    float x, y;
    float x_step, y_step;
    Unrotation unrotate;
    RectF usable;  // in frame pixels, with right and bottom outside
};

bool unrotated_sides_meet(const Side& a, const Side& b, const PixelArea& area) {
    float column_a = a.column_at(area.left + 0.5f);
    float column_b = b.column_at(area.left + 0.5f);
    for (int64_t x = area.left; x <= area.right; ++x, column_a += a.x_step, column_b += b.x_step) {
        if (!a.uses_column(column_a) || !b.uses_column(column_b)) continue;
        for (int64_t y = area.top; y <= area.bottom; ++y) {
            if (a.accepts_in_column(column_a, y + 0.5f) && b.accepts_in_column(column_b, y + 0.5f))
                return true;
        }
    }
    return false;
}

}  // namespace

bool CSprite::CollidePoint(const SpritePlacement& at, int x, int y) const {
    const Unrotation unrotate(std::fabs(at.angle) < kLeastAngle ? 0 : at.angle);
    return num_subimages > 0 && PlacedFrame(*this, at).solid(x, y, unrotate);
}

bool CSprite::CollideRectangle(const SpritePlacement& at, const RectF& rectangle) const {
    return PlacedFrame(*this, at).meets(rectangle, [](int64_t, int64_t) { return true; });
}

bool CSprite::CollideEllipse(const SpritePlacement& at, const RectF& bounds) const {
    const Point centre = {(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2};
    const Point radius = {(bounds.right - bounds.left) / 2, (bounds.bottom - bounds.top) / 2};
    return PlacedFrame(*this, at).meets(bounds, [&](float x, float y) {
        const float dx = (x - centre.x) / radius.x;
        const float dy = (y - centre.y) / radius.y;
        return dx * dx + dy * dy <= 1;
    });
}

bool CSprite::CollideLine(const SpritePlacement& at, int x1, int y1, int x2, int y2) const {
    if (x1 == x2 || y1 == y2) {
        return CollideRectangle(at, {std::min<float>(x1, x2), std::min<float>(y1, y2),
                                     std::max<float>(x1, x2), std::max<float>(y1, y2)});
    }
    const PlacedFrame frame(*this, at);
    if (!frame.has_mask()) return true;
    if (num_subimages <= 0) return false;

    const Unrotation unrotate(at.angle);
    if (std::abs(int64_t{x2} - x1) < std::abs(int64_t{y2} - y1)) {
        return any_on_line({y1, x1}, {y2, x2}, at.bbox.top, at.bbox.bottom,
                           [&](float y, float x) { return frame.solid(x, y, unrotate); });
    }
    return any_on_line({x1, y1}, {x2, y2}, at.bbox.left, at.bbox.right,
                       [&](float x, float y) { return frame.solid(x, y, unrotate); });
}

bool CSprite::CollideSprite(const SpritePlacement& at, const CSprite* other,
                            const SpritePlacement& other_at) const {
    const ProfileScope profile(ProfileRegion::PreciseCollision);
    if (!other || !has_area(at) || !has_area(other_at)) return false;

    const PixelArea area = touched(overlap(at.bbox, other_at.bbox));
    const Side a = Side::exact(*this, at);
    const Side b = Side::exact(*other, other_at);
    if (!is_rotated(at) && !is_rotated(other_at)) return unrotated_sides_meet(a, b, area);
    return any_pixel(area, [&](float x, float y) {
        return a.accepts(x + 0.5f, y + 0.5f) && b.accepts(x + 0.5f, y + 0.5f);
    });
}

bool CSprite::CollideSpriteInteger(const SpritePlacement& at, const CSprite* other,
                                   const SpritePlacement& other_at) const {
    const ProfileScope profile(ProfileRegion::PreciseCollision);
    if (!other || !has_area(at) || !has_area(other_at)) return false;
    if (num_subimages <= 0 || other->num_subimages <= 0) return false;

    const PixelArea area = truncated(overlap(at.bbox, other_at.bbox));
    const bool rotated = is_rotated(at) || is_rotated(other_at);
    if (!rotated && !is_scaled(at) && !is_scaled(other_at)) {
        const PlacedFrame a(*this, at);
        const PlacedFrame b(*other, other_at);
        return any_pixel(area,
                         [&](int64_t x, int64_t y) { return a.solid_plain(x, y) && b.solid_plain(x, y); });
    }
    const Side a = Side::integer(*this, at, rotated);
    const Side b = Side::integer(*other, other_at, rotated);
    if (rotated) return any_pixel(area, [&](float x, float y) { return a.accepts(x, y) && b.accepts(x, y); });
    return any_pixel(
        area, [&](float x, float y) { return a.accepts_truncated(x, y) && b.accepts_truncated(x, y); });
}

}  // namespace skl

#include "runtime/skeletons/shape_tests.h"

#include "runtime/world/geometry.h"

namespace skl {
namespace {

constexpr float kUpright = 0.0001f;

// Whether the test holds for some whole point of the box that lies inside a polygon.
template <typename Test>
bool any_point_within(const rig::Bounds& bounds, const RectF& box, Test test) {
    const RectF own = bounds.extents();
    const int right = to_int(std::min(own.right, box.right)),
              bottom = to_int(std::min(own.bottom, box.bottom));
    for (int64_t x = to_int(std::max(own.left, box.left)); x <= right; ++x) {
        for (int64_t y = to_int(std::max(own.top, box.top)); y <= bottom; ++y) {
            const Point point{static_cast<float>(x), static_cast<float>(y)};
            if (test(point) && bounds.containing(point)) return true;
        }
    }
    return false;
}

// From the top left of a picture that is drawn in this pose, with its origin at `origin`.
Point into_picture(Point point, const SpritePose& pose, const Rotation& undo, Point origin) {
    const Point step = undo.apply(point - Point{pose.x, pose.y});
    return Point{step.x / pose.xscale, step.y / pose.yscale} + origin;
}

// In either winding, since a mirror reverses it.
bool convex_holds(std::span<const Point> polygon, Point point) {
    const auto all_on = [&](float side) {
        return !rig::any_edge(polygon,
                              [&](Point a, Point b) { return !(rig::cross(b - a, point - a) * side > 0); });
    };
    return !polygon.empty() && (all_on(1) || all_on(-1));
}

}  // namespace

bool Bounds_CollideRect(const rig::Bounds& bounds, const RectF& rectangle) {
    const std::array<Point, 4> corners = Rect_Corners(rectangle);
    const auto crosses = [&](Point from, Point to) { return bounds.crossed_by(from, to) != nullptr; };
    return crosses(corners[0], corners[2]) || rig::any_edge(corners, crosses);
}

bool Bounds_CollideBounds(const rig::Bounds& bounds, const rig::Bounds& other) {
    return std::ranges::any_of(other.polygons, [&](const rig::Polygon& polygon) {
        return rig::any_edge(polygon.vertices,
                             [&](Point from, Point to) { return bounds.crossed_by(from, to); });
    });
}

bool Bounds_CollideEllipse(const rig::Bounds& bounds, const SpritePose& pose, const RectF& ellipse) {
    const Point centre{(ellipse.left + ellipse.right) / 2, (ellipse.top + ellipse.bottom) / 2};
    const Point radius{(ellipse.right - ellipse.left) / 2, (ellipse.bottom - ellipse.top) / 2};
    const RectF own = bounds.extents();
    const Point origin{pose.x - own.left, pose.y - own.top};
    const Point plain_corner{std::trunc(pose.x - origin.x - 0.5f), std::trunc(pose.y - origin.y - 0.5f)};
    const bool plain = pose.xscale == 1 && pose.yscale == 1 && std::abs(pose.angle) < kUpright;
    const Rotation undo(-pose.angle);
    return any_point_within(bounds, ellipse, [&](Point point) {
        const Point in_circle{(point.x - centre.x) / radius.x, (point.y - centre.y) / radius.y};
        if (Point_Dot(in_circle, in_circle) > 1) return false;
        const Point local = plain ? point - plain_corner : into_picture(point, pose, undo, origin);
        const float x = std::floor(local.x), y = std::floor(local.y);
        return x >= 0 && x < own.right - own.left && y >= 0 && y < own.bottom - own.top;
    });
}

bool Bounds_CollideSpriteMask(const rig::Bounds& bounds, const CSprite& sprite, const RectF& sprite_box,
                              const SpritePose& sprite_pose) {
    if (sprite.num_subimages <= 0) return false;
    const uint8_t* mask = sprite.GetMask(to_int(sprite_pose.image_index));
    const Rotation undo(-sprite_pose.angle);
    const Point origin{static_cast<float>(sprite.xoffset), static_cast<float>(sprite.yoffset)};
    return any_point_within(bounds, sprite_box, [&](Point point) {
        const Point pixel = into_picture(point, sprite_pose, undo, origin);
        const int x = to_int(pixel.x), y = to_int(pixel.y);
        return x >= 0 && x < sprite.width && y >= 0 && y < sprite.height && sprite.MaskBitSet(x, y, mask);
    });
}

bool Slot_Covers(const rig::Skeleton& skeleton, int slot, Point point) {
    const rig::Attachment* attachment = skeleton.slots[slot].attachment;
    if (!attachment) return false;
    std::vector<Point> vertices;
    skeleton.compute_vertices(slot, vertices);
    if (attachment->kind == rig::AttachmentKind::Region ||
        attachment->kind == rig::AttachmentKind::BoundingBox)
        return convex_holds(vertices, point);
    const std::vector<uint16_t>& corners = attachment->triangles;
    for (size_t i = 0; i < corners.size(); i += 3) {
        const Triangle triangle{vertices[corners[i]], vertices[corners[i + 1]], vertices[corners[i + 2]]};
        if (convex_holds(triangle, point)) return true;
    }
    return false;
}

}  // namespace skl

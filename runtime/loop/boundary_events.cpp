// The events of instances that leave the room or a view, or cross its edge.
#include "runtime/core/reports/profile.h"
#include "runtime/data/game_data.h"
#include "runtime/loop/stages.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

constexpr float kSmallestViewAngle = 0.0001f;

using Corners = std::array<Point, 4>;

bool lies_within(const RectF& inner, const RectF& outer) {
    return !(inner.left < outer.left || inner.right > outer.right || inner.top < outer.top ||
             inner.bottom > outer.bottom);
}

// An instance without a sprite and a mask is a point.
RectF extent_of(CInstance& instance) {
    return instance.HasShape() ? instance.Box()
                               : RectF{instance.i_x, instance.i_y, instance.i_x, instance.i_y};
}

// The part of the room that a view shows.
class ShownArea {
public:
    explicit ShownArea(const RectF& upright = {}) : bounds_(upright) {}

    explicit ShownArea(const Corners& corners) : corners_(corners) {
        const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
        const auto [top, bottom] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
        bounds_ = {std::trunc(left), std::trunc(top), std::trunc(right), std::trunc(bottom)};
        // The corners may run either way round, depending on the camera's matrices.
        if (Side(0, corners[2]) > 0) std::reverse(corners_->begin(), corners_->end());
    }

    bool Excludes(const RectF& box) const {
        return !Rect_Meets(box, bounds_) || AnyEdge(box, [](float nearest, float) { return nearest >= 0; });
    }

    bool Excludes(Point point) const {
        const RectF spot{point.x, point.y, point.x, point.y};
        return !Rect_Meets(spot, bounds_) || AnyEdge(spot, [](float side, float) { return side > 0; });
    }

    bool EdgeCrosses(const RectF& box) const {
        if (Excludes(box)) return false;
        if (corners_) return AnyEdge(box, [](float, float furthest) { return furthest > 0; });
        return !(box.left > bounds_.left && box.right < bounds_.right && box.top > bounds_.top &&
                 box.bottom < bounds_.bottom);
    }

private:
    // Negative on the inner side of the edge.
    float Side(size_t edge, Point point) const {
        const Point start = (*corners_)[edge];
        const Point along = (*corners_)[(edge + 1) % corners_->size()] - start;
        return (point.y - start.y) * along.x - (point.x - start.x) * along.y;
    }

    // Whether test(least, greatest) holds for the sides of the box's corners at some edge of a rotated area.
    template <typename Test>
    bool AnyEdge(const RectF& box, Test test) const {
        const Corners c = Rect_Corners(box);
        for (size_t edge = 0; corners_ && edge < corners_->size(); ++edge) {
            const auto [least, greatest] =
                std::minmax({Side(edge, c[0]), Side(edge, c[1]), Side(edge, c[2]), Side(edge, c[3])});
            if (test(least, greatest)) return true;
        }
        return false;
    }

    RectF bounds_;
    std::optional<Corners> corners_;  // of a rotated area
};

ShownArea area_of_camera(int id) {
    if (CCamera* camera = Camera_Get(id); camera && camera->dirty) Camera_Update(*camera);
    CCamera* camera = Camera_Get(id);  // its script may have destroyed it
    if (!camera) return ShownArea();
    Camera_RebuildIfDirty(*camera);
    const Matrix& to_room = camera->inverse_view_projection;
    const Point right{to_room[0], to_room[1]}, up{to_room[4], to_room[5]}, centre{to_room[12], to_room[13]};
    return ShownArea(
        Corners{up - right + centre, right + up + centre, right - up + centre, right * -1 - up + centre});
}

ShownArea area_of(const RoomView& view) {
    if (Data_LayerMode()) return area_of_camera(view.camera_id);
    if (view.angle <= kSmallestViewAngle) {
        return ShownArea(RectF{std::rint(view.x), std::rint(view.y), std::rint(view.x + view.width),
                               std::rint(view.y + view.height)});
    }
    const Point half{view.width / 2, view.height / 2};
    const Rotation turn(-view.angle);
    Corners corners = Rect_Corners({-half.x, -half.y, half.x, half.y});
    for (Point& corner : corners) corner = Point{view.x, view.y} + half + turn.apply(corner);
    return ShownArea(corners);
}

void perform_room_events(const CRoom& room) {
    const RectF bounds{0, 0, static_cast<float>(room.width), static_cast<float>(room.height)};
    ForEachInstanceWithEvent(EventPass(), kEventOther, kOtherOutsideRoom, [&](CInstance& instance) {
        const bool outside = !Rect_Meets(extent_of(instance), bounds);
        if (outside && !instance.HasFlag(InstanceFlag::kOutsideRoom))
            instance.Perform(kEventOther, kOtherOutsideRoom);
        instance.SetFlag(InstanceFlag::kOutsideRoom, outside);
    });
    ForEachInstanceWithEvent(EventPass(), kEventOther, kOtherIntersectBoundary, [&](CInstance& instance) {
        if (!lies_within(extent_of(instance), bounds)) instance.Perform(kEventOther, kOtherIntersectBoundary);
    });
}

using ShownAreas = std::array<std::optional<ShownArea>, kViewCount>;

template <typename Fires>
void perform_view_events(const ShownAreas& areas, int first_subtype, Fires fires) {
    const EventPass pass;
    for (int view = 0; view < kViewCount; ++view) {
        if (!areas[view]) continue;
        ForEachInstanceWithEvent(pass, kEventOther, first_subtype + view, [&](CInstance& instance) {
            if (fires(*areas[view], instance)) instance.Perform(kEventOther, first_subtype + view);
        });
    }
}

}  // namespace

void HandleOther() {
    const ProfileScope profile(ProfileRegion::HandleOther);
    const CRoom& room = *g_World.room;
    perform_room_events(room);
    if (!room.views_enabled) return;

    ShownAreas areas;
    for (int view = 0; view < kViewCount; ++view) {
        if (room.views[view].visible) areas[view] = area_of(room.views[view]);
    }
    perform_view_events(areas, kOtherOutsideView0, [](const ShownArea& area, CInstance& instance) {
        return instance.HasShape() ? area.Excludes(instance.Box())
                                   : area.Excludes(Point{instance.i_x, instance.i_y});
    });
    perform_view_events(areas, kOtherBoundaryView0, [](const ShownArea& area, CInstance& instance) {
        return instance.HasShape() && area.EdgeCrosses(instance.Box());
    });
}

}  // namespace skl

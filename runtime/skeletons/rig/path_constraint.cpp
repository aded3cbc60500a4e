// Bones that line up along a path of Bezier curves.
#include "runtime/skeletons/rig/constraints.h"

namespace skl::rig {
namespace {

// A path as it is posed, measured. An open one runs straight on beyond its ends.
class Route {
public:
    struct Place {
        Point point;
        float heading;
    };

    Route(const Skeleton& skeleton, int slot) {
        const Attachment& path = *skeleton.slots[slot].attachment;
        skeleton.compute_vertices(slot, vertices_, &Bone::in_rig);
        closed_ = path.closed;
        const int curves = path.vertex_count / 3 - (closed_ ? 0 : 1);
        if (!path.constant_speed) {
            distances_.insert(distances_.end(), path.lengths.begin(), path.lengths.begin() + curves);
            return;
        }
        pieces_ = kMeasuredPieces;
        Point from = point_on(0, 0);
        for (int piece = 0; piece < curves * pieces_; ++piece) {
            const Point to =
                point_on(piece / pieces_, static_cast<float>(piece % pieces_ + 1) / kMeasuredPieces);
            distances_.push_back(length() + length_of(to - from));
            from = to;
        }
    }

    float length() const { return distances_.back(); }

    Place at(float distance) const {
        if (closed_ && length() > 0) distance -= std::floor(distance / length()) * length();
        const float within = std::max(std::min(distance, length()), 0.0f);
        int piece = 0;
        while (piece + 2 < std::ssize(distances_) && distances_[piece + 1] < within) ++piece;
        const float size = distances_[piece + 1] - distances_[piece];
        const float part = size > 0 ? (within - distances_[piece]) / size : 0;
        Place place = place_on(piece / pieces_,
                               (static_cast<float>(piece % pieces_) + part) / static_cast<float>(pieces_));
        place.point = place.point + direction_at(place.heading) * (distance - within);
        return place;
    }

private:
    static constexpr int kMeasuredPieces = 16;

    Point control(int curve, int which) const {
        return vertices_[(3 * curve + 1 + which) % vertices_.size()];
    }

    Point point_on(int curve, float t) const {
        return bezier(control(curve, 0), control(curve, 1), control(curve, 2), control(curve, 3), t);
    }

    Place place_on(int curve, float t) const {
        // At the very end, a handle that lies on its knot would give no heading.
        constexpr float kMargin = 0.0001f;
        const float inner = std::clamp(t, kMargin, 1 - kMargin);
        const auto leg = [&](int which) { return control(curve, which + 1) - control(curve, which); };
        return {point_on(curve, t),
                angle_of(mixed(mixed(leg(0), leg(1), inner), mixed(leg(1), leg(2), inner), inner))};
    }

    std::vector<Point> vertices_;
    bool closed_ = false;
    int pieces_ = 1;                   // of each curve
    std::vector<float> distances_{0};  // to the start of each piece, and to the end
};

float length_in_rig(const Skeleton& skeleton, int bone) {
    return skeleton.data().bones[bone].length * length_of(skeleton.bones[bone].in_rig.x_axis);
}

// From each bone to the next.
std::vector<float> gaps_of(const Skeleton& skeleton, const std::vector<int>& bones, const PathRule& rule,
                           float spacing, float route_length) {
    float total = 0;
    for (const int bone : bones) total += length_in_rig(skeleton, bone);
    const auto gap_after = [&](int bone) {
        const float own = skeleton.data().bones[bone].length;
        const float scale = own > 0 ? length_in_rig(skeleton, bone) / own : 1;
        switch (rule.spacing) {
            case PathRule::Spacing::Length: return (own + spacing) * scale;
            case PathRule::Spacing::Fixed: return spacing * scale;
            case PathRule::Spacing::Percent: return spacing * route_length;
            case PathRule::Spacing::Proportional: break;
        }
        return spacing * route_length *
               (total > 0 ? own * scale / total : 1 / static_cast<float>(bones.size()));
    };
    std::vector<float> gaps;
    for (const int bone : bones) gaps.push_back(gap_after(bone));
    return gaps;
}

}  // namespace

void Constraint_Apply(Skeleton& skeleton, const ConstraintData& constraint, const PathRule& rule,
                      const ConstraintValues& values) {
    const Attachment* path = skeleton.slots[constraint.target].attachment;
    if (!path || path->kind != AttachmentKind::Path) return;
    const Route route(skeleton, constraint.target);
    const std::vector<float> gaps = gaps_of(skeleton, constraint.bones, rule, values.spacing, route.length());
    const bool mirrored =
        skeleton.bones[skeleton.data().slots[constraint.target].bone].in_rig.determinant() < 0;

    float distance = values.position * (rule.position == PathRule::Position::Percent ? route.length() : 1);
    Route::Place place = route.at(distance);
    for (size_t i = 0; i < gaps.size(); ++i) {
        const int bone = constraint.bones[i];
        const float length = length_in_rig(skeleton, bone);
        Route::Place next = route.at(distance += gaps[i]);
        const Point chord = next.point - place.point;
        const bool by_tangent = rule.turning == PathRule::Turning::Tangent || gaps[i] == 0;
        const float heading = by_tangent ? place.heading : angle_of(chord);

        Transform moved = Transform::of(skeleton.bones[bone].in_rig);
        moved.x = mixed(moved.x, place.point.x, values.mix_x);
        moved.y = mixed(moved.y, place.point.y, values.mix_y);
        moved.rotation = mixed_angle(moved.rotation, heading + (mirrored ? -rule.rotation : rule.rotation),
                                     values.mix_rotate);
        if (rule.turning == PathRule::Turning::ChainScale && length > 0)
            moved.scale_x *= mixed(1.0f, length_of(chord) / length, values.mix_rotate);
        // The links of a rigid chain hang on each other's tips, which may lie off the path.
        if (rule.turning == PathRule::Turning::Chain && rule.rotation == 0)
            next.point = mixed(next.point, place.point + direction_at(heading) * length, values.mix_rotate);
        skeleton.set_in_rig(bone, moved.affine());
        place = next;
    }
}

}  // namespace skl::rig

// An instance's bounding box, and the exact tests of its mask against shapes and against another instance.
#include "runtime/base/numeric.h"
#include "runtime/core/reports/profile.h"
#include "runtime/data/game_data.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/hooks.h"
#include "runtime/world/instances/instance.h"

namespace skl {
namespace {

bool integer_boxes() { return g_GameData.options.integer_bounding_boxes; }

// How far a box reaches beyond its right and bottom values: against areas, and against points and lines.
float area_reach() { return integer_boxes() ? 1 : 0; }
float point_reach() { return integer_boxes() ? 1 : -0.00001f; }

RectF rounded(const RectF& r) {
    return {std::rint(r.left), std::rint(r.top), std::rint(r.right), std::rint(r.bottom)};
}

RectF grown(const RectF& r, float reach) { return {r.left, r.top, r.right + reach, r.bottom + reach}; }

// The mask's box around the instance's position, scaled but not yet rotated.
RectF local_box(const CInstance& instance, const CSprite& mask) {
    const float xscale = instance.i_imagescalex, yscale = instance.i_imagescaley;
    if (mask.HasNineSlice()) return mask.GetScaledBBox(xscale, yscale);
    const RectF box = Rect_Normalised(mask.bbox);
    const auto x_origin = static_cast<float>(mask.xoffset), y_origin = static_cast<float>(mask.yoffset);
    return {(box.left - x_origin) * xscale, (box.top - y_origin) * yscale,
            (box.right - x_origin + 1) * xscale, (box.bottom - y_origin + 1) * yscale};
}

BoundingBox upright_box(const CInstance& instance, const CSprite& mask) {
    const float x = instance.i_x, y = instance.i_y;
    if (mask.nineslice && mask.HasNineSlice()) {
        const RectF box = local_box(instance, mask);
        return {box.left + x, box.top + y, box.right + x, box.bottom + y};
    }
    const float left = (mask.bbox.left - static_cast<float>(mask.xoffset)) * instance.i_imagescalex + x;
    const float top = (mask.bbox.top - static_cast<float>(mask.yoffset)) * instance.i_imagescaley + y;
    const RectF box =
        Rect_Between(left, top, left + instance.i_imagescalex * (mask.bbox.right - mask.bbox.left + 1),
                     top + instance.i_imagescaley * (mask.bbox.bottom - mask.bbox.top + 1));
    return integer_boxes() ? grown(rounded(box), -1) : box;
}

BoundingBox rotated_box(const CInstance& instance, const CSprite& mask) {
    const RectF local = grown(local_box(instance, mask), mask.HasNineSlice() ? area_reach() : 0);
    const Rotation turn(instance.i_imageangle);
    const auto times = [&](float factor) {
        return Rect_Between(factor * local.left, factor * local.top, factor * local.right,
                            factor * local.bottom);
    };
    const RectF cos = times(turn.cos), sin = times(turn.sin);
    const RectF box{instance.i_x + cos.left + sin.top, instance.i_y + cos.top - sin.right,
                    instance.i_x + cos.right + sin.bottom, instance.i_y + cos.bottom - sin.left};
    return integer_boxes() ? grown(rounded(box), -1) : box;
}

bool shape_misses(const RectF& bounds, const BoundingBox& box, float reach) {
    return bounds.left >= box.right + reach || box.left > bounds.right || bounds.top >= box.bottom + reach ||
           box.top > bounds.bottom;
}

bool boxes_overlap(const BoundingBox& a, const BoundingBox& b, float reach) {
    return b.left < a.right + reach && a.left < b.right + reach && b.top < a.bottom + reach &&
           a.top < b.bottom + reach;
}

// For two rectangles that overlap. Exact boxes must share the centre of a pixel.
bool overlap_counts(const RectF& a, const RectF& b) {
    const auto spans_centre = [](float low, float high) {
        return std::floor(low + 0.5f) != std::floor(high + 0.5f);
    };
    return integer_boxes() || (spans_centre(std::max(a.left, b.left), std::min(a.right, b.right)) &&
                               spans_centre(std::max(a.top, b.top), std::min(a.bottom, b.bottom)));
}

bool ellipse_holds_a_corner(const RectF& bounds, const BoundingBox& box) {
    const Point centre{(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2};
    const Point radii{(bounds.right - bounds.left) / 2, (bounds.bottom - bounds.top) / 2};
    const std::array<Point, 4> corners = Rect_Corners(box);
    return std::any_of(corners.begin(), corners.end(), [&](Point corner) {
        const Point unit{(corner.x - centre.x) / radii.x, (corner.y - centre.y) / radii.y};
        return Point_Dot(unit, unit) <= 1;
    });
}

// Null for an instance that collides with nothing.
const CSprite* usable_mask(const CInstance& instance) {
    const CSprite* mask = instance.HasFlag(InstanceFlag::kGone) ? nullptr : instance.MaskSprite();
    return mask && mask->num_subimages > 0 ? mask : nullptr;
}

SpritePlacement placement_of(const CInstance& instance) {
    return {to_int(instance.i_imageindex), instance.i_bbox,        instance.i_x,         instance.i_y,
            instance.i_imagescalex,        instance.i_imagescaley, instance.i_imageangle};
}

}  // namespace

void CInstance::ComputeBoundingBox(bool update_tree) {
    const ProfileScope profile(ProfileRegion::Compute_BoundingBox);
    const CSprite* mask = MaskSprite();
    if (!mask)
        i_bbox = {i_x, i_y, i_x, i_y};
    else
        i_bbox = i_imageangle == 0 ? upright_box(*this, *mask) : rotated_box(*this, *mask);
    SetFlag(InstanceFlag::kPrecise, mask && mask->use_mask);
    ClearFlag(InstanceFlag::kBoxStale);
    if (update_tree) UpdateCollisionTree();
}

bool CInstance::TakeBoxFromSkeleton() {
    SkeletonAnimation* skeleton = m_pSkeletonAnim ? GetSkeletonAnimation() : nullptr;
    const std::optional<BoundingBox> box = skeleton ? skeleton->GetBoundingBox(*this) : std::nullopt;
    if (!box) return false;
    i_bbox = *box;
    ClearFlag(InstanceFlag::kBoxStale);
    SetFlag(InstanceFlag::kPrecise);
    return true;
}

void CInstance::RefreshBox() {
    if (!m_pSkeletonAnim || !TakeBoxFromSkeleton()) Box();
}

RotatedQuad CInstance::GetRotatedQuad() const {
    const CSprite* mask = MaskSprite();
    RotatedQuad quad{Rect_Corners(mask ? local_box(*this, *mask) : RectF{})};
    const Rotation turn(i_imageangle);
    for (Point& corner : quad.corners) corner = Point{i_x - 0.5f, i_y - 0.5f} + turn.apply(corner);
    return quad;
}

bool CInstance::CollisionPoint(float x, float y, bool precise) {
    RefreshBox();
    if (shape_misses({x, y, x, y}, i_bbox, point_reach())) return false;
    const CSprite* mask = usable_mask(*this);
    if (!mask || (mask->rotated_bounds && !GetRotatedQuad().ContainsPoint({x, y}))) return false;
    if (!precise || !mask->use_mask) return true;
    if (m_pSkeletonAnim) return m_pSkeletonAnim->CollidePoint(*this, {x, y});
    return mask->CollidePoint(placement_of(*this), round_to_int(x), round_to_int(y));
}

bool CInstance::CollisionRectangle(float x1, float y1, float x2, float y2, bool precise) {
    RefreshBox();
    const RectF area = Rect_Between(x1, y1, x2, y2);
    if (shape_misses(area, i_bbox, area_reach())) return false;
    const CSprite* mask = usable_mask(*this);
    if (!mask) return false;
    if (mask->rotated_bounds &&
        !GetRotatedQuad().IntersectsQuad({{{{x1, y1}, {x2, y1}, {x1, y2}, {x2, y2}}}}))
        return false;
    if (!precise || !HasFlag(InstanceFlag::kPrecise)) return overlap_counts(area, i_bbox);
    const RectF pixels = integer_boxes() ? rounded(area) : area;
    if (m_pSkeletonAnim) return m_pSkeletonAnim->CollideRectangle(*this, pixels);
    return mask->CollideRectangle(placement_of(*this), pixels);
}

bool CInstance::CollisionEllipse(float x1, float y1, float x2, float y2, bool precise) {
    RefreshBox();
    const RectF bounds = Rect_Between(x1, y1, x2, y2);
    if (shape_misses(bounds, i_bbox, point_reach())) return false;
    const RectF pixels = rounded(bounds);
    if (pixels.left == pixels.right || pixels.top == pixels.bottom)
        return CollisionRectangle(x1, y1, x2, y2, precise);

    const Point centre{(x1 + x2) / 2, (y1 + y2) / 2};
    const bool off_a_corner = (centre.x < i_bbox.left || centre.x > i_bbox.right) &&
                              (centre.y < i_bbox.top || centre.y > i_bbox.bottom);
    if (off_a_corner && !ellipse_holds_a_corner(pixels, i_bbox)) return false;
    const CSprite* mask = usable_mask(*this);
    if (!mask) return false;
    if (mask->rotated_bounds &&
        !GetRotatedQuad().IntersectsEllipse(centre, std::abs(x1 - x2) / 2, std::abs(y1 - y2) / 2))
        return false;
    if (!precise || !HasFlag(InstanceFlag::kPrecise)) return true;
    if (m_pSkeletonAnim) return m_pSkeletonAnim->CollideEllipse(*this, pixels);
    return mask->CollideEllipse(placement_of(*this), pixels);
}

bool CInstance::CollisionLine(float x1, float y1, float x2, float y2, bool precise) {
    RefreshBox();
    const std::optional<Segment> line = Segment_Clip({{x1, y1}, {x2, y2}}, grown(i_bbox, point_reach()));
    const CSprite* mask = line ? usable_mask(*this) : nullptr;
    if (!mask || (mask->rotated_bounds && !GetRotatedQuad().IntersectsSegment(*line))) return false;
    if (!precise || !HasFlag(InstanceFlag::kPrecise)) return true;
    if (m_pSkeletonAnim) return m_pSkeletonAnim->CollideLine(*this, line->from, line->to);
    return mask->CollideLine(placement_of(*this), round_to_int(line->from.x), round_to_int(line->from.y),
                             round_to_int(line->to.x), round_to_int(line->to.y));
}

bool CInstance::CollisionInstance(CInstance& other, bool recompute_boxes) {
    const ProfileScope profile(ProfileRegion::Collision_Instance);
    if (&other == this || HasFlag(InstanceFlag::kGone) || other.HasFlag(InstanceFlag::kGone)) return false;
    if (m_pSkeletonAnim && i_maskindex < 0) return CollisionSkeleton(other, true);
    if (other.m_pSkeletonAnim && other.i_maskindex < 0) return other.CollisionSkeleton(*this, true);
    if (recompute_boxes) {
        other.Box();
        Box();
    }
    if (!boxes_overlap(i_bbox, other.i_bbox, area_reach())) return false;

    const CSprite* mask = usable_mask(*this);
    const CSprite* other_mask = usable_mask(other);
    if (!mask || !other_mask) return false;
    const bool precise = mask->use_mask || other_mask->use_mask;
    const bool rotated = mask->rotated_bounds || other_mask->rotated_bounds ||
                         (precise && (i_imageangle != 0 || other.i_imageangle != 0));
    if (rotated && !GetRotatedQuad().IntersectsQuad(other.GetRotatedQuad())) return false;
    if (!precise) return overlap_counts(i_bbox, other.i_bbox);
    const auto test = integer_boxes() ? &CSprite::CollideSpriteInteger : &CSprite::CollideSprite;
    return (mask->*test)(placement_of(*this), other_mask, placement_of(other));
}

bool CInstance::CollisionSkeleton(CInstance& other, bool precise) {
    other.RefreshBox();
    RefreshBox();
    const CSprite* other_mask =
        boxes_overlap(i_bbox, other.i_bbox, point_reach()) ? usable_mask(other) : nullptr;
    if (!other_mask || !m_pSkeletonAnim) return false;
    const CSprite* sprite = Sprite_Get(i_spriteindex);
    if (!precise || !((sprite && sprite->use_mask) || other_mask->use_mask)) return true;
    return m_pSkeletonAnim->CollideInstance(*this, other);
}

}  // namespace skl

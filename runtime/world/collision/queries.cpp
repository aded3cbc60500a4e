#include "runtime/world/collision/queries.h"

#include "runtime/base/merge_sort.h"
#include "runtime/data/game_data.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/collision/rtree.h"

namespace skl {
namespace {

constexpr float kNoDistance = 1000000;

// Gathers the instances of the target that pass hits(CInstance&), from a walk or from the tree.
template <typename Hits>
class Query {
public:
    Query(int target, const CInstance* except, InstanceVector* list, Hits hits)
        : target_(target), except_(except), list_(list), hits_(hits) {}

    CInstance* Walk() {
        if (target_ >= kFirstInstanceId) {
            if (CInstance* instance = Instance_FindById(target_)) Offer(*instance);
        } else if (const InstanceList* instances = Instance_ListOf(target_)) {
            for (CInstance* instance : *instances) {
                if (!Offer(*instance)) break;
            }
        }
        return found_;
    }

    CInstance* Search(const RTree& tree, RectF area) {
        // An integer box covers the whole of its last pixel, where its entry ends at that pixel's start.
        if (g_GameData.options.integer_bounding_boxes)
            area = {area.left - 1, area.top - 1, area.right, area.bottom};
        tree.Search(area, [this](CInstance& entry) { return OfferEntry(entry); });
        return OfferPostponed();
    }

    CInstance* Search(const RTree& tree, const Segment& segment) {
        tree.SearchSegment(segment, [this](CInstance& entry) { return OfferEntry(entry); });
        return OfferPostponed();
    }

    template <typename Shape>
    CInstance* WalkOrSearch(const Shape& shape) {
        const QueryMode mode = Instance_PrepareCollisionQuery(target_);
        if (mode == QueryMode::Nothing) return nullptr;
        return mode == QueryMode::Walk ? Walk() : Search(Instance_FlushCollisionUpdates(), shape);
    }

private:
    // Both give false once the query is answered.
    bool Offer(CInstance& instance) {
        if (&instance == except_ || !instance.IsAlive() || !hits_(instance)) return true;
        if (list_)
            list_->push_back(&instance);
        else
            found_ = &instance;
        return list_ != nullptr;
    }
    bool OfferEntry(CInstance& entry) {
        if (!Instance_Matches(entry, target_)) return true;
        // Testing a skeleton can perform events, whose code must not change the tree under the search.
        if (postponed_.empty() && !entry.m_pSkeletonAnim && !(except_ && except_->m_pSkeletonAnim))
            return Offer(entry);
        postponed_.push_back(&entry);
        return true;
    }

    CInstance* OfferPostponed() {
        for (CInstance* instance : postponed_) {
            if (!Offer(*instance)) break;
        }
        return found_;
    }

    const int target_;
    const CInstance* const except_;
    InstanceVector* const list_;
    Hits hits_;
    CInstance* found_ = nullptr;
    InstanceVector postponed_;
};

// Stands an instance at another place for a test. The tree never hears of it.
class [[nodiscard]] TrialPlacement {
public:
    TrialPlacement(CInstance& instance, float x, float y)
        : x_(instance.i_x, x),
          y_(instance.i_y, y),
          box_(instance.i_bbox, {}),
          flags_(instance.m_Instflags, instance.m_Instflags) {
        if (!instance.TakeBoxFromSkeleton()) instance.ComputeBoundingBox(false);
    }

private:
    ScopedValue<float> x_, y_;
    ScopedValue<BoundingBox> box_;
    ScopedValue<uint32_t> flags_;
};

CInstance* meet_at(CInstance& self, Point place, QueryMode mode, int target, bool only_solid,
                   InstanceVector* list) {
    if (mode == QueryMode::Nothing) return nullptr;
    Query query(target, &self, list, [&](CInstance& other) {
        return (!only_solid || other.HasFlag(InstanceFlag::kSolid)) && other.CollisionInstance(self, true);
    });
    const RTree* tree = mode == QueryMode::Tree ? &Instance_FlushCollisionUpdates() : nullptr;
    const TrialPlacement trial(self, place.x, place.y);
    return tree ? query.Search(*tree, Rect_Normalised(self.i_bbox)) : query.Walk();
}

template <typename Real>
Real gap_between(Real low, Real high, Real other_low, Real other_high) {
    return other_low > high ? other_low - high : low > other_high ? other_high - low : 0;
}

}  // namespace

CInstance* Command_CollisionPoint(float x, float y, int target, bool precise, const CInstance* except,
                                  InstanceVector* list) {
    const auto hits = [&](CInstance& instance) { return instance.CollisionPoint(x, y, precise); };
    return Query(target, except, list, hits).Walk();
}

CInstance* Command_CollisionEllipse(float x1, float y1, float x2, float y2, int target, bool precise,
                                    const CInstance* except, InstanceVector* list) {
    const auto hits = [&](CInstance& instance) { return instance.CollisionEllipse(x1, y1, x2, y2, precise); };
    return Query(target, except, list, hits).Walk();
}

CInstance* Command_CollisionRectangle(float x1, float y1, float x2, float y2, int target, bool precise,
                                      const CInstance* except, InstanceVector* list) {
    const auto hits = [&](CInstance& instance) {
        return instance.CollisionRectangle(x1, y1, x2, y2, precise);
    };
    return Query(target, except, list, hits).WalkOrSearch(Rect_Between(x1, y1, x2, y2));
}

CInstance* Command_CollisionLine(float x1, float y1, float x2, float y2, int target, bool precise,
                                 const CInstance* except, InstanceVector* list) {
    const auto hits = [&](CInstance& instance) { return instance.CollisionLine(x1, y1, x2, y2, precise); };
    return Query(target, except, list, hits).WalkOrSearch(Segment{{x1, y1}, {x2, y2}});
}

bool Position_Meeting(float x, float y, int target) {
    const auto hits = [&](CInstance& instance) { return instance.CollisionPoint(x, y, true); };
    return Query(target, nullptr, nullptr, hits).WalkOrSearch(RectF{x, y, x, y}) != nullptr;
}

CInstance* Command_InstancePlace(CInstance& self, float x, float y, int target, InstanceVector* list) {
    return meet_at(self, {x, y}, Instance_PrepareCollisionQuery(target), target, false, list);
}

bool Command_PlaceFree(CInstance& self, float x, float y) {
    // Solid instances are always in the tree, except the managed ones of a rollback game.
    const QueryMode mode = g_World.rollback.game_open ? QueryMode::Walk : QueryMode::Tree;
    return meet_at(self, {x, y}, mode, kAll, true, nullptr) == nullptr;
}

void Instance_SortByDistance(InstanceVector& instances, float x, float y) {
    const auto distance = [&](const CInstance* instance) {
        return Point_SquaredDistance({instance->i_x, instance->i_y}, {x, y});
    };
    merge_sort(instances, [&](const CInstance* a, const CInstance* b) { return distance(a) > distance(b); });
}

float Instance_BBoxDistance(CInstance& a, CInstance& b) {
    if (&a == &b) return kNoDistance;
    const BoundingBox &from = a.Box(), &to = b.Box();
    const Point gap{gap_between(from.left, from.right, to.left, to.right),
                    gap_between(from.top, from.bottom, to.top, to.bottom)};
    return std::sqrt(Point_Dot(gap, gap));
}

float Instance_DistanceToObject(CInstance& self, int target) {
    float least = kNoDistance;
    for (InstanceIterator instances(target); CInstance* instance = instances.NextAlive();)
        least = std::min(least, Instance_BBoxDistance(self, *instance));
    return least;
}

double Instance_DistanceToPoint(CInstance& self, double x, double y) {
    const BoundingBox& box = self.Box();
    const double dx = gap_between<double>(box.left, box.right, x, x);
    const double dy = gap_between<double>(box.top, box.bottom, y, y);
    return std::sqrt(dx * dx + dy * dy);
}

}  // namespace skl

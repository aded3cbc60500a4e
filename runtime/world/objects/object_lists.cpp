#include "runtime/world/objects/object_lists.h"

#include <algorithm>

#include "runtime/core/reports/console.h"
#include "runtime/data/game_data.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr int kSubtypeCount = 256;
constexpr uint64_t kFeatureCollisionPairs = uint64_t{1} << 57;

// By event type, the last subtype that is listed.
constexpr int kLastListed[kEventTypeCount] = {0, 0, 12, 16, -1, 255, 128, 128, 77, 255, 255, -1, -1, 128, 0};

struct ObjectLists {
    std::array<std::array<std::vector<int>, kSubtypeCount>, kEventTypeCount> by_event;
    std::vector<std::pair<int, int>> collision_pairs;
    const std::vector<int> none{};
} g_lists;

bool is_listed(int type, int subtype) {
    return type >= 0 && type < kEventTypeCount && subtype >= 0 && subtype <= kLastListed[type];
}

bool needs_collision_pairs() {
    const auto& objects = g_Objects.slots;
    return (g_GameData.header.feature_flags & kFeatureCollisionPairs) ||
           std::any_of(objects.begin(), objects.end(), [](const auto& object) {
               return object && (object->HasFlag(ObjectFlag::kManaged) || object->physics.enabled);
           });
}

void add_partner(CObjectDef& object, const CObjectDef& partner) {
    object.flags |= ObjectFlag::kHasCollisionEvents;
    object.collision_partners.resize(Object_Count());
    object.collision_partners[partner.index] = true;
}

// Whether the object has any Collision event.
bool add_collisions_of(CObjectDef& object, bool keep_pairs) {
    bool any = false;
    for (const auto& entry : object.events) {
        if (Event_TypeOf(entry.first) != kEventCollision) continue;
        any = true;
        object.flags |= ObjectFlag::kHasCollisionEvents;
        CObjectDef* partner = Object_Get(Event_SubtypeOf(entry.first));
        if (!partner || object.CollidesWith(*partner)) continue;
        add_partner(object, *partner);
        add_partner(*partner, object);
        if (keep_pairs) g_lists.collision_pairs.push_back(std::minmax(object.index, partner->index));
    }
    return any;
}

void CreateColPairs() {
    const int64_t start = Timing_GetMicroseconds();
    const bool keep_pairs = needs_collision_pairs();
    int colliding_objects = 0;
    for (const auto& object : g_Objects.slots) {
        if (object && add_collisions_of(*object, keep_pairs) && keep_pairs) ++colliding_objects;
    }
    std::sort(g_lists.collision_pairs.begin(), g_lists.collision_pairs.end());

    const long long elapsed = Timing_GetMicroseconds() - start;
    g_ReleaseConsole.Output(
        "CreateColPairs took %lfs %lld usecs for %d object types obj_col_numb=%d physobjcount=%d resizes %d "
        "final size %d\n",
        static_cast<double>(elapsed / 1000) / 1000.0, elapsed, Object_Count(), 0, colliding_objects, 0,
        static_cast<int>(g_lists.collision_pairs.size()));
}

}  // namespace

void ObjectLists_Build() {
    ObjectLists_Free();
    for (const auto& object : g_Objects.slots) {
        if (!object) continue;
        object->collision_partners.clear();
        object->has_animation_end = Object_HasEvent(object.get(), kEventOther, kOtherAnimationEnd);
        for (const auto& entry : object->events) {
            const int type = Event_TypeOf(entry.first);
            const int subtype = Event_SubtypeOf(entry.first);
            if (is_listed(type, subtype)) g_lists.by_event[type][subtype].push_back(object->index);
        }
    }
    CreateColPairs();
}

void ObjectLists_Free() {
    for (auto& row : g_lists.by_event) {
        for (std::vector<int>& objects : row) objects.clear();
    }
    g_lists.collision_pairs.clear();
}

const std::vector<int>& ObjectLists_Get(int type, int subtype) {
    return is_listed(type, subtype) ? g_lists.by_event[type][subtype] : g_lists.none;
}

const std::vector<std::pair<int, int>>& ObjectLists_CollisionPairs() { return g_lists.collision_pairs; }

}  // namespace skl

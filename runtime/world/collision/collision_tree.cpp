// Setters only queue an instance. Its box and its entry are worked out once, before the tree is next used.
#include "runtime/world/collision/collision_tree.h"

#include "runtime/sprites/sprite.h"
#include "runtime/world/collision/rtree.h"
#include "runtime/world/hooks.h"
#include "runtime/world/instances/targets.h"
#include "runtime/world/objects/object_table.h"

namespace skl {
namespace {

struct CollisionState {
    RTree tree;
    InstanceList stale;       // their entries must move
    InstanceList candidates;  // the next collision stage looks for their partners
    uint32_t pass = 0;
    bool exclude_managed = false;
} g_collision;

// Not so while it is a template, sits in a room that was left, or has been removed.
bool is_in_play(const CInstance& instance) {
    return instance.IsListed() || instance.m_roomLink.list() == &World_InactiveInstances();
}

// It neither enters the tree nor searches it: a pass of its own finds its partners, and only once.
bool is_left_to_rollback(const CInstance& instance) {
    return instance.HasFlag(InstanceFlag::kManaged) &&
           (g_World.rollback.game_open || g_collision.exclude_managed);
}

bool is_eligible(const CInstance& instance) {
    return instance.WantsCollisionTree() && !is_left_to_rollback(instance) && is_in_play(instance);
}

void insert_for_query(CInstance& instance) {
    if (instance.m_treeLeaf || !instance.IsAlive() || !instance.HasShape()) return;
    if (instance.HasFlag(InstanceFlag::kBoxStale)) instance.ComputeBoundingBox(false);
    instance.UpdateCollisionTree();
}

void track_all_objects() {
    g_Objects.track_all = true;
    for (const auto& object : g_Objects.slots) {
        if (!object || object->HasFlag(ObjectFlag::kInCollisionTree)) continue;
        object->flags |= ObjectFlag::kTracked;
        for (CInstance* instance : object->instances) insert_for_query(*instance);
    }
    for (const PendingList* pending : {&g_World.object_changes, &g_World.activation_changes}) {
        for (CInstance* instance : pending->items()) insert_for_query(*instance);
    }
}

void track(CObjectDef& object) {
    object.MarkTracked();
    for (InstanceIterator instances(object.index); CInstance* instance = instances.Next();)
        insert_for_query(*instance);
}

// Its mask may change with its frame while it stands still.
bool has_animated_mask(const CInstance& instance) {
    const CSprite* mask = instance.HasFlag(InstanceFlag::kPrecise) ? instance.MaskSprite() : nullptr;
    return mask && mask->num_subimages > 1;
}

}  // namespace

void CInstance::EnterCollisionQueues() {
    if (!is_in_play(*this)) return;
    g_collision.stale.push_front(m_treeUpdateLink);
    if (m_pObject->HasFlag(ObjectFlag::kHasCollisionEvents)) Instance_KeepCollisionCandidate(*this);
}

void CInstance::UpdateCollisionTree() {
    if ((!m_treeLeaf && !IsAlive()) || !is_eligible(*this)) return;
    g_collision.tree.Remove(*this);
    g_collision.tree.Insert(Rect_Normalised(i_bbox), *this);
}

void CInstance::AddToCollisionTree() {
    ComputeBoundingBox(true);
    if (m_pObject && m_pObject->HasFlag(ObjectFlag::kHasCollisionEvents))
        Instance_KeepCollisionCandidate(*this);
}

void CInstance::RemoveFromCollisionTree() {
    g_collision.tree.Remove(*this);
    m_treeUpdateLink.unlink();
    m_collisionEventLink.unlink();
}

const RTree& Instance_FlushCollisionUpdates() {
    while (CInstance* instance = g_collision.stale.pop_front()) {
        if (!instance->IsAlive()) continue;
        if (!instance->m_pSkeletonAnim || !instance->TakeBoxFromSkeleton())
            instance->ComputeBoundingBox(false);
        instance->UpdateCollisionTree();
    }
    return g_collision.tree;
}

QueryMode Instance_PrepareCollisionQuery(int target) {
    if (target >= kFirstInstanceId) return QueryMode::Walk;
    if (target == kAll) {
        if (!g_Objects.track_all) track_all_objects();
        return QueryMode::Tree;
    }
    CObjectDef* object = Object_Get(target);
    if (!object) return QueryMode::Nothing;
    if (g_World.rollback.game_open && object->HasFlag(ObjectFlag::kManaged)) return QueryMode::Walk;

    const int count = object->instances_with_children.size();
    if (count == 0) return QueryMode::Nothing;
    if (count < g_collision.tree.root().level) return QueryMode::Walk;
    if (!object->HasFlag(ObjectFlag::kInCollisionTree)) track(*object);
    return QueryMode::Tree;
}

void Instance_ResetCollisionTree() {
    g_collision.tree.Clear();
    g_collision.stale.clear();
    g_collision.candidates.clear();
}

void Instance_RebuildCollisionTree(bool reset_tracking) {
    Instance_ResetCollisionTree();
    if (reset_tracking) {
        g_Objects.track_all = false;
        for (const auto& object : g_Objects.slots) {
            if (object) object->flags &= ~ObjectFlag::kTracked;
        }
    }
    for (CInstance* instance : World_ActiveInstances()) {
        instance->InvalidateBox();
        if (instance->IsAlive()) instance->ComputeBoundingBox(true);
    }
}

void Instance_ExcludeManagedFromCollision() {
    g_collision.exclude_managed = true;
    Instance_RebuildCollisionTree(true);
}

void Instance_IncludeManagedInCollision() {
    g_collision.exclude_managed = false;
    Instance_RebuildCollisionTree(true);
}

void Instance_KeepCollisionCandidate(CInstance& instance) {
    g_collision.candidates.push_front(instance.m_collisionEventLink);
}

std::vector<CollisionPair> Instance_FindCollisionPairs() {
    const RTree& tree = Instance_FlushCollisionUpdates();
    const uint32_t pass = g_collision.pass++;
    std::vector<CollisionPair> pairs;
    InstanceVector animated;
    while (CInstance* instance = g_collision.candidates.pop_front()) {
        if (!instance->IsAlive() || !instance->m_pObject || is_left_to_rollback(*instance)) continue;
        // The stamp keeps it from pairing with itself, and its partners from finding the pair a second time.
        instance->m_collisionStamp = pass;
        tree.Search(Rect_Normalised(instance->i_bbox), [&](CInstance& found) {
            if (found.m_collisionStamp != pass && found.m_pObject &&
                instance->m_pObject->CollidesWith(*found.m_pObject))
                pairs.push_back({instance, &found});
            return true;
        });
        if (has_animated_mask(*instance)) animated.push_back(instance);
    }
    for (CInstance* instance : animated) Instance_KeepCollisionCandidate(*instance);
    return pairs;
}

}  // namespace skl

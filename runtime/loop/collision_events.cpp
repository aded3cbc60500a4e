// The collision stage: performs the Collision events, and keeps solid instances from passing into others.
#include "runtime/core/reports/profile.h"
#include "runtime/loop/stages.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/objects/perform.h"

namespace skl {
namespace {

bool either_has(const CInstance& a, const CInstance& b, uint32_t flag) {
    return a.HasFlag(flag) || b.HasFlag(flag);
}

void step_back(CInstance& a, CInstance& b) {
    for (CInstance* instance : {&a, &b}) {
        instance->SetPosition(instance->i_xprevious, instance->i_yprevious);
        if (instance->pPath) instance->SetPathPosition(instance->pPath->i_pathpositionprevious);
    }
}

// The second event runs even when the first has destroyed either of the two.
void Collision_HandlePair(CInstance& a, CInstance& b) {
    if (either_has(a, b, InstanceFlag::kSolid)) step_back(a, b);
    PerformEventSafe(&a, &b, kEventCollision, b.i_objectindex);
    PerformEventSafe(&b, &a, kEventCollision, a.i_objectindex);
    if (!either_has(a, b, InstanceFlag::kSolid)) return;

    // The events may have turned them, so the step is taken again.
    for (CInstance* instance : {&a, &b}) {
        instance->AdvancePath();
        instance->SetPosition(instance->i_x + instance->i_hspeed, instance->i_y + instance->i_vspeed);
    }
    if (a.CollisionInstance(b, true)) step_back(a, b);
}

// A rollback game needs an order that does not depend on the tree's history.
void collide_managed(const EventPass& pass, const CObjectDef& first, const CObjectDef& second) {
    for (CInstance* a : first.instances) {
        for (CInstance* b : second.instances) {
            if (pass.Includes(*a) && pass.Includes(*b) && a->CollisionInstance(*b, true))
                Collision_HandlePair(*a, *b);
        }
    }
}

}  // namespace

void HandleCollision() {
    const ProfileScope profile(ProfileRegion::HandleCollision);
    const EventPass pass;
    for (const auto [a, b] : Instance_FindCollisionPairs()) {
        if (either_has(*a, *b, InstanceFlag::kDeactivated) || !a->CollisionInstance(*b, false)) continue;
        // So that two that rest against each other meet again in the next step.
        Instance_KeepCollisionCandidate(*b);
        Collision_HandlePair(*a, *b);
    }

    if (!g_World.rollback.game_open) return;
    for (const auto& [first_index, second_index] : std::vector(ObjectLists_CollisionPairs())) {
        const CObjectDef* first = Object_Get(first_index);
        const CObjectDef* second = Object_Get(second_index);
        if (first && second && ((first->flags | second->flags) & ObjectFlag::kManaged))
            collide_managed(pass, *first, *second);
    }
}

}  // namespace skl

// An instance's life cycle: its object, activation, copying and destruction.
#include "runtime/core/collector/gc.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/view.h"
#include "runtime/world/hooks.h"
#include "runtime/world/instances/instance_fields.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr char kPrototypeName[] = "[[Instance]]";

}  // namespace

CInstance::CInstance(float x, float y, int id, int object_index, bool add_to_object_lists)
    : ZVObjectBase(ObjectKind::Instance),
      i_id(id),
      m_creationStamp(g_World.event_stage),
      i_x(x),
      i_y(y),
      i_xprevious(x),
      i_yprevious(y),
      i_xstart(x),
      i_ystart(y) {
    prototype = Prototype_Shared(kPrototypeName, kPrototypeName, [](ZVObjectBase&) {});
    timer.fill(-1);
    SetObjectIndex(object_index, add_to_object_lists);
}

CInstance::~CInstance() = default;

void CInstance::Trace(Tracer& tracer) const { tracer.mark(m_pOwner); }

void CInstance::PreRelease() {
    Unlink();
    m_roomLink.unlink();
    m_pSkeletonAnim.reset();
}

void CInstance::PutAway() {
    Run_RemoveFromPendingLists(this);
    RemoveFromCollisionTree();
    Object_RemoveInstance(this);
}

void CInstance::Unlink() {
    PutAway();
    DestroyPhysicsBody();
}

void CInstance::SetObjectIndex(int object_index, bool add_to_object_lists) {
    i_objectindex = object_index == -1 ? 0 : object_index;
    m_pObject = Object_Get(object_index);
    Object_AddInstance(add_to_object_lists ? m_pObject : nullptr, this);
    if (!m_pObject) return;
    i_depth = static_cast<float>(m_pObject->depth);
    SetFlag(InstanceFlag::kManaged, m_pObject->HasFlag(ObjectFlag::kManaged));
    AdoptObjectDefaults();
}

void CInstance::ChangeObject(int object_index) {
    g_World.object_changes.add(*this);
    SetFlag(InstanceFlag::kObjectChangePending);
    i_objectindex = object_index;
    m_pObject = Object_Get(object_index);
    if (!m_pObject) return;
    if (!Data_LayerMode()) ChangeDepth(static_cast<float>(m_pObject->depth));
    AdoptObjectDefaults();
    m_pStoredBody = nullptr;
    // One that waits in a persistent room gets its body when the room is entered.
    RecreatePhysicsBody(Instance_FindById(i_id) == this ? g_World.room : nullptr);
}

void CInstance::AdoptObjectDefaults() {
    i_maskindex = m_pObject->mask;
    SetSolid(m_pObject->HasFlag(ObjectFlag::kSolid));
    SetFlag(InstanceFlag::kVisible, m_pObject->HasFlag(ObjectFlag::kVisible));
    SetFlag(InstanceFlag::kPersistent, m_pObject->HasFlag(ObjectFlag::kPersistent));
    SetSpriteIndex(m_pObject->sprite);
    InvalidateBox();
}

void CInstance::ApplyPendingObjectChange() {
    ClearFlag(InstanceFlag::kObjectChangePending);
    // A deactivated instance is in no object's lists, and joins those of the new one when it is activated.
    if (IsListed()) Object_AddInstance(m_pObject, this);
}

void CInstance::SetSolid(bool solid) {
    SetFlag(InstanceFlag::kSolid, solid);
    if (solid)
        InvalidateBox();
    else if (!WantsCollisionTree())
        RemoveFromCollisionTree();
}

void CInstance::ChangeDepth(float depth) {
    i_depth = depth;
    g_World.depth_changes.add(*this);
}

void CInstance::Activate() {
    if (HasFlag(InstanceFlag::kInInactiveList)) g_World.activation_changes.add(*this);
    SetDeactivated(false);
}

void CInstance::Deactivate() {
    if (!HasFlag(InstanceFlag::kInInactiveList)) g_World.activation_changes.add(*this);
    SetDeactivated(true);
}

void CInstance::SetDeactivated(bool deactivated) {
    if (!deactivated && HasFlag(InstanceFlag::kDeactivated)) QueueCollisionUpdate();
    SetFlag(InstanceFlag::kDeactivated, deactivated);
}

void CInstance::Perform(int type, int subtype) { PerformEventSafe(this, this, type, subtype); }

void CInstance::Destroy() { Retire(true); }
void CInstance::DestroyWithoutEvent() { Retire(false); }

void CInstance::Retire(bool destroy_event) {
    if (HasFlag(InstanceFlag::kDestroyPerformed)) return;
    SetFlag(InstanceFlag::kDestroyPerformed);
    if (destroy_event) Perform(kEventDestroy);
    Perform(kEventCleanUp);
    SetFlag(InstanceFlag::kDestroyed);
    ++g_World.dead_count;
}

void CInstance::TakeFlags(uint32_t flags) {
    constexpr uint32_t kWhereItIsHeld = InstanceFlag::kOnLayer | InstanceFlag::kInCollisionTree |
                                        InstanceFlag::kObjectChangePending | InstanceFlag::kInInactiveList |
                                        InstanceFlag::kHeldBySequence;
    m_Instflags = (flags & ~kWhereItIsHeld) | (m_Instflags & kWhereItIsHeld);
}

void CInstance::CopyFrom(const CInstance& source, bool add_to_object_lists) {
    if (&source == this) return;
    const auto copy = [](const char*, auto& field, const auto& of_source) { field = of_source; };
    Instance_VisitSprite(copy, *this, source);
    Instance_VisitPlayhead(copy, *this, source);
    Instance_VisitPose(copy, *this, source);
    i_id = source.i_id;
    i_objectindex = source.i_objectindex;
    i_layer = source.i_layer;
    i_lastImageNumber = -1;
    timer = source.timer;
    members.assign(source.members);
    TakeFlags(source.m_Instflags);
    if (source.pPath) MutablePathState() = *source.pPath;
    m_pCreationCode = source.m_pCreationCode;
    m_pPreCreateCode = source.m_pPreCreateCode;
    m_pSkeletonAnim = source.m_pSkeletonAnim ? source.m_pSkeletonAnim->Clone() : nullptr;
    m_pStoredBody = source.m_pPhysicsObject ? source.m_pPhysicsObject->Store() : source.m_pStoredBody;

    m_pObject = source.m_pObject;
    Object_AddInstance(add_to_object_lists ? m_pObject : nullptr, this);
    QueueCollisionUpdate();
}

CInstance* Instance_RequireSelf(ZVObjectBase* self) {
    CInstance* instance = CInstance::From(self);
    if (!instance) Error_Raise("current self is not an instance");
    return instance;
}

float Instance_GetDrawDepth(ZVObjectBase* self) {
    const CInstance* instance = CInstance::From(self);
    return instance ? instance->i_depth : g_View.depth;
}

}  // namespace skl

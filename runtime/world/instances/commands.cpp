// Creating, changing and destroying instances.
#include "runtime/world/instances/commands.h"

#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/values/variables.h"
#include "runtime/world/collision/queries.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room_table.h"

namespace skl {
namespace {

bool can_create(int object) {
    if (!g_World.room) return false;
    if (Object_Exists(object)) return true;
    Error_Raise("Creating instance for non-existing object: %d", object);
    return false;
}

bool can_change_into(int object) {
    if (Object_Exists(object)) return true;
    Error_Raise("Asking to change into non-existing object: %d", object);
    return false;
}

bool guarded_by_rollback(const CInstance& instance) {
    return g_World.rollback.managed_creation_guard > 0 && instance.m_pObject &&
           instance.m_pObject->HasFlag(ObjectFlag::kManaged);
}

CInstance* perform_creation(CInstance* instance, ZVObjectBase* owner, ZVObjectBase* variables) {
    if (!instance) return nullptr;
    if (owner) {
        instance->SetFlag(InstanceFlag::kCreatedBySequence | InstanceFlag::kHeldBySequence);
        instance->m_pOwner = owner;
    }
    instance->Perform(kEventPreCreate);
    Command_ApplyCreateStruct(*instance, variables);
    instance->Perform(kEventCreate);
    instance->SetFlag(InstanceFlag::kCreated);
    return instance;
}

// What the events create there is left alone.
InstanceVector instances_at(float x, float y) {
    InstanceVector found;
    Command_InstancePosition(x, y, kAll, &found);
    return found;
}

}  // namespace

CInstance* Command_InstanceCreateDepth(int object, float x, float y, int depth, ZVObjectBase* owner,
                                       ZVObjectBase* variables) {
    if (!can_create(object)) return nullptr;
    return perform_creation(g_World.room->CreateInstanceAtDepth(x, y, depth, object), owner, variables);
}

CInstance* Command_InstanceCreateLayerId(int object, float x, float y, int layer_id, ZVObjectBase* owner,
                                         ZVObjectBase* variables) {
    if (!can_create(object)) return nullptr;
    RoomLayer* layer = Layer_FindById(*g_World.room, layer_id);
    if (!layer) {
        g_DebugConsole.Output("Specified layer does not exist\n");
        return nullptr;
    }
    return perform_creation(g_World.room->CreateInstanceOnLayer(x, y, layer, object), owner, variables);
}

CInstance* Command_InstanceCreateLayer(int object, float x, float y, std::string_view layer_name,
                                       ZVObjectBase* owner, ZVObjectBase* variables) {
    if (!can_create(object)) return nullptr;
    RoomLayer* layer = Layer_FindByName(*g_World.room, layer_name);
    if (!layer) {
        Error_Raise("instance_create_layer :: specified layer \"%s\" does not exist",
                    std::string(layer_name).c_str());
        return nullptr;
    }
    return perform_creation(g_World.room->CreateInstanceOnLayer(x, y, layer, object), owner, variables);
}

void Command_ApplyCreateStruct(CInstance& instance, ZVObjectBase* variables) {
    for (size_t i = 0; variables && i < variables->members.size(); ++i) {
        const Member member = variables->members[i];
        if (!Variable_WriteSlot(instance, member.slot, member.value)) continue;
        // A method written in the struct's literal is meant for the instance.
        CScriptRef* method = CScriptRef::From(member.value);
        if (method && method->bound_self == variables) {
            Variable_WriteSlot(instance, member.slot, method->Rebind(&instance));
            method->bound_self = &instance;
        }
    }
}

CInstance* Command_InstanceCopy(const CInstance& source, bool perform_events) {
    if (!g_World.room) return nullptr;
    const int id = Room_NextInstanceId();
    CInstance* copy = GC_New<CInstance>(source.i_x, source.i_y, id, source.i_objectindex, true);
    copy->CopyFrom(source, true);
    copy->i_id = id;
    // The copy begins its own life, also when the source is at the end of its or belongs to a sequence.
    copy->ClearFlag(InstanceFlag::kCreated | InstanceFlag::kNotAlive | InstanceFlag::kDestroyPerformed |
                    InstanceFlag::kRoomClosed | InstanceFlag::kCreatedBySequence);
    copy->RestorePhysicsBody(*g_World.room);
    g_World.room->AddInstance(*copy);
    return perform_events ? perform_creation(copy, nullptr, nullptr) : copy;
}

void Command_InstanceChange(CInstance& instance, int object, bool perform_events) {
    if (guarded_by_rollback(instance))
        return Error_Raise("Unable to change managed object: %s", g_World.rollback.guard_reason.c_str());
    if (!can_change_into(object) || object == instance.i_objectindex) return;
    if (perform_events && !instance.HasFlag(InstanceFlag::kDestroyPerformed)) {
        instance.Perform(kEventDestroy);
        instance.Perform(kEventCleanUp);
    }
    instance.ChangeObject(object);
    if (perform_events) {
        instance.Perform(kEventPreCreate);
        instance.Perform(kEventCreate);
    }
}

void Command_PositionChange(float x, float y, int object, bool perform_events) {
    if (!can_change_into(object)) return;
    for (CInstance* instance : instances_at(x, y)) {
        if (instance->IsAlive()) Command_InstanceChange(*instance, object, perform_events);
    }
}

void Command_PositionDestroy(float x, float y) {
    for (CInstance* instance : instances_at(x, y)) instance->Destroy();
}

void Instance_Destroy(CInstance& instance, bool destroy_event, bool immediate) {
    if (guarded_by_rollback(instance)) {
        return Error_Raise(
            "Unable to destroy managed object during draw or destroy event and before the rollback start "
            "event.");
    }
    if (instance.HasFlag(InstanceFlag::kDestroyed | InstanceFlag::kDeactivated)) return;

    const bool deferred = !immediate && instance.HasFlag(InstanceFlag::kManaged) && g_World.rollback.active;
    if (!deferred) return destroy_event ? instance.Destroy() : instance.DestroyWithoutEvent();
    if (instance.HasFlag(InstanceFlag::kDeferredDestroy)) return;
    instance.SetFlag(InstanceFlag::kDeferredDestroy);
    instance.SetFlag(InstanceFlag::kDeferredDestroyEvent, destroy_event);
    instance.m_destroyFrame = g_World.rollback.frame;
    ++g_World.deferred_destroy_count;
}

void Instance_DestroyTargets(int target, bool destroy_event, bool immediate) {
    // What the Destroy events make is spared, or one that makes its like would never come to an end.
    InstanceVector selected;
    for (InstanceIterator instances(target); CInstance* instance = instances.Next();)
        selected.push_back(instance);
    for (CInstance* instance : selected) Instance_Destroy(*instance, destroy_event, immediate);
}

}  // namespace skl

#include "runtime/world/objects/perform.h"

#include "runtime/core/calls/call.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/reports/unhandled.h"
#include "runtime/world/hooks.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/time/timeline.h"

namespace skl {
namespace {

constexpr int kDeepestDispatch = 32;

void raise_not_an_instance() { Error_Raise("Attempt to dispatch event on non-instance object"); }

// Once another room is asked for, only what outlives this room still gets events, and only some.
bool may_perform(const CInstance& self, int type) {
    if (!g_World.room) return false;
    if (type == kEventCleanUp) return !Error_State().happened;
    if (!RoomChangePending()) return true;
    if (!self.HasFlag(InstanceFlag::kPersistent) && !g_World.room->persistent) return false;
    return type == kEventCreate || type == kEventDestroy || type == kEventAlarm || type == kEventOther ||
           type == kEventPreCreate;
}

void dispatch(const CEvent& event, ZVObjectBase* self, ZVObjectBase* other, int type, int subtype) {
    const ScopedValue depth(g_World.event_depth, g_World.event_depth + 1);
    if (g_World.event_depth > kDeepestDispatch) {
        Error_Raise(
            "PerformEvent recursion depth failure - check for infinite loops, check objects for parenting");
        return;
    }
    const ScopedValue current(g_World.event, CurrentEvent{event.owner, type, subtype});
    event.Execute(self, other);
}

std::string event_name(int type, int number) {
    static constexpr const char* kNames[kEventTypeCount] = {
        "Create", "Destroy",   "Alarm",       "Step",    "Collision", "Keyboard", "Mouse",     "Other",
        "Draw",   "Key Press", "Key Release", "Trigger", "Clean Up",  "Gesture",  "Pre Create"};
    if (type < 0 || type >= kEventTypeCount) return format("Unknown Event%d", number);
    if (type == kEventCollision) return format("Collision Event with object %s", Object_GetName(number));
    if (type == kEventCreate || type == kEventDestroy || type == kEventCleanUp || type == kEventPreCreate)
        return format("%s Event", kNames[type]);
    return format("%s Event%d", kNames[type], number);
}

}  // namespace

void PerformEventUnguarded(ZVObjectBase* self, ZVObjectBase* other, int object_index, int type, int subtype) {
    const CObjectDef* object = Object_Get(object_index);
    if (const CEvent* event = object ? object->GetEvent(type, subtype) : nullptr)
        dispatch(*event, self, other, type, subtype);
}

void PerformEvent(ZVObjectBase* self, ZVObjectBase* other, int object_index, int type, int subtype) {
    const CInstance* instance = CInstance::From(self);
    if (!instance) return raise_not_an_instance();
    if (may_perform(*instance, type)) PerformEventUnguarded(self, other, object_index, type, subtype);
}

void PerformEventSafe(ZVObjectBase* self, ZVObjectBase* other, int type, int subtype) {
    if (!self) return;
    const CInstance* instance = CInstance::From(self);
    Error_ReportingUnhandled(
        [&] { PerformEvent(self, other, instance ? instance->i_objectindex : -1, type, subtype); });
}

void PerformEventAll(int type, int subtype) {
    if (RoomChangePending()) return;
    // The successor is read first, so what the last instance's event creates is left out.
    EventBroadcast broadcast;
    for (CInstance* next = World_ActiveInstances().front(); next;) {
        CInstance* instance = std::exchange(next, next->m_roomLink.next_instance());
        if (!broadcast.Reaches(*instance)) return;
        if (instance->IsAlive()) PerformEvent(instance, instance, instance->i_objectindex, type, subtype);
    }
}

void PerformEventPass(int type, int subtype) {
    // Instances come object by object, so one look-up serves a whole run of them.
    int object_index = -1;
    const CEvent* event = nullptr;
    Error_ReportingUnhandled([&] {
        ForEachInstanceWithEvent(EventPass(), type, subtype, [&](CInstance& instance) {
            if (instance.i_objectindex != object_index) {
                object_index = instance.i_objectindex;
                const CObjectDef* object = Object_Get(object_index);
                event = object ? object->GetEvent(type, subtype) : nullptr;
            }
            if (event && may_perform(instance, type)) dispatch(*event, &instance, &instance, type, subtype);
            Deletable_FreeKept();
        });
    });
}

void PerformAsyncEvent(int subtype) {
    if (g_World.room) g_WorldHooks.sequences.perform_event_for_room(*g_World.room, kEventOther, subtype);
    ForEachInstanceWithEvent(EventPass(), kEventOther, subtype, [subtype](CInstance& instance) {
        PerformEventUnguarded(&instance, &instance, instance.i_objectindex, kEventOther, subtype);
    });
}

void PerformInheritedEvent(ZVObjectBase* self, ZVObjectBase* other) {
    const CurrentEvent running = g_World.event;
    if (running.type == kEventTimeLineMoment) return;  // a time line has no parent
    const CObjectDef* owner = Object_Get(running.object);
    if (!owner) return raise_not_an_instance();
    PerformEvent(self, other, owner->parent_index, running.type, running.number);
}

ErrorLocation Event_Locate() {
    const CurrentEvent& running = g_World.event;
    if (running.type == kEventTimeLineMoment)
        return {.event = format("Time Line Moment%d", running.number),
                .object = TimeLine_GetName(running.object)};
    if (running.type == kEventRoomCreation) return {.event = "Room Creation Code"};
    if (running.object < 0) return {};
    return {.event = event_name(running.type, running.number), .object = Object_GetName(running.object)};
}

}  // namespace skl

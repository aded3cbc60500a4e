// Events: their numbers, their records, and performing one on an instance.
#pragma once

#include <cstdint>
#include <string>

#include "runtime/core/reports/error.h"

namespace skl {

class CCode;
class ZVObjectBase;

// Plain numbers, because scripts and the data file pass any.
enum EventType : int {
    kEventRoomCreation = -2,
    kEventCreate = 0,
    kEventDestroy = 1,
    kEventAlarm = 2,
    kEventStep = 3,
    kEventCollision = 4,  // the subtype is the other object's index
    kEventKeyboard = 5,
    kEventMouse = 6,
    kEventOther = 7,
    kEventDraw = 8,
    kEventKeyPress = 9,
    kEventKeyRelease = 10,
    kEventTrigger = 11,
    kEventCleanUp = 12,
    kEventGesture = 13,
    kEventPreCreate = 14,
    kEventTypeCount = 15,
    kEventTimeLineMoment = 100000,
};

enum StepEvent : int { kStepNormal = 0, kStepBegin = 1, kStepEnd = 2 };

enum OtherEvent : int {
    kOtherOutsideRoom = 0,
    kOtherIntersectBoundary = 1,
    kOtherGameStart = 2,
    kOtherGameEnd = 3,
    kOtherRoomStart = 4,
    kOtherRoomEnd = 5,
    kOtherNoMoreLives = 6,
    kOtherAnimationEnd = 7,
    kOtherEndOfPath = 8,
    kOtherNoMoreHealth = 9,
    kOtherUser0 = 10,
    kOtherOutsideView0 = 40,
    kOtherBoundaryView0 = 50,
};

enum DrawEvent : int {
    kDrawNormal = 0,
    kDrawGui = 64,
    kDrawResize = 65,
    kDrawBegin = 72,
    kDrawEnd = 73,
    kDrawGuiBegin = 74,
    kDrawGuiEnd = 75,
    kDrawPre = 76,
    kDrawPost = 77,
};

constexpr uint64_t Event_Key(int type, int subtype) {
    return uint64_t{static_cast<uint32_t>(type)} << 32 | static_cast<uint32_t>(subtype);
}
constexpr int Event_TypeOf(uint64_t key) { return static_cast<int>(key >> 32); }
constexpr int Event_SubtypeOf(uint64_t key) { return static_cast<int>(key); }

class DataReader;

// The code of an object's event or of a time line's moment.
struct CEvent {
    // Takes the code from the first action of an action list in the data file.
    void Read(DataReader action_list);
    void Execute(ZVObjectBase* self, ZVObjectBase* other) const;

    const CCode* code = nullptr;
    int owner = -1;  // the object that defines the event
};

// What event_object, event_type and event_number read. Set it with a ScopedValue on g_World.event.
struct CurrentEvent {
    int object = -1;
    int type = 0;
    int number = 0;
};

// The event as `object_index` defines or inherits it. While a room change is pending most events are held
// back. Does not test whether self is alive.
void PerformEvent(ZVObjectBase* self, ZVObjectBase* other, int object_index, int type, int subtype);

// The event of self's own object. A script error in it ends the game instead of reaching the caller.
void PerformEventSafe(ZVObjectBase* self, ZVObjectBase* other, int type, int subtype);

// Without the tests for an instance, a room and a pending room change.
void PerformEventUnguarded(ZVObjectBase* self, ZVObjectBase* other, int object_index, int type, int subtype);

// On every alive instance of the current room, in the room's order.
void PerformEventAll(int type, int subtype);

// One pass over the instances that have the event, by object index. See also ForEachInstanceWithEvent.
void PerformEventPass(int type, int subtype);

// The same for an Other event that comes only once, and so is not held back by a room change.
void PerformAsyncEvent(int subtype);

// event_inherited and event_user.
void PerformInheritedEvent(ZVObjectBase* self, ZVObjectBase* other);
inline void PerformUserEvent(ZVObjectBase* self, ZVObjectBase* other, int number) {
    PerformEventSafe(self, other, kEventOther, static_cast<int>(int64_t{kOtherUser0} + number));
}

// The running event and its object, for error reports.
ErrorLocation Event_Locate();

}  // namespace skl

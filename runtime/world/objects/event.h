// Events: their numbers and their records.
#pragma once

#include <cstdint>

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

}  // namespace skl

#include "runtime/loop/input_events.h"

#include <algorithm>

#include "runtime/core/reports/profile.h"
#include "runtime/data/game_data.h"
#include "runtime/input/gestures/recogniser.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/loop/gui_view.h"
#include "runtime/world/cameras/views.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/objects/perform.h"

namespace skl {
namespace {

// The subtypes of a button's events are those of the left button, then the right and the middle.
enum MouseEvent : int {
    kMouseHeld = 0,
    kMouseNoButton = 3,
    kMousePressed = 4,
    kMouseReleased = 7,
    kMouseEnter = 10,
    kMouseLeave = 11,
    kMouseAnyPressed = 12,
    kMouseAnyReleased = 13,
    kMouseGlobalHeld = 50,
    kMouseGlobalPressed = 53,
    kMouseGlobalReleased = 56,
    kMouseWheelUp = 60,
    kMouseWheelDown = 61,
};
constexpr int kButtonsWithEvents = 3;

// The bits of CInstance::m_nMouseOver. Two places higher, each tells that it has just changed.
constexpr int kMouseOver = 1;
constexpr int kMouseAway = 2;
constexpr int kChangeShift = 2;

// Added to a gesture's kind for the event that every instance gets.
constexpr int kGlobalGesture = 64;

bool is_under(CInstance& instance, ScreenPoint point) {
    return instance.CollisionPoint(point.x, point.y, true);
}

template <typename Wanted>
void perform_mouse_event_if(int subtype, Wanted wanted) {
    ForEachInstanceWithEvent(EventPass(), kEventMouse, subtype, [&](CInstance& instance) {
        if (wanted(instance)) PerformEventSafe(&instance, &instance, kEventMouse, subtype);
    });
}

void Event_PerformMouseOnInstance(int subtype, ScreenPoint mouse) {
    perform_mouse_event_if(subtype, [&](CInstance& instance) { return is_under(instance, mouse); });
}

void perform_held(ScreenPoint mouse) {
    bool any = false;
    for (int i = 0; i < kButtonsWithEvents; ++i) {
        if (!IO_MouseButtonDown(kLeftButton + i, 0) && !IO_MouseButtonPressed(kLeftButton + i, 0)) continue;
        any = true;
        Event_PerformMouseOnInstance(kMouseHeld + i, mouse);
        Mouse_PerformEventForAll(kMouseGlobalHeld + i);
    }
    if (!any) Event_PerformMouseOnInstance(kMouseNoButton, mouse);
}

void perform_edges(bool (*happened)(int button, int device), int local, int any, int global,
                   ScreenPoint mouse) {
    for (int i = 0; i < kButtonsWithEvents; ++i) {
        if (!happened(kLeftButton + i, 0)) continue;
        Event_PerformMouseOnInstance(local + i, mouse);
        Mouse_PerformEventForAll(any);
        Mouse_PerformEventForAll(global + i);
    }
}

void perform_enter_and_leave(ScreenPoint mouse) {
    const auto update = [&](CInstance& instance) {
        const int now = is_under(instance, mouse) ? kMouseOver : kMouseAway;
        const int before = instance.m_nMouseOver & (kMouseOver | kMouseAway);
        instance.m_nMouseOver = (before ^ now) << kChangeShift | now;
    };
    const EventPass pass;
    ForEachInstanceWithEvent(pass, kEventMouse, kMouseEnter, update);
    ForEachInstanceWithEvent(pass, kEventMouse, kMouseLeave, [&](CInstance& instance) {
        if (!Object_HasEvent(instance.m_pObject, kEventMouse, kMouseEnter)) update(instance);
    });

    const auto has_become = [](int state) {
        const int bits = state << kChangeShift | state;
        return [bits](CInstance& instance) { return (instance.m_nMouseOver & bits) == bits; };
    };
    perform_mouse_event_if(kMouseEnter, has_become(kMouseOver));
    perform_mouse_event_if(kMouseLeave, has_become(kMouseAway));
}

class RoomGestures final : public GestureWorld {
    int view_at(ScreenPoint point) override { return Graphics_ViewAtWindowPoint(point.x, point.y); }

    Point to_room(int view, ScreenPoint point) override {
        const ScreenPoint room = view < 0 ? Graphics_WindowToRoom(point.x, point.y)
                                          : Graphics_WindowToRoomInView(view, point.x, point.y);
        return {static_cast<float>(room.x), static_cast<float>(room.y)};
    }

    Point to_gui(ScreenPoint point) override { return Graphics_WindowToGUI(point.x, point.y); }

    void collect_targets(GestureKind kind, ScreenPoint point, std::vector<int>& ids) override {
        const ScreenPoint room = Graphics_WindowToRoom(point.x, point.y);
        ForEachInstanceWithEvent(EventPass(), kEventGesture, kind, [&](CInstance& instance) {
            if (is_under(instance, room) && std::ranges::count(ids, instance.i_id) == 0)
                ids.push_back(instance.i_id);
        });
    }

    void dispatch(const GestureEvent& event) override {
        const ScopedValue data(g_World.event_data, event.map);
        const EventPass pass;
        for (const int id : event.targets) {
            CInstance* instance = Instance_FindById(id);
            if (instance && pass.Includes(*instance))
                PerformEventSafe(instance, instance, kEventGesture, event.kind);
        }
        PerformEventPass(kEventGesture, kGlobalGesture + event.kind);
    }
};

bool game_has_gesture_events() {
    for (int kind = 0; kind < kGestureKinds; ++kind) {
        for (const int subtype : {kind, kGlobalGesture + kind}) {
            if (!ObjectLists_Get(kEventGesture, subtype).empty()) return true;
        }
    }
    return false;
}

}  // namespace

void IO_DispatchKeyboardEvents() {
    Switch any = IO_Frame().keyboard.any_key;
    any.down |= any.pressed;
    const auto perform = [](int type, int key, bool& any_flag) {
        PerformEventPass(type, key);
        any_flag = true;
    };
    // An event may clear the key, so each test looks again.
    for (int key = vk::backspace; key < kKeyCount; ++key) {
        if (IO_KeyDown(key) || IO_KeyPressed(key)) perform(kEventKeyboard, key, any.down);
        if (IO_KeyPressed(key)) perform(kEventKeyPress, key, any.pressed);
        if (IO_KeyReleased(key)) perform(kEventKeyRelease, key, any.released);
    }
    PerformEventPass(kEventKeyboard, any.down ? vk::anykey : vk::nokey);
    PerformEventPass(kEventKeyPress, any.pressed ? vk::anykey : vk::nokey);
    PerformEventPass(kEventKeyRelease, any.released ? vk::anykey : vk::nokey);
}

void IO_DispatchMouseEvents() {
    const ProfileScope profile(ProfileRegion::HandleMouse);
    if (!Window_Visible) return;
    if (Data_LayerMode() && game_has_gesture_events()) {
        RoomGestures room;
        Gesture_Step(room);
    }

    const ScreenPoint mouse{IO_GetMouseRoomX(0), IO_GetMouseRoomY(0)};
    if (!Data_LayerMode()) perform_held(mouse);
    perform_edges(IO_MouseButtonPressed, kMousePressed, kMouseAnyPressed, kMouseGlobalPressed, mouse);
    if (Data_LayerMode()) perform_held(mouse);
    perform_edges(IO_MouseButtonReleased, kMouseReleased, kMouseAnyReleased, kMouseGlobalReleased, mouse);
    perform_enter_and_leave(mouse);
    if (IO_MouseWheelUp(0)) Mouse_PerformEventForAll(kMouseWheelUp);
    if (IO_MouseWheelDown(0)) Mouse_PerformEventForAll(kMouseWheelDown);
}

void Mouse_PerformEventForAll(int subtype) { PerformEventPass(kEventMouse, subtype); }

}  // namespace skl

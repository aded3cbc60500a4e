// The event pump: what the desktop tells the game, in the runtime's own terms. Main thread only.
#pragma once

#include "runtime/platform/keys.h"
#include "runtime/platform/window.h"

namespace skl {

enum class PointerPhase { Down, Move, Up };

// Positions are in the client area; mouse buttons are 1 left, 2 right, 3 middle, 4 and 5 extra.
class EventListener {
public:
    virtual ~EventListener() = default;

    virtual void on_key_down(int /*key*/, bool /*repeat*/) {}
    virtual void on_key_up(int /*key*/) {}
    virtual void on_character(char32_t) {}
    virtual void on_mouse_move(ScreenPoint) {}
    virtual void on_mouse_button(int /*button*/, bool /*down*/, ScreenPoint) {}
    virtual void on_wheel(bool /*up*/) {}
    virtual void on_pointer(PointerPhase, int /*id*/, ScreenPoint) {}
    virtual void on_activation(bool /*active*/) {}
    virtual void on_devices_changed() {}
    virtual void on_quit() {}
};

// Null drops all events. Either way, what is still queued is forgotten and all keys are up.
void Events_SetListener(EventListener* listener);

// Hands all waiting events to the listener.
void ProcessMessages();

// These queue an event as if the user had caused it. They reach only this process.
void Events_InjectKey(int key, bool down);
void Events_InjectQuit();

// The key, or the mouse button with that key code, as of the last event; the game's key map plays no part.
bool Keyboard_IsPhysicallyDown(int key);

// Toggled on and not held down.
bool Keyboard_GetNumLock();
void Keyboard_SetNumLock(bool on);

}  // namespace skl

#include "runtime/shell/window_events.h"

#include "runtime/input/gamepad_devices.h"
#include "runtime/input/input.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/input/pointers.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

class MainWindowListener final : public EventListener {
    void on_key_down(int key, bool repeat) override { IO_OnKeyDown(key, repeat); }
    void on_key_up(int key) override { IO_OnKeyUp(key); }
    void on_character(char32_t character) override { IO_OnChar(character); }
    void on_mouse_move(ScreenPoint position) override { IO_OnMouseMove(position); }
    void on_wheel(bool up) override { up ? IO_OnWheelUp() : IO_OnWheelDown(); }

    void on_mouse_button(int button, bool down, ScreenPoint position) override {
        (down ? IO_OnMouseButtonDown : IO_OnMouseButtonUp)(button, position);
    }

    void on_pointer(PointerPhase phase, int id, ScreenPoint position) override {
        Pointer_OnEvent(phase, id, position);
    }

    // What goes up in another window would otherwise stay down.
    void on_activation(bool active) override {
        IO_ClearKeyboard();
        IO_ClearMouseDevice(0);
        Gamepad_SetListening(active);
        if (!active) PauseEvent_Request();
    }

    void on_devices_changed() override { Gamepad_Rescan(); }
    void on_quit() override { g_World.running = false; }
};

}  // namespace

EventListener& MainWindow_Listener() {
    static MainWindowListener listener;
    return listener;
}

}  // namespace skl

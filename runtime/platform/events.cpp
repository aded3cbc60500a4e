// Translates SDL's events, and keeps what they tell about the keys and the mouse.
#include "runtime/platform/events.h"

#include <SDL.h>

#include <algorithm>
#include <bitset>
#include <deque>
#include <functional>
#include <utility>

#include "runtime/base/numeric.h"
#include "runtime/base/utf8.h"
#include "runtime/platform/dialog_window.h"
#include "runtime/platform/sdl_keys.h"
#include "runtime/platform/sdl_window.h"
#include "runtime/platform/signals.h"
#include "runtime/platform/text_input.h"
#include "runtime/platform/x_typing.h"

namespace skl {
namespace {

EventListener g_nobody;

struct EventState {
    EventListener* listener = &g_nobody;
    std::deque<std::function<void()>> injected;
    std::bitset<kKeyCount> held;
    bool num_lock = false;
    ScreenPoint mouse;
} g_events;

bool is_key(int key) { return key > 0 && key < kKeyCount; }

void send_key(int key, bool down, bool repeat) {
    g_events.held[key] = down;
    if (down) {
        g_events.listener->on_key_down(key, repeat);
    } else {
        g_events.listener->on_key_up(key);
    }
}

// A modifier is sent as the key of both sides, which is held while either is. Control and Alt follow with
// their own side; the side of Shift is found out by polling.
void send_modifier(int side, bool down, bool repeat) {
    const int both = vk::shift + (side - vk::lshift) / 2;
    const int other_side = side ^ 1;
    g_events.held[side] = down;
    if (down || !g_events.held[other_side]) send_key(both, down, repeat);
    if (both != vk::shift) send_key(side, down, repeat);
}

void on_key(int key, bool down, bool repeat) {
    if (key >= vk::shift && key <= vk::alt) key = vk::lshift + 2 * (key - vk::shift);
    if (key >= vk::lshift && key <= vk::ralt) return send_modifier(key, down, repeat);

    const bool closes_window = down && key == vk::f1 + 3 && g_events.held[vk::alt];
    if (!is_key(key) || closes_window) return;
    if (key == vk::numlock && down && !repeat) g_events.num_lock = !g_events.num_lock;
    send_key(key, down, repeat);
}

// SDL's text events leave the control characters out.
void type_control(int key) {
    if (key == vk::backspace || key == vk::tab || key == vk::enter || key == vk::escape)
        g_events.listener->on_character(key);
}

void on_key_event(const SDL_KeyboardEvent& event) {
    const bool down = event.type == SDL_KEYDOWN;
    const int key = Keyboard_CodeOf(event.keysym);
    on_key(key, down, event.repeat);
    if (!down || XTyping_IsInUse()) return;
    type_control(key);
    if (const char32_t character = TextInput_CharacterOf(event.keysym))
        g_events.listener->on_character(character);
}

void on_text(std::string_view text) {
    for (const char32_t character : utf8_decode(text)) g_events.listener->on_character(character);
}

void on_mouse_move(ScreenPoint position) {
    g_events.mouse = position;
    g_events.listener->on_mouse_move(position);
}

// SDL captures the mouse by itself while a button is held.
void on_mouse_button(const SDL_MouseButtonEvent& event) {
    struct Button {
        int number;
        int key;
    };
    constexpr Button kButtons[] = {{1, 1}, {3, 4}, {2, 2}, {4, 5}, {5, 6}};
    if (event.button < SDL_BUTTON_LEFT || event.button > SDL_BUTTON_X2) return;
    const Button button = kButtons[event.button - SDL_BUTTON_LEFT];
    const bool down = event.state == SDL_PRESSED;
    g_events.held[button.key] = down;
    g_events.listener->on_mouse_button(button.number, down, {event.x, event.y});
}

void on_finger(PointerPhase phase, const SDL_TouchFingerEvent& event) {
    constexpr int kIds = 0xFFFF;  // 0 is the mouse's
    const int id = 1 + static_cast<int>(static_cast<uint64_t>(event.fingerId) % kIds);
    g_events.listener->on_pointer(phase, id,
                                  {to_int(event.x * static_cast<double>(Window_GetClientWidth())),
                                   to_int(event.y * static_cast<double>(Window_GetClientHeight()))});
}

void on_window_event(const SDL_WindowEvent& event) {
    SDL_Window* window = Window_GetSDL();
    if (!window || SDL_GetWindowID(window) != event.windowID) return;
    const bool was_active = Window_IsActive();
    Window_OnEvent(event);
    if (Window_IsActive() != was_active) g_events.listener->on_activation(!was_active);
    if (event.event == SDL_WINDOWEVENT_FOCUS_GAINED) g_events.num_lock = SDL_GetModState() & KMOD_NUM;
    if (event.event == SDL_WINDOWEVENT_CLOSE) g_events.listener->on_quit();
}

void on_system_event(const SDL_SysWMmsg& message) {
    if (Window_IsLost(Window_GetSDL(), message)) {
        Window_SettleLoss(message);
        g_events.listener->on_quit();
    }
    Window_OnSystemEvent(message);
    XTyping_OnSystemEvent(message);
}

void dispatch(const SDL_Event& event) {
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP: return on_key_event(event.key);
        case SDL_TEXTINPUT: return on_text(event.text.text);
        case SDL_MOUSEMOTION: return on_mouse_move({event.motion.x, event.motion.y});
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: return on_mouse_button(event.button);
        case SDL_MOUSEWHEEL:
            if (event.wheel.y != 0) g_events.listener->on_wheel(event.wheel.y > 0);
            return;
        case SDL_FINGERDOWN: return on_finger(PointerPhase::Down, event.tfinger);
        case SDL_FINGERMOTION: return on_finger(PointerPhase::Move, event.tfinger);
        case SDL_FINGERUP: return on_finger(PointerPhase::Up, event.tfinger);
        case SDL_JOYDEVICEADDED:
        case SDL_JOYDEVICEREMOVED: return g_events.listener->on_devices_changed();
        case SDL_WINDOWEVENT: return on_window_event(event.window);
        case SDL_SYSWMEVENT: return on_system_event(*event.syswm.msg);
        case SDL_QUIT: return g_events.listener->on_quit();
        default: return;
    }
}

}  // namespace

void Events_SetListener(EventListener* listener) {
    g_events = {};
    if (listener) g_events.listener = listener;
}

void ProcessMessages() {
    SDL_Event event;
    while (SDL_WasInit(SDL_INIT_EVENTS) && SDL_PollEvent(&event)) {
        if (!DialogWindow_OnEvent(event)) dispatch(event);
    }
    Window_SettleSize();
    on_text(XTyping_TakeText());
    for (const std::function<void()>& send : std::exchange(g_events.injected, {})) send();
    if (Signals_TakeQuitRequest()) g_events.listener->on_quit();
}

void Events_InjectKey(int key, bool down) {
    if (!is_key(key)) return;
    g_events.injected.push_back([=] {
        on_key(key, down, down && g_events.held[key]);
        if (down) type_control(key);
    });
}

void Events_InjectQuit() {
    g_events.injected.push_back([] { g_events.listener->on_quit(); });
}

bool Keyboard_IsPhysicallyDown(int key) { return is_key(key) && g_events.held[key]; }
bool Keyboard_GetNumLock() { return g_events.num_lock && !g_events.held[vk::numlock]; }

void Keyboard_SetNumLock(bool on) {
    if (Keyboard_GetNumLock() == on) return;
    Events_InjectKey(vk::numlock, true);
    Events_InjectKey(vk::numlock, false);
}

int Window_GetMouseX() { return g_events.mouse.x; }
int Window_GetMouseY() { return g_events.mouse.y; }

void Window_SetMousePos(int x, int y) {
    if (!Window_IsActive()) return;
    const ScreenPoint position{std::clamp<int>(x, INT16_MIN, INT16_MAX),
                               std::clamp<int>(y, INT16_MIN, INT16_MAX)};
    if (SDL_Window* window = Window_GetSDLOnDesktop()) SDL_WarpMouseInWindow(window, position.x, position.y);
    on_mouse_move(position);
}

ScreenPoint Display_GetMouse() {
    ScreenPoint position{g_events.mouse.x + Window_GetX(), g_events.mouse.y + Window_GetY()};
    if (Window_GetSDLOnDesktop()) SDL_GetGlobalMouseState(&position.x, &position.y);
    return position;
}

int Display_GetMouseX() { return Display_GetMouse().x; }
int Display_GetMouseY() { return Display_GetMouse().y; }

void Display_SetMousePos(int x, int y) {
    Window_SetMousePos(to_int(static_cast<double>(x) - Window_GetX()),
                       to_int(static_cast<double>(y) - Window_GetY()));
}

}  // namespace skl

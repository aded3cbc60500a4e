#include "runtime/input/keyboard_mouse.h"

#include <algorithm>
#include <memory>
#include <numeric>
#include <span>
#include <utility>

#include "runtime/base/utf8.h"
#include "runtime/graphics/display_state.h"
#include "runtime/input/pointers.h"
#include "runtime/platform/events.h"
#include "runtime/platform/text_input.h"

namespace skl {
namespace {

constexpr std::array<int, kKeyCount> identity_map() {
    std::array<int, kKeyCount> map{};
    std::iota(map.begin(), map.end(), 0);
    return map;
}

struct State {
    InputFrame frame;
    std::array<int, kKeyCount> key_map = identity_map();

    // What the events have told since the last poll.
    KeyboardState keyboard;
    MouseState mouse;
    int previous_key = 0;
    std::array<bool, kMouseDevices> touching{};
    std::array<bool, kMouseDevices> was_touching{};

    std::unique_ptr<TextInput> text_input;  // while the game expects text
} g_input;

bool is_key(int key) { return key >= 0 && key < kKeyCount; }
bool is_device(int device) { return device >= 0 && device < kMouseDevices; }
bool is_button(int button) { return button >= 1 && button <= kMouseButtons; }

Switch key_state(int key) { return is_key(key) ? g_input.frame.keyboard.keys[key] : Switch{}; }

const MouseState& mouse_state(int device) {
    static constexpr MouseState kNoDevice;
    return is_device(device) ? g_input.frame.mice[device] : kNoDevice;
}

Switch button_state(int button, int device) {
    return is_button(button) ? mouse_state(device).buttons[button - 1] : Switch{};
}

bool check_key(int key, bool Switch::*flag) {
    if (key != vk::nokey && key != vk::anykey) return key_state(key).*flag;
    return std::ranges::any_of(g_input.frame.keyboard.keys, flag) == (key == vk::anykey);
}

bool check_button(int button, int device, bool Switch::*flag) {
    if (button != kNoButton && button != kAnyButton) return button_state(button, device).*flag;
    return std::ranges::any_of(mouse_state(device).buttons, flag) == (button == kAnyButton);
}

void clear_edges(std::span<Switch> switches) {
    for (Switch& each : switches) each.pressed = each.released = false;
}

void clear_edges(MouseState& mouse) {
    clear_edges(mouse.buttons);
    mouse.wheel_up = mouse.wheel_down = false;
}

// Events tell only of Shift as such, so each side follows the physical key.
void derive_shift_sides() {
    for (const int side : {vk::lshift, vk::rshift}) {
        const bool down = Keyboard_IsPhysicallyDown(side) && g_input.keyboard.keys[vk::shift].down;
        const bool was_down = g_input.frame.keyboard.keys[side].down;
        g_input.keyboard.keys[side] = {
            .down = down, .released = was_down && !down, .pressed = down && !was_down};
    }
}

void poll_touches() {
    for (int device = 1; device < kMouseDevices; ++device) {
        const bool down = g_input.touching[device];
        const bool was_down = std::exchange(g_input.was_touching[device], down);
        g_input.frame.mice[device].buttons[0] = {down, was_down && !down, down && !was_down};
    }
}

}  // namespace

InputFrame& IO_Frame() { return g_input.frame; }

bool IO_KeyDown(int key) { return key_state(key).down; }
bool IO_KeyPressed(int key) { return key_state(key).pressed; }
bool IO_KeyReleased(int key) { return key_state(key).released; }
bool IO_MouseButtonDown(int button, int device) { return button_state(button, device).down; }
bool IO_MouseButtonPressed(int button, int device) { return button_state(button, device).pressed; }
bool IO_MouseButtonReleased(int button, int device) { return button_state(button, device).released; }
bool IO_MouseWheelUp(int device) { return mouse_state(device).wheel_up; }
bool IO_MouseWheelDown(int device) { return mouse_state(device).wheel_down; }
int IO_GetMouseWindowX(int device) { return Graphics_WindowToPicture(mouse_state(device).position).x; }
int IO_GetMouseWindowY(int device) { return Graphics_WindowToPicture(mouse_state(device).position).y; }

bool Interaction_KeyboardCheck(int key) { return check_key(key, &Switch::down); }
bool Interaction_KeyboardCheckPressed(int key) { return check_key(key, &Switch::pressed); }
bool Interaction_KeyboardCheckReleased(int key) { return check_key(key, &Switch::released); }
bool Interaction_MouseCheckButton(int button, int device) {
    return check_button(button, device, &Switch::down);
}
bool Interaction_MouseCheckButtonPressed(int button, int device) {
    return check_button(button, device, &Switch::pressed);
}
bool Interaction_MouseCheckButtonReleased(int button, int device) {
    return check_button(button, device, &Switch::released);
}

void IO_ClearKey(int key) {
    if (is_key(key)) g_input.frame.keyboard.keys[key] = g_input.keyboard.keys[key] = {};
}

void IO_ClearKeyboard() {
    for (KeyboardState* keyboard : {&g_input.frame.keyboard, &g_input.keyboard}) {
        keyboard->last_char = keyboard->last_key = keyboard->current_key = 0;
        keyboard->keys = {};
        keyboard->any_key = {};
    }
}

void IO_ClearMouseButton(int button, int device) {
    if (!is_button(button) || !is_device(device)) return;
    g_input.frame.mice[device].buttons[button - 1] = {};
    if (device == 0) g_input.mouse.buttons[button - 1] = {};
}

void IO_ClearMouseDevice(int device) {
    if (is_device(device)) g_input.frame.mice[device] = {.position = g_input.frame.mice[device].position};
    if (device == 0) g_input.mouse = {.position = g_input.mouse.position};
}

void IO_Clear() {
    IO_SetKeyboardString("");
    IO_ClearKeyboard();
    IO_ClearMouseDevice(0);
}

char32_t IO_GetLastChar() { return g_input.frame.keyboard.last_char; }
void IO_SetLastChar(char32_t character) {
    g_input.frame.keyboard.last_char = g_input.keyboard.last_char = character;
}
int IO_GetLastKey() { return g_input.frame.keyboard.last_key; }

void IO_SetLastKey(int key) {
    g_input.frame.keyboard.last_key = g_input.keyboard.last_key = key;
    g_input.keyboard.current_key = 0;
}

int IO_GetCurrentKey() { return g_input.frame.keyboard.current_key; }

void IO_SetCurrentKey(int key) {
    if (is_key(key)) g_input.frame.keyboard.current_key = key;
}

int IO_GetMouseButton(int device) { return mouse_state(device).current_button; }
int IO_GetMouseLastButton(int device) { return mouse_state(device).last_button; }

void IO_SetMouseButton(int button, int device) {
    if (is_button(button) && is_device(device)) g_input.frame.mice[device].current_button = button;
}

void IO_SetMouseLastButton(int button, int device) {
    if (is_button(button) && is_device(device)) g_input.frame.mice[device].last_button = button;
}

std::string IO_GetKeyboardString() { return utf8_encode(g_input.frame.keyboard.text); }

void IO_SetKeyboardString(std::string_view text) {
    g_input.frame.keyboard.text = g_input.keyboard.text = utf8_decode(text).substr(0, kLongestTypedText);
}

void IO_ExpectText() {
    if (!g_input.text_input) g_input.text_input = std::make_unique<TextInput>();
}

void IO_ExpectNoText() { g_input.text_input.reset(); }

int IO_GetKeyMap(int key) { return is_key(key) ? g_input.key_map[key] : key; }
void IO_ResetKeyMap() { g_input.key_map = identity_map(); }

void IO_SetKeyMap(int key, int value) {
    if (is_key(key)) g_input.key_map[key] = value;
}

void IO_OnKeyDown(int key, bool repeat) {
    key = IO_GetKeyMap(key);
    if (!is_key(key)) return;
    if (key != g_input.keyboard.current_key)  // the current one repeats
        g_input.previous_key = std::exchange(g_input.keyboard.current_key, key);
    g_input.keyboard.last_key = key;
    Switch& state = g_input.keyboard.keys[key];
    if (!state.down && !repeat) state.pressed = true;
    state.down = true;
}

// The pressed flag stays, so that a tap between two frames is not lost.
void IO_OnKeyUp(int key) {
    key = IO_GetKeyMap(key);
    if (!is_key(key)) return;
    if (key == g_input.keyboard.current_key) {
        const bool falls_back =
            g_input.previous_key != key && g_input.keyboard.keys[g_input.previous_key].down;
        g_input.keyboard.current_key = falls_back ? g_input.previous_key : 0;
    }
    g_input.keyboard.keys[key].down = false;
    g_input.keyboard.keys[key].released = true;
}

void IO_OnChar(char32_t character) {
    std::u32string& text = g_input.keyboard.text;
    g_input.keyboard.last_char = character;
    if (character == '\b' && !text.empty()) text.pop_back();
    if (character < ' ') return;
    if (text.size() == kLongestTypedText) text.erase(0, 1);
    text += character;
}

const MouseState& IO_PendingMouse() { return g_input.mouse; }

void IO_OnMouseMove(ScreenPoint position) { g_input.mouse.position = position; }

void IO_OnMouseButtonDown(int button, ScreenPoint position) {
    if (!is_button(button)) return;
    g_input.mouse.last_button = g_input.mouse.current_button = button;
    Switch& state = g_input.mouse.buttons[button - 1];
    if (!state.down) state.pressed = true;
    state.down = true;
    if (button == kLeftButton) Pointer_OfMouse() = {.active = true, .position = position};
}

// Unlike a key, a click between two frames is seen only as released.
void IO_OnMouseButtonUp(int button, ScreenPoint position) {
    if (!is_button(button)) return;
    g_input.mouse.current_button = 0;
    g_input.mouse.buttons[button - 1] = {.released = true};
    if (button != kLeftButton) return;
    // A finger that held this contact has lost it, so its own lifting will go unheard.
    Pointer_OfMouse() = {.active = false, .position = position};
    g_input.touching[0] = false;
}

void IO_OnWheelUp() { g_input.mouse.wheel_up = true; }
void IO_OnWheelDown() { g_input.mouse.wheel_down = true; }

void IO_OnTouch(int device, bool touching, ScreenPoint position) {
    if (!is_device(device)) return;
    const bool was_touching = std::exchange(g_input.touching[device], touching);
    if (device > 0) {
        g_input.frame.mice[device].position = position;
        return;
    }
    // The first finger is the mouse too.
    IO_OnMouseMove(position);
    if (touching != was_touching)
        (touching ? IO_OnMouseButtonDown : IO_OnMouseButtonUp)(kLeftButton, position);
}

void IO_ClearFrameEdges() {
    clear_edges(g_input.frame.keyboard.keys);
    for (MouseState& mouse : g_input.frame.mice) clear_edges(mouse);
}

void IO_PollKeyboardMouse() {
    g_input.frame.cursor_on_screen = Display_GetMouse();
    Pointer_OfMouse().position = g_input.mouse.position;
    derive_shift_sides();
    g_input.frame.keyboard = g_input.keyboard;
    g_input.frame.mice[0] = g_input.mouse;
    poll_touches();
    clear_edges(g_input.keyboard.keys);
    clear_edges(g_input.mouse);
}

void IO_ResetKeyboardMouse() { g_input = {}; }

}  // namespace skl

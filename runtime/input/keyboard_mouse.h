// The keyboard and up to ten mouse-like devices: device 0 is the mouse, the others are touches.
//
// Events arrive at any time and are gathered apart. Once a frame they are folded into the frame state, which
// is all that the game reads. A key, button or device out of range reads as nothing and is never an error.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "runtime/platform/keys.h"
#include "runtime/platform/window.h"

namespace skl {

inline constexpr int kMouseDevices = 10;
inline constexpr int kMouseButtons = 5;
inline constexpr size_t kLongestTypedText = 1024;

enum MouseButton : int { kAnyButton = -1, kNoButton, kLeftButton, kRightButton, kMiddleButton };

// A key or a button. The two edges last for one frame.
struct Switch {
    bool down = false;
    bool released = false;
    bool pressed = false;
    bool operator==(const Switch&) const = default;
};

struct KeyboardState {
    char32_t last_char = 0;
    std::u32string text;
    int last_key = 0;
    int current_key = 0;
    std::array<Switch, kKeyCount> keys{};
    Switch any_key;  // set only by a recording
    bool operator==(const KeyboardState&) const = default;
};

struct MouseState {
    ScreenPoint position;  // in the window
    int last_button = 0;
    int current_button = 0;
    std::array<Switch, kMouseButtons> buttons{};  // button 1 first
    bool wheel_up = false;
    bool wheel_down = false;
    bool operator==(const MouseState&) const = default;
};

struct InputFrame {
    KeyboardState keyboard;
    std::array<MouseState, kMouseDevices> mice{};
    ScreenPoint cursor_on_screen;
    bool operator==(const InputFrame&) const = default;
};

// Recordings and virtual keys write to it; everything else uses the functions below.
InputFrame& IO_Frame();
// As of the last event, for while no frames run.
const MouseState& IO_PendingMouse();

bool IO_KeyDown(int key);
bool IO_KeyPressed(int key);
bool IO_KeyReleased(int key);
bool IO_MouseButtonDown(int button, int device);
bool IO_MouseButtonPressed(int button, int device);
bool IO_MouseButtonReleased(int button, int device);
bool IO_MouseWheelUp(int device);
bool IO_MouseWheelDown(int device);
int IO_GetMouseWindowX(int device);
int IO_GetMouseWindowY(int device);

// The tests of scripts, which also know vk::nokey, vk::anykey, kNoButton and kAnyButton.
bool Interaction_KeyboardCheck(int key);
bool Interaction_KeyboardCheckPressed(int key);
bool Interaction_KeyboardCheckReleased(int key);
bool Interaction_MouseCheckButton(int button, int device);
bool Interaction_MouseCheckButtonPressed(int button, int device);
bool Interaction_MouseCheckButtonReleased(int button, int device);

void IO_ClearKey(int key);
void IO_ClearKeyboard();  // leaves the typed text
void IO_ClearMouseButton(int button, int device);
void IO_ClearMouseDevice(int device);
// The keyboard, the typed text and device 0.
void IO_Clear();

char32_t IO_GetLastChar();
void IO_SetLastChar(char32_t character);
int IO_GetLastKey();
void IO_SetLastKey(int key);
int IO_GetCurrentKey();
void IO_SetCurrentKey(int key);  // holds until the next frame
int IO_GetMouseButton(int device);
void IO_SetMouseButton(int button, int device);
int IO_GetMouseLastButton(int device);
void IO_SetMouseLastButton(int button, int device);
std::string IO_GetKeyboardString();
void IO_SetKeyboardString(std::string_view text);

// A game that reads or sets the typed text gets the input method's help until the room ends. Without it, only
// the characters that keys type by themselves arrive.
void IO_ExpectText();
void IO_ExpectNoText();

// The key that a key event counts as.
int IO_GetKeyMap(int key);
void IO_SetKeyMap(int key, int value);
void IO_ResetKeyMap();

// Events, which show in the next frame.
void IO_OnKeyDown(int key, bool repeat = false);
void IO_OnKeyUp(int key);
void IO_OnChar(char32_t character);
void IO_OnMouseMove(ScreenPoint position);
void IO_OnMouseButtonDown(int button, ScreenPoint position);
void IO_OnMouseButtonUp(int button, ScreenPoint position);
void IO_OnWheelUp();
void IO_OnWheelDown();
void IO_OnTouch(int device, bool touching, ScreenPoint position);

// The steps of IO_StartFrame and IO_Init.
void IO_ClearFrameEdges();
void IO_PollKeyboardMouse();
void IO_ResetKeyboardMouse();

}  // namespace skl

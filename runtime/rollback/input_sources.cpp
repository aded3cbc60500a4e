#include "runtime/rollback/input_sources.h"

#include <bit>

#include "runtime/base/numeric.h"
#include "runtime/input/gamepad.h"
#include "runtime/world/cameras/views.h"

namespace skl {
namespace {

constexpr int kMouse = 0, kPad = 0;
constexpr unsigned kTriggerSteps = 250, kAxisSteps = 500, kWidestWindow = 16000;

bool is_pad(int code) { return code >= gp::face1 && code <= gp::axisrv; }
bool is_trigger(int code) { return code == gp::shoulderlb || code == gp::shoulderrb; }
bool is_axis(int code) { return code >= gp::axislh && code <= gp::axisrv; }

}  // namespace

int RollbackInput_BitWidth(int code) {
    if (is_trigger(code)) return std::bit_width(kTriggerSteps);
    if (is_axis(code)) return std::bit_width(kAxisSteps);
    if (code == kMouseRoomX || code == kMouseRoomY) return 32;
    if (code == kMouseWindowX || code == kMouseWindowY) return std::bit_width(kWidestWindow);
    return 1;
}

bool InputSource_IsPresent(int code) { return !is_pad(code) || Gamepad_SlotCount() > 0; }

double InputSource_Value(int code) {
    const int x = IO_GetMouseWindowX(kMouse), y = IO_GetMouseWindowY(kMouse);
    switch (code) {
        case kMouseRoomX: return Graphics_WindowToRoom(x, y).x;
        case kMouseRoomY: return Graphics_WindowToRoom(x, y).y;
        case kMouseWindowX: return x;
        case kMouseWindowY: return y;
        default: return is_axis(code) ? Gamepad_Axis(kPad, code) : Gamepad_Button(kPad, code);
    }
}

Switch InputSource_Switch(int code) {
    if (code >= kLeftButton && code <= kMouseButtons)
        return IO_Frame().mice[kMouse].buttons[code - kLeftButton];
    if (!is_pad(code))
        return {.down = IO_KeyDown(code), .released = IO_KeyReleased(code), .pressed = IO_KeyPressed(code)};
    return {.down = Gamepad_Check(kPad, code),
            .released = Gamepad_CheckReleased(kPad, code),
            .pressed = Gamepad_CheckPressed(kPad, code)};
}

uint32_t InputSource_Sample(int code) {
    if (!InputSource_IsPresent(code)) return 0;
    switch (code) {
        case kMouseRoomX: return Graphics_WindowToRoom(IO_GetMouseWindowX(kMouse), 0).x;
        case kMouseRoomY: return Graphics_WindowToRoom(0, IO_GetMouseWindowY(kMouse)).y;
        case kMouseWheelUp: return IO_MouseWheelUp(kMouse);
        case kMouseWheelDown: return IO_MouseWheelDown(kMouse);
    }
    if (!InputSource_IsAnalogue(code)) return InputSource_Switch(code).down;
    const auto value = static_cast<float>(InputSource_Value(code));
    if (is_trigger(code)) return to_int(value * kTriggerSteps);
    return to_int(is_axis(code) ? (value + 1) * kAxisSteps * 0.5f : value);
}

double InputSource_Decode(int code, uint32_t bits) {
    const double value = static_cast<int32_t>(bits);
    if (is_trigger(code)) return value / kTriggerSteps;
    return is_axis(code) ? value / kAxisSteps * 2 - 1 : value;
}

}  // namespace skl

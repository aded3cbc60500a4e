#include "runtime/input/gamepad.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/reports/console.h"
#include "runtime/storage/async.h"

namespace skl {
namespace {

constexpr int kFirstConstant = 0x8000;

// By constant, from gp::face1 on.
constexpr int kStandardCodes[] = {
    kPadA,
    kPadB,
    kPadX,
    kPadY,
    kPadLeftShoulder,
    kPadRightShoulder,
    kPadLeftTrigger,
    kPadRightTrigger,
    kPadBack,
    kPadStart,
    kPadLeftStick,
    kPadRightStick,
    kPadUp,
    kPadDown,
    kPadLeft,
    kPadRight,
    0,
    1 | kPadNegated,
    2,
    3 | kPadNegated,
};

std::vector<Gamepad> g_slots;

int code_of_constant(int slot, int constant) {
    if (constant < kFirstConstant) return constant;
    const bool known = constant >= gp::face1 && constant <= gp::axisrv;
    if (slot < kStandardPadSlots) return known ? kStandardCodes[constant - gp::face1] : 0;
    // A mapped pad has its buttons and axes in the order of the constants.
    return known ? constant - (constant < gp::axislh ? gp::face1 : gp::axislh) : constant;
}

template <typename Value>
Value at_or_zero(const std::vector<Value>& values, int index) {
    return static_cast<size_t>(index) < values.size() ? values[index] : 0;
}

// Nothing for a button that the pad does not have, which is therefore not held even at a threshold of 0.
std::optional<float> button_value(const Gamepad& pad, const PadValues& values, int code) {
    if (code < 0) return std::nullopt;
    if (!(code & kPadOtherKind)) {
        return static_cast<size_t>(code) < values.buttons.size() ? std::optional(values.buttons[code])
                                                                 : std::nullopt;
    }
    const float axis = at_or_zero(values.axes, code & ~(kPadOtherKind | kPadNegativeHalf | kPadPositiveHalf));
    if (code & kPadNegativeHalf) return axis < -pad.axis_dead_zone ? -axis : 0;
    return axis > -pad.axis_dead_zone ? axis : 0;
}

bool is_held(const Gamepad& pad, const PadValues& values, int code) {
    return button_value(pad, values, code) >= pad.button_threshold;
}

int count_while_connected(const Gamepad& pad, size_t count) {
    return pad.connected ? static_cast<int>(count) : 0;
}

void resize_like(PadValues& values, const PadValues& model) {
    values.buttons.resize(model.buttons.size());
    values.axes.resize(model.axes.size());
    values.hats.resize(model.hats.size());
}

void announce(const Gamepad& pad) {
    const auto found = std::ranges::find_if(g_slots, [&](const Gamepad& each) { return &each == &pad; });
    const int slot = found == g_slots.end() ? -1 : static_cast<int>(found - g_slots.begin());
    const char* type = pad.connected ? "gamepad discovered" : "gamepad lost";
    Async_PostEvent(DS_Map_CreateWithPairs({{"event_type", type}, {"pad_index", slot}}), kAsyncSystem);
}

template <typename Result>
Result ask_slot(Result (*query)(const Gamepad&, int), int slot, int constant) {
    const Gamepad* pad = Gamepad_Get(slot);
    return pad ? query(*pad, code_of_constant(slot, constant)) : Result{};
}

}  // namespace

int Gamepad_MapButtonConstant(int slot, int constant) { return code_of_constant(slot, constant); }
int Gamepad_MapAxisConstant(int slot, int constant) { return code_of_constant(slot, constant); }

float Gamepad_AxisValue(const Gamepad& pad, int code) {
    if (code < 0) return 0;
    if (code & kPadOtherKind) return at_or_zero(pad.values.buttons, code & ~kPadOtherKind);

    const float value = at_or_zero(pad.values.axes, code & ~kPadNegated);
    const float dead_zone = pad.axis_dead_zone;
    if (value == 0 || std::fabs(value) < dead_zone) return 0;
    const float strength = dead_zone < 1 ? (std::fabs(value) - dead_zone) / (1 - dead_zone) : 1;
    return std::copysign(strength, code & kPadNegated ? -value : value);
}

float Gamepad_ButtonValue(const Gamepad& pad, int code) {
    return button_value(pad, pad.values, code).value_or(0);
}
bool Gamepad_ButtonDown(const Gamepad& pad, int code) { return is_held(pad, pad.values, code); }

bool Gamepad_ButtonPressed(const Gamepad& pad, int code) {
    return is_held(pad, pad.values, code) && !is_held(pad, pad.previous, code);
}

bool Gamepad_ButtonReleased(const Gamepad& pad, int code) {
    return !is_held(pad, pad.values, code) && is_held(pad, pad.previous, code);
}

int Gamepad_GetHatValue(const Gamepad& pad, int hat) { return at_or_zero(pad.values.hats, hat); }
int Gamepad_GetButtonCount(const Gamepad& pad) {
    return count_while_connected(pad, pad.values.buttons.size());
}
int Gamepad_GetAxisCount(const Gamepad& pad) { return count_while_connected(pad, pad.values.axes.size()); }
int Gamepad_GetHatCount(const Gamepad& pad) { return count_while_connected(pad, pad.values.hats.size()); }

void Gamepad_SetValues(Gamepad& pad, const PadValues& values) {
    pad.previous = pad.values;
    resize_like(pad.previous, values);
    pad.values = values;
}

void Gamepad_SetVibration(Gamepad& pad, float left, float right) {
    pad.vibration_left = std::clamp(left, 0.0f, 1.0f);
    pad.vibration_right = std::clamp(right, 0.0f, 1.0f);
}

void Gamepad_SetConnected(Gamepad& pad, bool connected) {
    if (std::exchange(pad.connected, connected) != connected) announce(pad);
    if (!connected) pad.values = pad.previous = {};
}

void Gamepad_CreateSlots(int raw_slots) {
    g_ReleaseConsole.Output("Attempting to set gamepadcount to %d\n", kStandardPadSlots + raw_slots);
    g_slots.assign(kStandardPadSlots + raw_slots, {});
}

void Gamepad_DestroySlots() { g_slots.clear(); }
int Gamepad_SlotCount() { return static_cast<int>(g_slots.size()); }
Gamepad* Gamepad_Get(int slot) { return slot >= 0 && slot < Gamepad_SlotCount() ? &g_slots[slot] : nullptr; }

void Gamepad_PostDiscoveredForAll() {
    for (const Gamepad& pad : g_slots) {
        if (pad.connected) announce(pad);
    }
}

bool Gamepad_IsConnected(int slot) { return Gamepad_Get(slot) && g_slots[slot].connected; }
bool Gamepad_Check(int slot, int button) { return ask_slot(Gamepad_ButtonDown, slot, button); }
bool Gamepad_CheckPressed(int slot, int button) { return ask_slot(Gamepad_ButtonPressed, slot, button); }
bool Gamepad_CheckReleased(int slot, int button) { return ask_slot(Gamepad_ButtonReleased, slot, button); }
float Gamepad_Button(int slot, int button) { return ask_slot(Gamepad_ButtonValue, slot, button); }
float Gamepad_Axis(int slot, int axis) { return ask_slot(Gamepad_AxisValue, slot, axis); }

}  // namespace skl

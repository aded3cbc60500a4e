// Pads and their slots. Slots 0 to 3 hold standard pads; 4 to 11 hold any other controller, whose inputs are
// passed on as they are or through a mapping.
#pragma once

#include <memory>
#include <string>

#include "runtime/platform/pads.h"

namespace skl {

struct GamepadMapping;

inline constexpr int kStandardPadSlots = 4;
inline constexpr int kRawPadSlots = 8;

// How scripts name buttons and sticks. Smaller numbers are a pad's own indices.
namespace gp {
enum Input : int {
    face1 = 32769,
    face2,
    face3,
    face4,
    shoulderl,
    shoulderr,
    shoulderlb,
    shoulderrb,
    select,
    start,
    stickl,
    stickr,
    padu,
    padd,
    padl,
    padr,
    axislh,
    axislv,
    axisrh,
    axisrv,
};
}  // namespace gp

struct Gamepad {
    bool connected = false;
    PadValues values;
    PadValues previous;
    std::shared_ptr<const GamepadMapping> mapping;
    std::string guid;  // empty for none
    std::string description;
    float button_threshold = 0.5f;
    float axis_dead_zone = 0;
    float vibration_left = 0;
    float vibration_right = 0;
};

// An input code is the index of a button or an axis, with these bits. A negative one addresses nothing.
inline constexpr int kPadOtherKind = 0x1000;     // an axis read as a button, or a button as an axis
inline constexpr int kPadNegativeHalf = 0x2000;  // of an axis read as a button
inline constexpr int kPadPositiveHalf = 0x4000;
inline constexpr int kPadNegated = 0x8000;  // of an axis

int Gamepad_MapButtonConstant(int slot, int constant);
int Gamepad_MapAxisConstant(int slot, int constant);

float Gamepad_AxisValue(const Gamepad& pad, int code);
float Gamepad_ButtonValue(const Gamepad& pad, int code);
bool Gamepad_ButtonDown(const Gamepad& pad, int code);
bool Gamepad_ButtonPressed(const Gamepad& pad, int code);
bool Gamepad_ButtonReleased(const Gamepad& pad, int code);
int Gamepad_GetHatValue(const Gamepad& pad, int hat);

// 0 while the pad is not connected.
int Gamepad_GetButtonCount(const Gamepad& pad);
int Gamepad_GetAxisCount(const Gamepad& pad);
int Gamepad_GetHatCount(const Gamepad& pad);

// The current values become the previous ones, and the pad takes the counts of the new.
void Gamepad_SetValues(Gamepad& pad, const PadValues& values);
void Gamepad_SetVibration(Gamepad& pad, float left, float right);
// A change is announced by a system event.
void Gamepad_SetConnected(Gamepad& pad, bool connected);

void Gamepad_CreateSlots(int raw_slots);
void Gamepad_DestroySlots();
int Gamepad_SlotCount();
// Null for a slot that does not exist.
Gamepad* Gamepad_Get(int slot);
// Announces every connected pad again, for a restarted game.
void Gamepad_PostDiscoveredForAll();

// By slot and constant, as scripts ask; false or 0 for a slot that does not exist.
bool Gamepad_IsConnected(int slot);
bool Gamepad_Check(int slot, int button);
bool Gamepad_CheckPressed(int slot, int button);
bool Gamepad_CheckReleased(int slot, int button);
float Gamepad_Button(int slot, int button);
float Gamepad_Axis(int slot, int axis);

}  // namespace skl

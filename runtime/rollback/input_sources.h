// What an input code reads from the keyboard, the mouse or the first pad, and how that is stored in bits.
#pragma once

#include <cstdint>

#include "runtime/input/keyboard_mouse.h"

namespace skl {

// Other codes are mouse buttons, the constants of gp:: and keys.
enum RollbackMouseCode : int {
    kMouseRoomX = 0xA000,
    kMouseRoomY,
    kMouseWindowX,
    kMouseWindowY,
    kMouseWheelUp,
    kMouseWheelDown,
};

int RollbackInput_BitWidth(int code);
inline bool InputSource_IsAnalogue(int code) { return RollbackInput_BitWidth(code) > 1; }

// False for a pad's code while there are no pad slots.
bool InputSource_IsPresent(int code);

// The device as it is now: the first for an analogue code, the second for any other.
double InputSource_Value(int code);
Switch InputSource_Switch(int code);

// The bits that stand for the device as it is now, and the value that such bits stand for.
uint32_t InputSource_Sample(int code);
double InputSource_Decode(int code, uint32_t bits);

}  // namespace skl

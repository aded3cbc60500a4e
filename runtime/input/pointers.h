// The touch contacts. The first ten also drive the mouse devices, and the left mouse button drives the first.
#pragma once

#include <array>

#include "runtime/platform/events.h"

namespace skl {

struct TouchPointer {
    bool active = false;
    ScreenPoint position;
    int id = 0;
};

using PointerTable = std::array<TouchPointer, 128>;

// A contact that finds the table full, and an id that is not in it, are ignored.
void Pointer_OnEvent(PointerPhase phase, int id, ScreenPoint position);
TouchPointer& Pointer_OfMouse();

// Events keep arriving while a frame runs, so the frame works on a copy that is taken before it.
void Pointer_TakeFrameCopy();
const PointerTable& Pointer_FrameCopy();

void Pointer_Reset();

}  // namespace skl

// The stages of a step that turn the frame's input into keyboard, mouse and gesture events.
#pragma once

namespace skl {

void IO_DispatchKeyboardEvents();
void IO_DispatchMouseEvents();

// One pass of a mouse event over all instances that have it; the joystick events are such.
void Mouse_PerformEventForAll(int subtype);

}  // namespace skl

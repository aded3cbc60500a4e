// Seats the attached controllers in the pad slots, and reads them once a frame.
#pragma once

#include <memory>

#include "runtime/platform/pads.h"

namespace skl {

// Creates the slots and the mapping database. Without `use_system` only Gamepad_Attach fills a slot.
void Gamepad_Init(bool use_system);
void Gamepad_ShutdownAll();

bool Gamepad_IsSupported();
// Says so on the debug console, once, when pads are not supported.
void Gamepad_WarnMissing();

// Finds the controllers that were plugged in or pulled out.
void Gamepad_Rescan();

// Seats a device in the lowest free slot of its kind, and gives the slot; -1 when there is none.
int Gamepad_Attach(std::unique_ptr<PadDevice> device, bool standard);

// While this is off all inputs count as let go, and those that are held then do so until they move.
void Gamepad_SetListening(bool listening);

void Gamepad_PollAll();

}  // namespace skl

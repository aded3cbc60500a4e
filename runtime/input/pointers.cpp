#include "runtime/input/pointers.h"

#include <algorithm>

#include "runtime/input/keyboard_mouse.h"

namespace skl {
namespace {

struct State {
    PointerTable live{};
    PointerTable frame_copy{};
} g_pointers;

}  // namespace

void Pointer_OnEvent(PointerPhase phase, int id, ScreenPoint position) {
    const auto found = std::ranges::find_if(g_pointers.live, [&](const TouchPointer& pointer) {
        return phase == PointerPhase::Down ? !pointer.active : pointer.active && pointer.id == id;
    });
    if (found == g_pointers.live.end()) return;
    const bool touching = phase != PointerPhase::Up;
    IO_OnTouch(static_cast<int>(found - g_pointers.live.begin()), touching, position);
    *found = {touching, position, touching ? id : 0};
}

TouchPointer& Pointer_OfMouse() { return g_pointers.live[0]; }
void Pointer_TakeFrameCopy() { g_pointers.frame_copy = g_pointers.live; }
const PointerTable& Pointer_FrameCopy() { return g_pointers.frame_copy; }
void Pointer_Reset() { g_pointers = {}; }

}  // namespace skl

#include "runtime/input/pointers.h"

#include <algorithm>

#include "runtime/input/keyboard_mouse.h"

namespace skl {
namespace {

struct State {
    PointerTable live{};
    PointerTable frame_copy{};
} g;

}  // namespace

void Pointer_OnEvent(PointerPhase phase, int id, ScreenPoint position) {
    const auto found = std::ranges::find_if(g.live, [&](const TouchPointer& pointer) {
        return phase == PointerPhase::Down ? !pointer.active : pointer.active && pointer.id == id;
    });
    if (found == g.live.end()) return;
    const bool touching = phase != PointerPhase::Up;
    IO_OnTouch(static_cast<int>(found - g.live.begin()), touching, position);
    *found = {touching, position, touching ? id : 0};
}

TouchPointer& Pointer_OfMouse() { return g.live[0]; }
void Pointer_TakeFrameCopy() { g.frame_copy = g.live; }
const PointerTable& Pointer_FrameCopy() { return g.frame_copy; }
void Pointer_Reset() { g = {}; }

}  // namespace skl

// A raft that hangs from gas bags. It sinks under a player, though never so far that he could not jump on,
// and rises again without him.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

constexpr int kDepth = 36;
constexpr int kStepsPerFrame = 9;  // of its way down, in which the bags are squeezed

}  // namespace

SKL_EVENT(o_gas_raft, Create_0) {
    event_inherited(self);
    self[fixed] = 0;
}

SKL_EVENT(o_gas_raft, Step_1) {
    bool laden = false;
    for (Self player : with(self, obj::o_player)) laden |= stands_on(player, self);
    const Num sunk = self[y] - self[ystart];
    const Num way = clamp((laden ? kDepth : 0) - sunk, -1, 1);
    for (Self body : resting_bodies(self)) {
        if (lies_on(body, self)) body[y] += way;
    }
    self[y] += way;
    self[image_index] = floor((sunk + way) / kStepsPerFrame);
}

}  // namespace game::props

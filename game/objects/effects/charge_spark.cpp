// A spark that the charge gun draws into its muzzle. Its frame shows how full the charge is.
#include "game/objects/players/player.h"

namespace game {
namespace {

const Var own{"own"};  // the player
const Var dis{"dis"};  // from the muzzle

constexpr int kStartDistance = 20, kPull = 2;

}  // namespace

SKL_METHOD(o_eft11, Create_0, sync_pos) {
    const Self player = self[own];
    const Val offset = player[get_muzzle]();
    self[x] = player[x] + player[image_xscale] * offset[0] + lengthdir_x(self[dis], self[dir]);
    self[y] = player[y] + offset[1] + lengthdir_y(self[dis], self[dir]);
}

SKL_EVENT(o_eft11, Create_0) {
    self[own] = noone;
    self[dis] = kStartDistance;
    self[image_speed] = 0;
}

SKL_IMPLEMENT(o_eft11, Create_0, init) {
    self[own] = args[0];
    self[dir] = args[1];
    self[image_index] = args[2];
    self[sync_pos]();
}

SKL_EVENT(o_eft11, Step_2) {
    self[dis] -= kPull;
    if (self[dis] < 0 || !instance_exists(self[own])) return instance_destroy(self);
    self[sync_pos]();
}

}  // namespace game

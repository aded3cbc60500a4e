// A spark that the charge gun draws into its muzzle. Its frame shows how full the charge is.
#include "game/game.h"

namespace game {
namespace {

const Var own{"own"};  // the player
const Var dis{"dis"};  // from the muzzle

constexpr int kStartDistance = 20, kPull = 2;

struct Pose {
    const char* state;
    Point muzzle[3];  // by the owner's kind
};

constexpr Pose kPoses[] = {
    {"stand", {{14, -22}, {15, -25}, {20, -22}}},
    {"duck", {{20, -8}, {19, -6}, {23, -6}}},
    {"jump", {{0, -8}, {0, -8}, {0, -8}}},
    {"aim_up", {{1, -40}, {2, -38}, {5, -40}}},
    {"fall_up", {{1, -40}, {2, -38}, {5, -40}}},
    {"walk_up", {{1, -40}, {2, -38}, {7, -40}}},
    {"aim_up45", {{9, -35}, {10, -38}, {17, -33}}},
    {"walk_up45", {{9, -35}, {10, -38}, {17, -33}}},
    {"fall_up45", {{9, -35}, {10, -38}, {17, -33}}},
    {"aim_down", {{9, -14}, {12, -15}, {15, -13}}},
    {"fall_down45", {{9, -14}, {12, -15}, {15, -13}}},
    {"walk_down", {{9, -14}, {12, -15}, {17, -12}}},
    {"fall_down", {{2, -10}, {-1, -7}, {5, -6}}},
};

Point muzzle_offset(Self player) {
    const int column = is_any_of(player[kind], 0, 1) ? player[kind].to_int() : 2;
    for (const Pose& pose : kPoses) {
        if (player[anim] == pose.state) return pose.muzzle[column];
    }
    return kPoses[0].muzzle[column];
}

}  // namespace

SKL_METHOD(o_eft11, Create_0, sync_pos) {
    const Self player = self[own];
    const Point offset = muzzle_offset(player);
    self[x] = player[x] + player[image_xscale] * offset.x + lengthdir_x(self[dis], self[dir]);
    self[y] = player[y] + offset.y + lengthdir_y(self[dis], self[dir]);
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

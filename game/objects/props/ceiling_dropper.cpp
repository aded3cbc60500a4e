// A ceiling that drops enemies from six chutes, sweeping to and fro. Its stage controller moves it, and
// starts and stops it. It hurts on touch.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

const Var count{"count"};          // plain enemies since the last that shoots
const Var create_tm{"create_tm"};  // steps between two drops

constexpr int kSweep[] = {0, 2, 4, 2};  // the first of the two chutes to choose from, by step
constexpr int kChuteDepth = 24;
constexpr int kPlainDrops = 3;

}  // namespace

Num chute_x(Self borer, Num number) { return borer[x] + 24 + 72 * number; }

SKL_EVENT(o_plat11, Create_0) {
    self[depth] = 9;
    self[step] = 0;
    self[create_tm] = 60;
    self[count] = 0;
}

SKL_IMPLEMENT(o_plat11, Create_0, init) { self[alarm][0] = self[create_tm]; }
SKL_METHOD(o_plat11, Create_0, stop) { self[alarm][0] = -1; }

SKL_EVENT(o_plat11, Alarm_0) {
    const int pair = kSweep[self[step].to_int()];
    const Num chute = choose(pair, pair + 1);
    self[step] = (self[step] + 1) % std::size(kSweep);
    const int enemy = self[count] == kPlainDrops ? obj::falling_gun_pod : obj::falling_mine;
    self[count] = (self[count] + 1) % (kPlainDrops + 1);
    create(chute_x(self, chute), self[y] + kChuteDepth, enemy);
    self[alarm][0] = self[create_tm];
}

SKL_EVENT(o_plat11, Collision_o_player) { hurt_on_touch(self.other()); }

}  // namespace game::props

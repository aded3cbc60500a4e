// Things that are only seen: flashes and explosions that play once, wrecks that stay, and the glows out of
// which something appears.
#include "game/objects/bullets/bullet.h"

namespace game {
namespace {

const Var loops{"loops"};  // how often its sprite has played

constexpr int kWreckDepth = 9;  // behind the living, in front of the ground

}  // namespace

SKL_FAMILY(effects) {
    for (const char* flash : {"o_eft_muzzle", "o_eft_hit", "o_eft_burst", "o_eft_explosion",
                              "o_eft_missile_burst", "o_eft_bridge_blast", "o_eft_warp_flash"})
        define_event(flash, "Other_7", [](Self self) { instance_destroy(self); });
    for (const char* wreck : {"o_eft_lobber_wreck", "o_eft_barrier_wreck", "o_eft_cannon_wreck",
                              "o_eft_gun_wreck", "o_eft_landed_block"})
        define_event(wreck, "Create_0", [](Self self) { self[depth] = kWreckDepth; });
}

SKL_EVENT(o_eft_enemy_spawn, Other_7) { hatch(self, obj::tick)[image_xscale] = self[image_xscale]; }

SKL_EVENT(o_eft_bomb_spawn, Create_0) { self[loops] = 0; }
SKL_IMPLEMENT(o_eft_bomb_spawn, Create_0, init) { self[dx] = args[0]; }

SKL_EVENT(o_eft_bomb_spawn, Other_7) {
    self[loops] += 1;
    if (self[loops] < 2) return;
    instance_destroy(self);
    create(self[x], self[y], obj::o_blt_e_hung_bomb)[init](self[dx]);
}

}  // namespace game

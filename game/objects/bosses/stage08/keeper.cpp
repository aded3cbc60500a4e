#include "game/objects/bosses/stage08/keeper.h"

#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game::keeper {
namespace {

constexpr int kTurnMargin = 10;
constexpr int kDeathLinks = 20;

}  // namespace

bool turn_at_view_edge(Self self) {
    const bool there = self[image_xscale] < 0 ? self[x] <= cam_x() + kTurnMargin
                                              : self[x] >= cam_x() + kViewWidth - kTurnMargin;
    if (there) self[image_xscale] *= -1;
    return there;
}

Val release_mine(Self self) { return create(muzzle(self, 14, -34), obj::o_blt_e_boss_throw); }

void begin_dying(Self self) {
    begin_explosion_chain(self);
    fall_apart(self, {.drops = true, .delay = half_of_chain(kDeathLinks)});
}

void continue_dying(Self self) {
    if (!continue_chain_to_blast(self, kDeathLinks)) return;
    instance_destroy(self);
    report_to_stage(self);
    play_sound(snd::explosion_final, kHighPriority);
}

}  // namespace game::keeper

void game::wake_keepers(Self self) {
    self[last] = 2;
    for (Self each : with(self, obj::walrus)) {  // he is the angler's parent
        each[unhit] = kShotsHurt;
        each[start]();
    }
}

// The cuckoo, which flies to and fro between the bounds that `init` gives it and spits fans at the players.
// The gargoyles that are awake fall with it.
#include "game/objects/bosses/stage05/clockwork.h"
#include "game/scripts/hit_flash.h"

namespace game {
namespace {

constexpr double kSizeInside = 0.25;

}  // namespace

SKL_EVENT(o_enemy38, Create_0) {
    set_up_clockwork(self, per_player(600));
    self[met] = 1;
    self[unhit] = kShotsHurt;
    self[xspd] = 2;
    self[shot_tm] = 70;
    self[act_time] = self[shot_tm];
    self[bspd] = 2;
}

SKL_SHARED_METHOD(o_enemy38, Create_0, init, set_patrol_bounds);

SKL_STATES(o_enemy38) {
    anim_add(self, kMove, {.event = kAirLogic, .image = {0, 1, 2, 3, 0, 1, 4, 5}, .time = evenly(8, 4)});
    anim_switch(self, kMove);
}

SKL_AIR_LOGIC(o_enemy38) {
    if (every(self, act_time, self[shot_tm])) shoot_fan_at_player(self, obj::o_blt_e_fan, 3, 15);
    patrol(self);
}

SKL_DEATH(o_enemy38) {
    blow_up(self, self[x], self[y]);
    fall_apart(self, {.drops = true});
    fell_woken_gargoyles(self);
    report_to_stage(self);
    fire_dblt(self, self[x], self[y]);
}

SKL_EVENT(o_enemy38, Draw_0) {
    const HitFlash flash(self);
    const Num size = kSizeInside + (1 - kSizeInside) * share_out(self);
    draw_coming_out(self, size, size);
}

}  // namespace game

// The fang that the seraph carries. It heals, faster with each phase, and now and then calls down a serpent.
// Its death ends the fight.
#include "game/objects/bosses/stage12/cathedral.h"

namespace game {
namespace {

const Var maxhp{"maxhp"};
const Var ahp{"ahp"};            // what it regains at a time
const Var shake_tm{"shake_tm"};  // steps between two serpents
const Var atime{"atime"};        // steps until the next
const Var si{"si"};              // and its side, 0 or 1

constexpr int kHealingSteps = 40;
constexpr int kHastePerPhase = 180;

void call_serpent(Self self) {
    const Val serpent = create(cam_x() + 160 + self[si] * 96, cam_y() - 16, obj::serpent);
    serpent[init](self[si], cam_x() + 16, cam_x() + kViewWidth - 16, cam_y() + 136, cam_y() + 184);
    self[si] = 1 - self[si];
}

}  // namespace

SKL_EVENT(o_enemy84b, Create_0) {
    set_up_relic(self, 8);
    self[maxhp] = per_player(4000);
    self[maxsp] = per_player(1400);
    self[hp] = self[maxhp];
    self[old_hp] = self[hp];
    self[unhit] = kShotsHurt;
    self[ahp] = 2;
    self[shake_tm] = 2600;
    self[atime] = self[shake_tm];
    self[si] = 0;
    self[step] = 0;
}

// The thresholds are fixed, so that healing neither brings a phase nearer nor undoes one.
SKL_IMPLEMENT(o_enemy84b, Create_0, checkhp) {
    const Num threshold = self[maxhp] - (self[step] + 1) * self[maxsp];
    if (threshold <= 0 || self[old_hp] <= threshold || self[hp] > threshold) return;
    self[step] += 1;
    self[old_hp] = self[hp];
    self[ahp] += 1;
    self[shake_tm] -= kHastePerPhase;
}

SKL_STATE_METHOD(o_enemy84b, idle_update) { self[hp] = min(self[hp] + self[ahp], self[maxhp]); }

SKL_STATES(o_enemy84b) {
    anim_add(self, kIdle,
             {.event = kAirLogic, .image = {0}, .time = {kHealingSteps}, .update = self[idle_update]});
    anim_switch(self, kIdle);
}

SKL_AIR_LOGIC(o_enemy84b) {
    if (every(self, atime, self[shake_tm])) call_serpent(self);
}

SKL_HURT(o_enemy84b) { self[checkhp](); }

SKL_DEATH(o_enemy84b) {
    instance_destroy(self);
    instance_destroy(obj::o_bullet_e);
    for (const int object : {obj::seraph, obj::serpent, obj::cherub}) {
        for (Self follower : with(self, object)) event_user(follower, kDie);
    }
    report_to_stage(self);
}

}  // namespace game

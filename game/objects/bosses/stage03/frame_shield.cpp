// A shield of the great frame's furnace. It swallows shots and moves clockwise round a diamond, resting at
// each corner after an aimed shot.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var idle_tm{"idle_tm"};  // the rest at a corner
const Var dis{"dis"};          // the steps that a side takes

constexpr Point kSides[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
constexpr int kSideCount = std::size(kSides);

void travel(Self self) {
    if (const int side = self[step].to_int(); side >= 0 && side < kSideCount) {
        self[x] += kSides[side].x * self[spd];
        self[y] += kSides[side].y * self[spd];
    }
    if (!every(self, act_time, self[idle_tm])) return;
    self[step] = (self[step] + 1) % kSideCount;
    shoot_at_player(self, obj::o_blt_e_aimed, offset(self), self[bspd]);
    anim_switch(self, kIdle);
}

}  // namespace

SKL_EVENT(o_enemy24, Create_0) {
    event_inherited(self);
    self[met] = 1;
    self[boss] = 1;
    self[visible] = true;
    self[y] += 1;
    self[unhit] = kShotsAbsorbed;
    self[spd] = 1;
    self[bspd] = 1.5;
    self[idle_tm] = 60;
    self[act_time] = self[idle_tm];
}

SKL_IMPLEMENT(o_enemy24, Create_0, init) {
    self[step] = args[0];
    self[dis] = args[1];
}

SKL_STATE_METHOD(o_enemy24, move_start) { self[act_time] = self[dis]; }

SKL_STATES(o_enemy24) {
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0, 1, 2, 1}, .time = evenly(4, 6)});
    anim_add(self, kMove,
             {.event = kGroundLogic, .image = {0, 1, 2, 1}, .time = evenly(4, 6), .start = self[move_start]});
    anim_switch(self, kIdle);
}

SKL_GROUND_LOGIC(o_enemy24) {
    if (!in_state(self, kIdle)) {
        travel(self);
    } else if (act_time_over(self)) {
        anim_switch(self, kMove);
    }
}

SKL_DEATH(o_enemy24) { blow_up(self, self[x], self[y]); }

}  // namespace game

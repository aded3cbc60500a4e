// The furnace in the middle of the great frame. It calls in troopers, sweeps the floor with two crossing
// streams, and when hurt enough shuts for a while and puts out four turrets. Dead, it stays on unseen for the
// controller to read, until the frame removes it.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

const Var come_tm{"come_tm"};  // the pause between troopers
const Var man{"man"};          // which of them comes next
const Var sdir{"sdir"};        // how far the sweep has turned

struct Reinforcement {
    int object;
    int view_x;
};
constexpr int kLeftDoor = -4, kRightDoor = kViewWidth + 4, kDoorY = 216;
constexpr Reinforcement kReinforcements[] = {
    {obj::fast_knife_runner, kRightDoor}, {obj::fast_knife_runner, kLeftDoor},
    {obj::carbine_runner, kRightDoor},    {obj::fast_knife_runner, kLeftDoor},
    {obj::fast_knife_runner, kRightDoor}, {obj::carbine_runner, kLeftDoor},
};

// How far to each side the turrets appear, each time it shuts.
struct Sockets {
    int upper, lower;
};
constexpr Sockets kSockets[] = {{48, 112}, {112, 80}, {80, 48}, {144, 144}};
constexpr int kUpperRow = -31, kLowerRow = 41;

constexpr int kPulsesToSweep = 26, kMostPulses = 36;
constexpr int kSweepTurn = 4, kSweepPause = 4, kSweepSpeed = 8;

void create_turret_pair(Self self, int across, int row) {
    create(offset(self, -across, row), obj::frame_turret);
    create(offset(self, across, row), obj::frame_turret);
}

}  // namespace

SKL_EVENT(o_enemy22, Create_0) {
    event_inherited(self);
    self[met] = 1;
    self[boss] = 1;
    self[hp] = per_player(2200);
    begin_phases(self, per_player(450));
    self[visible] = true;
    self[unhit] = kShotsHurt;
    self[step] = 0;
    self[come_tm] = 660;
    self[act_time] = self[come_tm];
    self[count] = 0;  // pulses since the last sweep
    self[sdir] = 0;
    self[man] = 0;
}

SKL_IMPLEMENT(o_enemy22, Create_0, checkhp) { result = phase_completed(self); }

SKL_EVENT(o_enemy22, Alarm_0) {
    if (self[hp] <= 0) return;
    shoot(obj::o_blt_e_fast, offset(self), self[sdir] - 180, kSweepSpeed);
    shoot(obj::o_blt_e_fast, offset(self), -self[sdir], kSweepSpeed);
    self[sdir] += kSweepTurn;
    if (self[sdir] <= 180) {
        self[alarm][0] = kSweepPause;
    } else {
        self[count] = 0;
    }
}

SKL_STATE_METHOD(o_enemy22, idle_update) {
    if (args[0] != 0 || self[count] >= kMostPulses) return;
    self[count] += 1;
    if (self[count] != kPulsesToSweep) return;
    self[alarm][0] = 1;
    self[sdir] = 0;
}

SKL_STATE_METHOD(o_enemy22, hide_start) {
    self[unhit] = kShotsPass;
    if (self[step] < std::size(kSockets)) {
        const Sockets& sockets = kSockets[self[step].to_int()];
        create_turret_pair(self, sockets.upper, kUpperRow);
        create_turret_pair(self, sockets.lower, kLowerRow);
    }
    self[step] += 1;
}

// Killed while shut, it must not become a target again.
SKL_STATE_METHOD(o_enemy22, hide_update) {
    if (self[visible]) self[unhit] = kShotsHurt;
    anim_switch(self, kIdle);
}

SKL_STATES(o_enemy22) {
    anim_add(self, kIdle,
             {.event = kGroundLogic,
              .image = {0, 1, 2, 3, 2, 1},
              .time = evenly(6, 6),
              .update = self[idle_update]});
    anim_add(self, kHide,
             {.event = kGroundLogic,
              .image = {0},
              .time = {120},
              .start = self[hide_start],
              .update = self[hide_update]});
    anim_switch(self, kIdle);
}

SKL_GROUND_LOGIC(o_enemy22) {
    if (!self[visible] || !every(self, act_time, self[come_tm])) return;
    const Reinforcement& next = kReinforcements[self[man].to_int()];
    create(cam_x() + next.view_x, kDoorY, next.object);
    self[man] = (self[man] + 1) % std::size(kReinforcements);
}

SKL_DEATH(o_enemy22) {
    explode_at(offset(self));
    play_sound(snd::explosion, kNormalPriority);
    leave_picture(self);
    set_exposed(self, false);
    self[alarm][0] = -1;
    take_all_enemies_along(self);
    report_to_stage(self);
}

SKL_HURT(o_enemy22) {
    if (self[checkhp]()) anim_switch(self, kHide);
}

}  // namespace game

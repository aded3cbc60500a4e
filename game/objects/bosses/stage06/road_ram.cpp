// The road ram, which bars the way twice in stage 6. It drives in from the right, then sweeps the ground with
// shots and throws pairs of shells. Only its pressure gauge, o_enemy45a, can be damaged.
#include "game/objects/bosses/boss.h"
#include "runtime/script/pictures.h"

namespace game {
namespace {

const Var core{"core"}, wpn{"wpn"};  // the gauge and the piston
const Var bomb_tm{"bomb_tm"};        // steps between two throws

constexpr int kCoreAcross = -12, kPistonAcross = -33;
constexpr double kDriveSpeed = 1.4;
constexpr int kDriveSteps = 120;
constexpr int kSweepFrom = 250, kSweepPerShot = -13;
constexpr int kDeathLinks = 10;

constexpr int kSecondRamFrom = 4000;  // which has a look of its own

void drive_in(Self self) {
    self[x] -= kDriveSpeed;
    self[core][x] = self[x] + kCoreAcross;
    self[wpn][x] = self[x] + kPistonAcross;
    if (!act_time_over(self)) return;
    self[unhit] = kShotsPass;
    audio_stop_sound(snd::boss_engine);
    anim_switch(self, kShot);
    self[core][unhit] = kShotsHurt;
    anim_switch(self[wpn], kIdle);
}

void throw_shell(Self self, double slowest, double fastest) {
    const Val shell = create(offset(self, -4, -35), obj::lobbed_shell);
    shell[init](-random_range(slowest, fastest), -3);
}

}  // namespace

SKL_EVENT(o_enemy45, Create_0) {
    event_inherited(self);
    if (self[x] > kSecondRamFrom) self[sprite_index] = asset_get_index("s_enemy45_second");
    self[depth] = 9;
    self[boss] = 1;
    self[core] = create(offset(self, kCoreAcross, -39), obj::road_ram_gauge);
    self[core][owner] = self[id];
    self[wpn] = create(offset(self, kPistonAcross, -23), obj::road_ram_piston);
    self[bspd] = 2;
    self[bomb_tm] = 240;
    play_sound_loop(snd::boss_engine, kLowPriority);
    self[act_time] = kDriveSteps;
    wake(self);
    self[unhit] = kShotsAbsorbed;
}

SKL_STATE_METHOD(o_enemy45, shot_start) { self[act_time] = self[bomb_tm]; }

SKL_STATE_METHOD(o_enemy45, shot_update) {
    const Num frame = args[0];
    if (frame == 0) return;
    fire(self, offset(self, -43, -41), kSweepFrom + kSweepPerShot * frame);
}

SKL_STATE_IMPLEMENT(o_enemy45, die_start) {
    begin_explosion_chain(self);
    event_user(self[wpn], kDie);
    leave_picture(self[core]);
    fall_apart(self, {.delay = half_of_chain(kDeathLinks)});
}

SKL_STATE_IMPLEMENT(o_enemy45, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks)) return;
    instance_destroy(self);
    report_to_stage(self);
    instance_destroy(self[core]);
}

SKL_STATES(o_enemy45) {
    anim_add(self, kCome, {.event = kGroundLogic, .image = {0, 1}, .time = evenly(2, 4)});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {2, 2, 2, 2, 2, 2},
              .time = {90, 110, 130, 150, 170, 190},
              .start = self[shot_start],
              .update = self[shot_update]});
    add_die_state(self, kAirLogic, 2, kLinkSteps);
    anim_switch(self, kCome);
}

SKL_GROUND_LOGIC(o_enemy45) {
    if (in_state(self, kCome)) {
        drive_in(self);
    } else if (every(self, act_time, self[bomb_tm])) {
        throw_shell(self, 1.2, 2);
        throw_shell(self, 2.6, 3.4);
    }
}

SKL_DEATH(o_enemy45) { anim_switch(self, kDying); }

SKL_EVENT(o_enemy45a, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[hp] = per_player(1400);
    wake_covered(self);
    self[boss] = 1;
    self[unhit] = kShotsAbsorbed;
}

SKL_STATES(o_enemy45a) {
    anim_add(self, kIdle, {.event = kGroundLogic, .image = {0}});
    anim_switch(self, kIdle);
}

SKL_DEATH(o_enemy45a) {
    self[unhit] = kShotsPass;
    event_user(self[owner], kDie);
}

}  // namespace game

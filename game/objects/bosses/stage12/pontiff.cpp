// The pontiff, enthroned in the choir. His three parts wait until the stage switches them to kIdle, and then
// each keeps its own time: the maw in his robe lobs and spits by turns, his horn sweeps a fan, and his mask
// opens on the flame that is his life.
#include "game/objects/bosses/openings.h"
#include "game/objects/bosses/stage12/cathedral.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

const Var sx{"sx"}, sy{"sy"};  // the maw
const Var bdir{"bdir"};        // the direction of a burst, or where a fan begins
const Var idle_update{"idle_update"}, shot_update{"shot_update"};

enum Volley { kLobs, kSpit };

constexpr Blasts kBlasts{{-24, -96}, {48, -8}};
constexpr int kLobShots = 14;
constexpr int kSpitAims[] = {180, 180, 180, 180, 180, 180, 180, 170, 160};
constexpr int kBurstShots = 8, kOpenTicks = 40;
constexpr int kFanShots = 6, kFanTicks = 10, kFanSpacing = 12;

// A part rests, and then ticks through a volley.
struct Rhythm {
    std::vector<Num> rest_frames, rest_time;
    int volley_frame, tick;
};

void add_states(Self self, const Rhythm& rhythm) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kGroundLogic,
              .image = rhythm.rest_frames,
              .time = rhythm.rest_time,
              .update = self[idle_update]});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {rhythm.volley_frame},
              .time = {rhythm.tick},
              .update = self[shot_update]});
    anim_switch(self, kWait);
}

void begin_volley(Self self) {
    self[count] = 0;
    anim_switch(self, kShot);
}

}  // namespace

void wake_pontiff(Self self) {
    for (const int part : {obj::pontiff, obj::pontiff_flame, obj::pontiff_horn})
        switch_all(self, part, kIdle);
}

// The body.

SKL_EVENT(o_enemy85, Create_0) {
    set_up_relic(self, 9);
    create(offset(self, 9, -105), obj::pontiff_flame);
    create(offset(self, -9, -74), obj::pontiff_horn);
    self[count] = 0;
    self[step] = kLobs;
    self[sx] = self[x] + 13;
    self[sy] = self[y] - 15;
    self[undmg] = 0;
}

SKL_STATE_IMPLEMENT(o_enemy85, idle_update) { begin_volley(self); }

SKL_STATE_IMPLEMENT(o_enemy85, shot_update) {
    const int fired = self[count].to_int();
    const Point maw{self[sx], self[sy]};
    self[count] += 1;
    if (self[step] == kLobs && fired < kLobShots) {
        create(maw, obj::o_blt_e_high_lob)[init](-random_range(2, 6), -5.5);
    } else if (self[step] == kSpit && fired < std::ssize(kSpitAims)) {
        shoot(obj::o_blt_e_fan, maw, kSpitAims[fired], 5);
    } else {
        self[step] = self[step] == kLobs ? kSpit : kLobs;
        anim_switch(self, kIdle);
    }
}

SKL_STATE_IMPLEMENT(o_enemy85, die_start) { begin_collapse(self, kBlasts); }
SKL_STATE_IMPLEMENT(o_enemy85, die_update) { continue_collapse(self, kBlasts, {}); }

SKL_STATES(o_enemy85) {
    add_states(self, {.rest_frames = {0}, .rest_time = {300}, .volley_frame = 0, .tick = 16});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
}

// The flame.

SKL_EVENT(o_enemy85a, Create_0) {
    set_up_relic(self, 8);
    self[hp] = per_player(2500);
    begin_phases(self, per_player(900));
    self[bspd] = 3.8;
}

SKL_IMPLEMENT(o_enemy85a, Create_0, checkhp) { result = phase_completed(self); }

SKL_STATE_IMPLEMENT(o_enemy85a, idle_update) {
    if (args[0] != 0) return;
    self[unhit] = kShotsHurt;
    begin_volley(self);
}

SKL_STATE_IMPLEMENT(o_enemy85a, shot_update) {
    self[count] += 1;
    if (self[count] == 1) self[bdir] = get_near_player_dir(self[x], self[y]);
    if (self[count] <= kBurstShots) shoot(obj::o_blt_e_stream, offset(self), self[bdir], self[bspd]);
    if (self[count] <= kOpenTicks) return;
    self[unhit] = kShotsPass;
    anim_switch(self, kClose);
}

SKL_STATE_METHOD(o_enemy85a, close_update) { anim_switch(self, kIdle); }

SKL_STATES(o_enemy85a) {
    add_states(self, {.rest_frames = {0, 1}, .rest_time = {120, 140}, .volley_frame = 2, .tick = 3});
    anim_add(self, kClose, {.event = kGroundLogic, .image = {1}, .time = {20}, .update = self[close_update]});
}

SKL_HURT(o_enemy85a) {
    if (self[checkhp]()) self[bspd] += 0.2;
}

SKL_DEATH(o_enemy85a) {
    instance_destroy(obj::o_bullet_e);
    instance_destroy(self);
    instance_destroy(obj::pontiff_horn);
    for (Self body : with(self, obj::pontiff)) anim_switch(body, kDying);
    report_to_stage(self);
}

// The horn.

SKL_EVENT(o_enemy85b, Create_0) {
    set_up_relic(self, 8);
    self[bspd] = 3;
}

SKL_STATE_IMPLEMENT(o_enemy85b, idle_update) {
    if (args[0] != 0) return;
    self[bdir] = random_range(130, 150);
    begin_volley(self);
}

SKL_STATE_IMPLEMENT(o_enemy85b, shot_update) {
    self[count] += 1;
    if (self[count] > kFanTicks) {
        anim_switch(self, kIdle);
    } else if (self[count] <= kFanShots) {
        shoot(obj::o_blt_e_aimed, offset(self), self[bdir] + self[count] * kFanSpacing, self[bspd]);
    }
}

SKL_STATES(o_enemy85b) {
    add_states(self, {.rest_frames = {0, 1}, .rest_time = {280, 300}, .volley_frame = 1, .tick = 8});
}

}  // namespace game

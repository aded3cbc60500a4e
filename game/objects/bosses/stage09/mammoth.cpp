// The mammoth, the flying fortress that ends stage 9. It sways high up and throws missiles, then cruises low
// and drops bombs. It can be hurt once the shell over its snout is gone.
#include "game/objects/bosses/boss.h"
#include "game/objects/bosses/hover.h"
#include "game/objects/bosses/openings.h"

namespace game {
namespace {

constexpr State kSink{"fly2"}, kCruise{"fly3"}, kClimb{"fly4"};

const Var by{"by"}, by2{"by2"};  // the heights of swaying and of cruising
const Var lowhp{"lowhp"};        // from here down it fights harder
const Var shell{"shell"};
const Var fly_spd{"fly_spd"}, fly_tm{"fly_tm"};  // of the sway
const Var fire_tm{"fire_tm"};                    // steps between two pairs of bombs
const Var ytime{"ytime"};                        // steps for one degree of the bob

constexpr int kBob = 32;
constexpr double kCruiseSpeed = 1.6;
constexpr int kInnerTower = 40, kOuterTower = 60;
constexpr int kInnerChute = 56, kOuterChute = 88, kChuteDepth = 17;
constexpr int kBombPairs = 4;
constexpr int kDeathLinks = 20;
constexpr int kBeatFrames = 6, kBeatSteps = 5;  // of its ears

bool is_low(Self self) { return self[hp] <= self[lowhp]; }

Val attach(Self self, int object, int below) {
    const Val part = create(offset(self, 0, below), object);
    part[init](below);
    return part;
}

void carry(Self self, const Var& name_of_part) {
    for (Self part : with(self, self[name_of_part])) {
        part[x] = self[x];
        part[y] = self[y] + part[dy];
    }
}

// One from each side, so many degrees outwards from straight up.
void launch_pair(Self self, int missile, int tower, Num outwards) {
    for (const int side : {-1, 1})
        create(offset(self, side * tower), missile)[init](90 - side * outwards, self[dy]);
}

void hang_bombs(Self self) {
    const int chute = self[step] % 2 == 0 ? kInnerChute : kOuterChute;
    self[act_time] = self[fire_tm];
    for (const int across : {-chute, chute}) {
        create(offset(self, across, kChuteDepth), obj::o_eft_bomb_spawn)[init](across);
    }
}

// One step of yspd; true on arrival.
bool reach_height(Self self, Num height) {
    const Num next = self[y] + self[yspd];
    const bool arrived = self[yspd] > 0 ? next >= height : next <= height;
    self[y] = arrived ? height : next;
    return arrived;
}

void arrive(Self self) {
    anim_switch(self, kFly);
    anim_switch(self[gun], kShot);
    for (Self part : with(self, self[shell])) part[unhit] = kShotsHurt;
}

void sway(Self self) {
    if (act_time_over(self)) {
        self[yspd] = 1;
        anim_switch(self, kSink);
    }
    fly_across(self, self[fly_spd]);
    self[swing_time] += 1;
    self[y] = swing(self, self[by] - kBob, self[by] + kBob, 180, self[ytime]);
}

void cruise(Self self) {
    fly_across(self, kCruiseSpeed);
    if (act_time_over(self)) {
        if (self[step] < kBombPairs - 1) {
            self[step] += 1;
            hang_bombs(self);
        } else {
            self[yspd] = -1;
            anim_switch(self, kClimb);
        }
    }
    for (const int object : {obj::o_eft_bomb_spawn, obj::o_blt_e_hung_bomb}) {
        for (Self load : with(self, object)) load[x] = self[x] + load[dx];
    }
}

void explode_on_hull(Self self) { explode_within(offset(self, -64, -16), offset(self, 64, 20)); }

}  // namespace

Val call_mammoth(Num arena_left) {
    constexpr int kSwayHeight = 56, kCruiseHeight = 88, kArenaFloor = 184, kMargin = 32;
    const Val made = create(arena_left + kViewWidth / 2, -40, obj::mammoth);
    made[init](kSwayHeight, kCruiseHeight, arena_left + kMargin, arena_left + kViewWidth - kMargin,
               kArenaFloor);
    return made;
}

SKL_EVENT(o_enemy60, Create_0) {
    event_inherited(self);
    self[depth] = 9;
    self[y] += 1;
    self[boss] = 1;
    self[hp] = per_player(2400);
    self[lowhp] = per_player(800);
    self[shell] = attach(self, obj::mammoth_shell, 5);
    self[gun] = attach(self, obj::mammoth_gun, 35);
    self[visible] = true;
    self[xdir] = 1;
    self[yspd] = 0.6;
    self[step] = 0;
    self[fly_spd] = 1.3;
    self[fly_tm] = 360;
    self[fire_tm] = 100;
    begin_phases(self, 150 + 100 * global[two]);
}

SKL_IMPLEMENT(o_enemy60, Create_0, init) {
    self[by] = args[0];
    self[by2] = args[1];
    self[min_x] = args[2];
    self[max_x] = args[3];
    self[dy] = args[4];  // the ground, where its missiles burst
}

SKL_IMPLEMENT(o_enemy60, Create_0, get_hp) {
    Num total = self[hp];
    for (Self part : with(self, self[shell])) total += part[hp];
    result = total;
}

SKL_METHOD(o_enemy60, Create_0, shell_die) {
    self[shell] = noone;
    self[unhit] = kShotsHurt;
    self[fly_spd] = 1.4;
}

SKL_IMPLEMENT(o_enemy60, Create_0, checkhp) { result = phase_completed(self); }

SKL_STATE_METHOD(o_enemy60, fly_start) {
    self[act_time] = self[fly_tm];
    self[swing_time] = 0;
    self[ytime] = is_low(self) ? 0.7 : 0.8;
}

SKL_STATE_METHOD(o_enemy60, fly_update) {
    const Num outwards = random_range(20, 50);
    launch_pair(self, obj::mammoth_missile, kInnerTower, outwards);
    if (is_low(self)) launch_pair(self, obj::mammoth_missile, kOuterTower, outwards + 20);
}

SKL_STATE_METHOD(o_enemy60, fly3_start) {
    self[step] = 0;
    head_for_middle(self);
    hang_bombs(self);
}

SKL_STATE_IMPLEMENT(o_enemy60, die_start) {
    self[unhit] = kShotsPass;
    self[step] = 0;
    explode_on_hull(self);
    leave_picture(self[gun]);
    fall_apart(self, {.drops = true, .delay = half_of_chain(kDeathLinks)});
}

SKL_STATE_IMPLEMENT(o_enemy60, die_update) {
    if (!continue_chain_to_blast(self, kDeathLinks, explode_on_hull)) return;
    instance_destroy(self);
    instance_destroy(self[gun]);
    report_to_stage(self);
    play_sound(snd::explosion_final, kHighPriority);
}

SKL_STATES(o_enemy60) {
    for (const State state : {kCome, kSink, kClimb})
        anim_add(self, state, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly,
             {.event = kAirLogic,
              .image = {0},
              .time = {90},
              .start = self[fly_start],
              .update = self[fly_update]});
    anim_add(self, kCruise, {.event = kAirLogic, .image = {0}, .start = self[fly3_start]});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kCome);
}

SKL_AIR_LOGIC(o_enemy60) {
    if (in_state(self, kCome)) {
        if (reach_height(self, self[by])) arrive(self);
    } else if (in_state(self, kFly)) {
        sway(self);
    } else if (in_state(self, kSink)) {
        if (reach_height(self, self[by2])) anim_switch(self, kCruise);
    } else if (in_state(self, kCruise)) {
        cruise(self);
    } else if (in_state(self, kClimb) && reach_height(self, self[by])) {
        head_for_middle(self);
        anim_switch(self, kFly);
    }
    carry(self, shell);
    carry(self, gun);
}

SKL_HURT(o_enemy60) {
    if (self[checkhp]()) launch_pair(self, obj::fast_missile, kInnerTower, 35);
}

SKL_DEATH(o_enemy60) {
    anim_switch(self[gun], kDying);  // first, since its picture is taken as the mammoth begins to die
    anim_switch(self, kDying);
    instance_destroy(obj::o_eft_bomb_spawn);
    instance_destroy(obj::o_bullet_e);
    for (const int object : {obj::pot_gunner, obj::mammoth_missile}) {
        for (Self enemy : with(self, object)) event_user(enemy, kDie);
    }
    report_to_stage(self);
}

SKL_EVENT(o_enemy60, Draw_0) {
    if (!in_state(self, kDying)) self[image_index] = num_time(kBeatFrames * kBeatSteps, kBeatSteps);
    event_inherited(self);
}

}  // namespace game

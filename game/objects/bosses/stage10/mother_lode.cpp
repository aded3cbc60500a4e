// The Mother Lode (o_enemy69), the spider that ends stage 10. She can be hurt only while her skull is open to
// spit, and all the while she lays ticks and sends out seekers. Her lantern (o_enemy70) cannot be hurt, and
// fires to a beat of its own.
#include "game/objects/bosses/boss.h"
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

const Var shot_update{"shot_update"};
const Var shot2_tm{"shot2_tm"};  // the pause between pairs of seekers
const Var atime{"atime"};        // steps until the next

// The frames of both firing cycles.
enum Beat { kFirstVolley = 2, kSecondVolley, kThirdVolley, kShutting };

constexpr int kFiercestPhase = 2;  // the short one that follows has fewer attacks
constexpr int kEggSacReach = 68;
constexpr int kLanternHeight = 88;  // above the floor
constexpr int kDeathLinks = 16;
constexpr int kLegFrames = 4, kLegSteps = 12;

void hang_in_lair(Self self) {
    event_inherited(self);
    self[y] += 1;
    self[depth] = 9;
    self[boss] = 1;
    self[visible] = true;
    self[step] = 0;
}

void add_firing_cycle(Self self, const std::vector<Num>& ends) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kAirLogic, .image = {0, 1, 2, 2, 2, 1}, .time = ends, .update = self[shot_update]});
}

void spit(Self self, int side, int spread) {
    shoot(obj::o_blt_e_slow, offset(self, 4 * side, 22), 270 + spread * side, 1.6);
}

Num pose_of_legs() { return num_time(kLegFrames * kLegSteps, kLegSteps); }

void explode_on_skull(Self self) { explode_within(offset(self, -48, -24), offset(self, 48, 24)); }

}  // namespace

void wake_mother_lode(Self self) {
    switch_all(self, obj::mother_lode, kShot);
    switch_all(self, obj::mother_lode_lantern, kShot);
}

// The spider.

SKL_EVENT(o_enemy69, Create_0) {
    hang_in_lair(self);
    self[hp] = per_player(2800);
    begin_phases(self, per_player(900));
    self[shot_tm] = 240;
    self[act_time] = self[shot_tm];
    self[shot2_tm] = 360;
    self[atime] = self[shot2_tm];
}

SKL_IMPLEMENT(o_enemy69, Create_0, checkhp) { result = phase_completed(self); }

SKL_STATE_IMPLEMENT(o_enemy69, shot_update) {
    if (args[0] == kFirstVolley) {
        self[unhit] = kShotsHurt;
        for (const int side : {-1, 0, 1}) spit(self, side, 35);
    } else if (args[0] == kSecondVolley && self[step] == kFiercestPhase) {
        create(random_range(24, 392), cam_y(), obj::falling_gun_pod);
    } else if (args[0] == kThirdVolley && self[step] >= 1) {
        for (const int side : {-1, 1}) spit(self, side, 45);
    } else if (args[0] == kShutting) {
        self[unhit] = kShotsPass;
    }
}

SKL_STATE_IMPLEMENT(o_enemy69, die_start) {
    self[unhit] = kShotsPass;
    self[step] = 0;
    explode_on_skull(self);
    fall_apart(self, {.drops = true,
                      .parts = {{spr::enemy69_legs, pose_of_legs(), offset(self)}},
                      .delay = half_of_chain(kDeathLinks)});
}

SKL_STATE_IMPLEMENT(o_enemy69, die_update) {
    self[step] += 1;
    if (self[step] < kDeathLinks) {
        explode_on_skull(self);
        play_sound(snd::explosion, kLowPriority);
    } else {
        instance_destroy(self);
        play_sound(snd::explosion_final, kHighPriority);
        report_to_stage(self);
    }
}

SKL_STATES(o_enemy69) {
    add_firing_cycle(self, {140, 150, 180, 210, 240, 250});
    add_die_state(self, kAirLogic, 3, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy69) {
    if (in_state(self, kWait)) return;
    if (in_state(self, kShot) && every(self, act_time, self[shot_tm])) {
        for (const int side : {1, -1})
            create(offset(self, kEggSacReach * side, 5), obj::o_eft_enemy_spawn)[image_xscale] = side;
    }
    if (self[hp] > 0 && every(self, atime, self[shot2_tm])) {
        for (const int side : {-1, 1}) create(offset(self, 9 * side), obj::o_blt_e_seeker);
    }
}

SKL_DEATH(o_enemy69) {
    anim_switch(self, kDying);
    take_all_enemies_along(self);
    instance_destroy(obj::o_eft_enemy_spawn);
    report_to_stage(self);
}

SKL_HURT(o_enemy69) {
    if (!self[checkhp]()) return;
    self[step] += 1;
    for (Self lantern : with(self, obj::mother_lode_lantern)) lantern[step] += 1;
    self[shot2_tm] -= 30;
    self[shot_tm] -= 20;
}

SKL_EVENT(o_enemy69, Draw_0) {
    const Num pose = in_state(self, kWait) ? Num(0) : pose_of_legs();
    draw_sprite(self, spr::enemy69_legs, pose, self[x], self[y]);
    event_inherited(self);
}

// The lantern.

SKL_SHARED_EVENT(o_enemy70, Create_0, hang_in_lair);

SKL_STATE_IMPLEMENT(o_enemy70, shot_update) {
    const Point flame = offset(self);
    if (args[0] == kFirstVolley) {
        shoot(obj::o_blt_e_fan, flame, get_near_player_dir(flame.x, flame.y), 2);
    } else if (args[0] == kSecondVolley && self[step] >= 1) {
        for (const int aim : {310, 230}) shoot(obj::o_blt_e_plasma, flame, aim, 1.8);
    } else if (args[0] == kThirdVolley && self[step] == kFiercestPhase) {
        for (const int aim : {205, 335})
            create(flame, obj::o_blt_e_ricochet)[init](aim, 3, flame.y + kLanternHeight);
    }
}

SKL_STATES(o_enemy70) {
    add_firing_cycle(self, {180, 190, 230, 270, 310, 320});
    anim_switch(self, kWait);
}

SKL_DEATH(o_enemy70) { instance_destroy(self); }

}  // namespace game

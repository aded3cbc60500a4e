// The carillon that ends stage 5. It sweeps in from the right and drifts between the bounds that `init` gives
// it, ringing its row of bells up and down. Only when the last brass bell is gone can its dial be hurt; it
// then fires without pause, tolls the iron bells together and calls in moths.
#include "game/objects/bosses/hover.h"
#include "game/objects/bosses/openings.h"
#include "game/objects/bosses/stage05/clockwork.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

// `sub` holds the bells. In kMove `gun` is the next to ring and `add` the way that the peal runs; in kMove2
// `gun` counts the fans until the next moths.
const Var bells_left{"last"};  // the brass bells that are left
const Var atime{"atime"};      // steps until the iron bells toll

constexpr int kBells = 15, kBellPitch = 16, kBellDrop = 18;
constexpr int kIronBells[] = {1, 5, 9, 13};
constexpr double kEntrySpeed = -8, kEntryBraking = 0.1;
constexpr double kSpeedPerLostBell = 0.08;
constexpr int kFansPerCall = 20;
constexpr int kMothHeight = 96;
constexpr int kDeathLinks = 20;

void hang_bells(Self self) {
    self[sub] = array();
    for (int i = 0; i < kBells; ++i) {
        const int across = kBellPitch * (i - kBells / 2);
        const bool iron = std::ranges::count(kIronBells, i) > 0;
        const Val bell = create(offset(self, across, kBellDrop), iron ? obj::iron_bell : obj::brass_bell);
        self[sub][i] = bell;
        bell[init](i, across);
    }
}

void ring(Self self, Num place) {
    const Val bell = self[sub][place];
    if (instance_exists(bell)) bell[shot]();
}

void sweep_in(Self self) {
    self[x] += self[xspd];
    self[xspd] += kEntryBraking;
    if (self[xspd] < 0) return;
    self[xdir] = 1;
    self[act_time] = self[shot_tm];
    anim_switch(self, kMove);
}

void peal(Self self) {
    if (!every(self, act_time, self[shot_tm])) return;
    ring(self, self[gun]);
    self[gun] += self[add];
    if (self[gun] == (self[add] > 0 ? kBells - 1 : 0)) self[add] *= -1;
}

void await_toll(Self self) { self[atime] = choose(240, 300); }

void toll(Self self) {
    self[atime] -= 1;
    if (self[atime] > 0) return;
    for (int place : kIronBells) ring(self, place);
    await_toll(self);
}

void rage(Self self) {
    if (!every(self, act_time, self[shot_tm])) return;
    if (every(self, gun, kFansPerCall)) {
        self[act_time] = self[shot_tm] * 4;
        for (int edge : {0, kViewWidth}) create(cam_x() + edge, cam_y() + kMothHeight, obj::moth);
    }
    shoot_fan_at_player(self, obj::o_blt_e_aimed, 3, 6);
}

void explode_on_beam(Self self) { explode_within(offset(self, -70, -8), offset(self, 70, 16)); }

}  // namespace

void call_carillon(Self self) { switch_all(self, obj::carillon, kCome); }

SKL_EVENT(o_enemy42, Create_0) {
    set_up_clockwork(self, per_player(1700));
    self[met] = 1;
    self[bells_left] = kBells - int(std::size(kIronBells));
    self[spd] = 0.4;
    self[xdir] = 1;  // the last bell may fall before it has finished coming in
    self[gun] = 0;
    self[add] = 1;
    self[shot_tm] = 20;
    self[bspd] = 1.6;
    hang_bells(self);
}

SKL_SHARED_METHOD(o_enemy42, Create_0, init, set_patrol_bounds);

SKL_IMPLEMENT(o_enemy42, Create_0, gun_die) {
    self[spd] += kSpeedPerLostBell;
    self[bells_left] -= 1;
    if (self[bells_left] > 0) return;
    self[unhit] = kShotsHurt;
    self[gun] = kFansPerCall;
    self[shot_tm] = 15;
    self[act_time] = self[shot_tm];
    await_toll(self);
    anim_switch(self, kMove2);
}

SKL_IMPLEMENT(o_enemy42, Create_0, get_hp) {
    Num total = self[hp];
    for (Self bell : with(self, obj::brass_bell)) {
        if (bell[object_index] == obj::brass_bell) total += bell[hp];
    }
    result = total;
}

SKL_STATE_METHOD(o_enemy42, come_start) {
    self[met] = 1;
    self[xspd] = kEntrySpeed;
    for (Self bell : with(self, obj::brass_bell)) bell[ready]();
}

SKL_STATE_METHOD(o_enemy42, move_update) { shoot_fan_at_player(self, obj::o_blt_e_aimed, 5, 25); }

SKL_STATE_IMPLEMENT(o_enemy42, die_start) {
    set_exposed(self, false);
    self[step] = 0;
    explode_on_beam(self);
    fall_apart(self, {.drops = true, .delay = half_of_chain(kDeathLinks)});
}

SKL_STATE_IMPLEMENT(o_enemy42, die_update) {
    if (!continue_chain_to_blast(self, kDeathLinks, explode_on_beam)) return;
    instance_destroy(self);
    report_to_stage(self);
    play_sound(snd::explosion_final, kHighPriority);
}

SKL_STATES(o_enemy42) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kCome, {.event = kAirLogic, .image = {0}, .start = self[come_start]});
    anim_add(self, kMove, {.event = kAirLogic, .image = {0}, .time = {150}, .update = self[move_update]});
    anim_add(self, kMove2, {.event = kAirLogic, .image = {0, 0}, .time = evenly(2, 4)});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy42) {
    if (in_state(self, kCome)) {
        sweep_in(self);
    } else if (in_state(self, kMove)) {
        peal(self);
        fly_across(self, self[spd]);
    } else if (in_state(self, kMove2)) {
        toll(self);
        rage(self);
        fly_across(self, self[spd]);
    }
    for (Self bell : with(self, obj::brass_bell)) bell[sync_pos](self[x]);
}

SKL_DEATH(o_enemy42) {
    anim_switch(self, kDying);
    for (int follower : {obj::iron_bell, obj::moth}) {
        for (Self each : with(self, follower)) event_user(each, kDie);
    }
    instance_destroy(obj::o_bullet_e);
    report_to_stage(self);
}

SKL_EVENT(o_enemy42, Draw_0) {
    draw_self_flashing(self);
    if (self[anim_index] == 1) draw_sprite(self, spr::enemy42_glow, 0, self[x], self[y]);
}

}  // namespace game

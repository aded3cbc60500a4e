// The flying carrier that ends stage 1. Shots pass through its hull: it is fought through its four guns and
// then its heart. It cruises inside a box, and now and then lowers its ramp to drop a squad of troopers.
#include "game/objects/bosses/boss.h"
#include "game/objects/bosses/openings.h"

namespace game {
namespace {

constexpr State kOpen2{"open2"};

const Var ang{"ang"};          // of the tail rotor
const Var of{"of"};            // [frame] where the hatch is drawn
const Var gun_num{"gun_num"};  // guns that have not finished dying
const Var heart{"heart"};

constexpr int kGuns = 4, kFirstGunX = -17, kGunSpacing = 24;
constexpr int kHeartX = 31;
constexpr int kSquadSize = 15;
constexpr int kDeathLinks = 20;

void create_parts(Self self) {
    self[heart] = create(offset(self, kHeartX), obj::carrier_heart);
    self[heart][init](kHeartX);
    for (int i = 0; i < kGuns; ++i) {
        const int across = kFirstGunX + kGunSpacing * i;
        const Val turret = create(offset(self, across), obj::carrier_turret);
        self[gun][i] = turret;
        turret[init](across);
        turret[act_time] = 300 - 20 * i;
    }
}

void take_off(Self self) {
    self[visible] = true;
    self[met] = 1;
    self[xspd] = 0.5;
    self[yspd] = 0.2;
    anim_switch(self, kFly);
}

// It turns only once it is past a bound.
void cruise(Self self, const Var& position, const Var& velocity, const Val& low, const Val& high) {
    self[position] += self[velocity];
    if ((self[velocity] > 0 && self[position] > high) || (self[velocity] < 0 && self[position] < low)) {
        self[velocity] *= -1;
    }
}

void carry(Self self, const Val& target) {
    for (Self part : with(self, target)) {
        part[x] = self[x] + part[dx];
        part[y] = self[y];
    }
}

// Every fifth of the squad carries a rifle, and the last is its leader.
int trooper_object(Num number) {
    if (number == kSquadSize) return obj::armoured_runner;
    return number % 5 == 0 ? obj::carbine_runner : obj::knife_runner;
}

void drop_trooper(Self self) {
    const Point ramp = offset(self, -46, 30);
    if (ramp.x <= cam_x() + 16) return;
    const Val trooper = create(ramp, trooper_object(self[step]));
    trooper[image_xscale] = -1;
    anim_switch(trooper, kJump2);
}

void draw_hatch(Self self, Num frame) {
    const Point at = offset(self, self[of][frame][0], self[of][frame][1]);
    draw_sprite(self, spr::enemy05_hatch, frame, at.x, at.y);
}

}  // namespace

Val call_carrier(Num arena_left) {
    const Val made = create(arena_left - 40, -40, obj::carrier);
    made[init](arena_left + 16, arena_left + 376, 16, 104);
    return made;
}

SKL_EVENT(o_enemy05, Create_0) {
    event_inherited(self);
    self[depth] = 7;
    self[boss] = 1;
    self[ang] = 0;
    self[of] = array(array(-34, 7), array(-29, 14), array(-25, 16));
    self[gun_num] = kGuns;
    for (const Var* bound : {&min_x, &max_x, &min_y, &max_y}) self[*bound] = undefined;
    create_parts(self);
}

SKL_IMPLEMENT(o_enemy05, Create_0, init) {
    self[min_x] = args[0];
    self[max_x] = args[1];
    self[min_y] = args[2];
    self[max_y] = args[3];
}

SKL_IMPLEMENT(o_enemy05, Create_0, gun_die) {
    self[gun_num] -= 1;
    if (self[gun_num] > 0) return;
    for (Self part : with(self, self[heart])) anim_switch(part, kShot);
}

SKL_IMPLEMENT(o_enemy05, Create_0, get_hp) {
    Num sum = 0;
    for (const int object : {obj::carrier_heart, obj::carrier_turret}) {
        for (Self part : with(self, object)) sum += part[hp];
    }
    result = sum;
}

SKL_STATE_METHOD(o_enemy05, fly_update) { anim_switch(self, kOpen); }

SKL_STATE_METHOD(o_enemy05, open_update) {
    if (args[0] != 0) return;
    self[step] = 0;
    anim_switch(self, kOpen2);
}

SKL_STATE_METHOD(o_enemy05, open2_update) {
    self[step] += 1;
    if (self[step] > kSquadSize) {
        anim_switch(self, kClose);
    } else {
        drop_trooper(self);
    }
}

SKL_STATE_METHOD(o_enemy05, close_update) {
    if (args[0] == 0) anim_switch(self, kFly);
}

SKL_STATE_IMPLEMENT(o_enemy05, die_start) {
    begin_explosion_chain(self);
    fall_apart(self, {.drops = true,
                      .parts = {{spr::enemy05_rotor, 0, offset(self, -109, -30)},
                                {spr::enemy05_blades, 0, offset(self, 30, -26)}},
                      .delay = half_of_chain(kDeathLinks)});
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enemy05, die_update) {
    if (!continue_chain_to_blast(self, kDeathLinks)) return;
    instance_destroy(self);
    report_to_stage(self);
    play_sound(snd::explosion_final, kHighPriority);
}

SKL_STATES(o_enemy05) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kFly, {.event = kAirLogic, .image = {0}, .time = {720}, .update = self[fly_update]});
    anim_add(self, kOpen,
             {.event = kAirLogic, .image = {0, 0}, .time = {10, 20}, .update = self[open_update]});
    anim_add(self, kOpen2, {.event = kAirLogic, .image = {0}, .time = {40}, .update = self[open2_update]});
    anim_add(self, kClose,
             {.event = kAirLogic, .image = {0, 0}, .time = {10, 20}, .update = self[close_update]});
    add_die_state(self, kAirLogic, 1, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy05) {
    if (in_state(self, kWait)) return take_off(self);
    self[ang] -= 40;
    if (in_state(self, kDying)) return;
    cruise(self, x, xspd, self[min_x], self[max_x]);
    cruise(self, y, yspd, self[min_y], self[max_y]);
    for (int i = 0; i < kGuns; ++i) carry(self, self[gun][i]);
    carry(self, self[heart]);
}

SKL_DEATH(o_enemy05) { anim_switch(self, kDying); }

SKL_EVENT(o_enemy05, Draw_0) {
    draw_sprite(self, self[sprite_index], self[image_index], self[x], self[y]);
    draw_sprite_ext(self, spr::enemy05_rotor, 0, self[x] - 109, self[y] - 30, 1, 1, self[ang], c_white, 1);
    const Num turn = num_time(6, 1);
    draw_sprite(self, spr::enemy05_blades, turn == 5 ? Num(1) : turn, self[x] + 30, self[y] - 26);
    if (in_state(self, kOpen)) draw_hatch(self, self[anim_index]);
    if (in_state(self, kOpen2)) draw_hatch(self, 2);
    if (in_state(self, kClose)) draw_hatch(self, 1 - self[anim_index]);
}

}  // namespace game

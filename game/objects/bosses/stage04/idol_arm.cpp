// An arm of the idol: a claw (o_enemy30) on a chain of five links (o_enemy30a). It whirls and fires, draws
// in, lunges at a player with twice its length, draws in and unfolds again. Only the claw can be hurt.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr State kBack2{"back2"}, kAppear2{"appear2"};

const Var rad{"rad"};    // the distance from the shoulder when unfolded
const Var tdir{"tdir"};  // the heading, never wrapped
const Var dspd{"dspd"};  // the claw's turn in a step of whirling
const Var pre{"pre"};    // the next link towards the shoulder
const Var ori{"ori"};    // this link is the shoulder
const Var sync{"sync"};  // method of a link: follow this heading, and pass the pull on

constexpr int kLinks = 5, kLinkLength = 16;
constexpr int kUnfoldSteps = 40;
constexpr int kSharpestBend = 20;
constexpr int kShotsPerWhirl = 3;
constexpr int kLunge = 2;  // times the length and the speed

Point shoulder(Self self) { return {self[xstart], self[ystart]}; }

void head_out(Self self, Point from, Num heading, Num stretch = 1) {
    self[tdir] = heading;
    self[tx] = from.x + lengthdir_x(self[rad] * stretch, heading);
    self[ty] = from.y + lengthdir_y(self[rad] * stretch, heading);
}

void head_home(Self self) { self[tdir] = point_direction(self[x], self[y], self[xstart], self[ystart]); }

void set_reach(Self self, Num length, Num heading) {
    self[rad] = length;
    self[spd] = length / kUnfoldSteps;
    head_out(self, offset(self), heading);
}

// It moves along its heading; the goal only tells when to stop.
bool slide_to(Self self, Point goal, Num velocity) {
    const bool arrived = point_distance(self[x], self[y], goal.x, goal.y) <= velocity;
    self[x] = arrived ? goal.x : self[x] + lengthdir_x(velocity, self[tdir]);
    self[y] = arrived ? goal.y : self[y] + lengthdir_y(velocity, self[tdir]);
    return arrived;
}

// One step of drawing in, lunging or unfolding; true when the unfolding is complete.
bool telescope(Self self) {
    if (self[spd] <= 0) return false;
    const Point target{self[tx], self[ty]};
    if (in_state(self, kBack, kBack2)) slide_to(self, shoulder(self), self[spd]);
    if (in_state(self, kAttack)) slide_to(self, target, self[spd] * kLunge);
    return in_state(self, kAppear, kAppear2) && slide_to(self, target, self[spd]);
}

void pull_chain(Self self) {
    const Self link = self[pre];
    self[x] = link[x] + lengthdir_x(kLinkLength, self[tdir]);
    self[y] = link[y] + lengthdir_y(kLinkLength, self[tdir]);
    link[sync](self[tdir]);
}

// The links turn more slowly than the claw, which curls the arm.
Num trailing_heading(Self self, Num lead) {
    const Num gap = (lead - self[tdir]) % 360;
    const Num way = abs(gap) <= 180 ? sign(gap) : -sign(gap);
    const Num bend = min(abs(gap), 360 - abs(gap));
    if (bend <= self[bspd]) return lead;
    return bend <= kSharpestBend ? self[tdir] + way * self[bspd] : lead - way * kSharpestBend;
}

void thrust(Self self, Num heading, Num stretch, State claw_state, State link_state) {
    head_out(self, shoulder(self), heading, stretch);
    anim_switch(self, claw_state);
    for (int i = 0; i < kLinks; ++i) {
        for (Self link : with(self, self[sub][i])) {
            head_out(link, shoulder(link), heading, stretch);
            anim_switch(link, link_state);
        }
    }
}

void draw_in(Self self, State claw_state) {
    anim_switch(self, claw_state);
    for (int i = 0; i < kLinks; ++i) {
        for (Self link : with(self, self[sub][i])) anim_switch(link, kBack);
    }
}

void spit_fireball(Self self) { shoot_at_player(self, obj::o_blt_e_fireball, offset(self), 2); }

}  // namespace

// The claw.

SKL_EVENT(o_enemy30, Create_0) {
    event_inherited(self);
    self[y] += 1;
    self[boss] = 1;
    self[hp] = per_player(850);
    self[count] = 0;
    self[sub] = array();  // its links, from the shoulder outwards
}

SKL_IMPLEMENT(o_enemy30, Create_0, init) {
    self[dspd] = args[1] > 90 ? 2 : -2;
    set_reach(self, args[0], args[1]);
}

SKL_STATE_METHOD(o_enemy30, appear_start) {
    self[visible] = true;
    for (int i = 0; i < kLinks; ++i) {
        const Val link = create(offset(self), obj::idol_arm_link);
        self[sub][i] = link;
        link[init](i * kLinkLength, self[tdir]);
        if (i > 0) link[pre] = self[sub][i - 1];
    }
    self[sub][0][ori] = 1;
    self[pre] = self[sub][kLinks - 1];
}

SKL_STATE_METHOD(o_enemy30, idle_update) {
    spit_fireball(self);
    self[count] += 1;
    if (self[count] < kShotsPerWhirl) return;
    self[count] = 0;
    head_home(self);
    draw_in(self, kBack);
}

SKL_STATE_METHOD(o_enemy30, back_update) {
    thrust(self, aim_at_player(self, offset(self)).value_or(self[tdir]), kLunge, kAttack, kAttack);
}

SKL_STATE_METHOD(o_enemy30, attack_update) {
    self[tdir] += 180;
    draw_in(self, kBack2);
    spit_fireball(self);
}

SKL_STATE_METHOD(o_enemy30, back2_update) { thrust(self, random(360), 1, kAppear2, kAppear); }

SKL_STATES(o_enemy30) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kAppear, {.event = kAirLogic, .image = {0}, .start = self[appear_start]});
    anim_add(self, kIdle, {.event = kAirLogic, .image = {0}, .time = {170}, .update = self[idle_update]});
    anim_add(self, kBack, {.event = kAirLogic, .image = {0}, .time = {80}, .update = self[back_update]});
    anim_add(self, kAttack, {.event = kAirLogic, .image = {0}, .time = {90}, .update = self[attack_update]});
    anim_add(self, kBack2, {.event = kAirLogic, .image = {0}, .time = {90}, .update = self[back2_update]});
    anim_add(self, kAppear2, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kWait);
}

SKL_AIR_LOGIC(o_enemy30) {
    if (in_state(self, kWait)) return;
    if (in_state(self, kIdle)) {
        self[tdir] += self[dspd];
        return pull_chain(self);
    }
    if (!telescope(self)) return;
    const bool first_time = in_state(self, kAppear);
    anim_switch(self, kIdle);
    if (!first_time) return;
    set_exposed(self, true);
    for (Self idol : with(self, obj::idol)) anim_switch(idol, kIdle);
}

SKL_DEATH(o_enemy30) {
    blow_up(self, self[x], self[y]);
    fire_dblt(self, self[x], self[y] - 16);
    for (int i = 0; i < array_length(self[sub]); ++i) {
        for (Self link : with(self, self[sub][i])) event_user(link, kDie);
    }
}

// A link.

SKL_EVENT(o_enemy30a, Create_0) {
    event_inherited(self);
    self[depth] = 7;
    self[visible] = true;
    self[boss] = 1;
    self[ori] = 0;
    self[bspd] = 1.5;  // its turn in a step
}

SKL_IMPLEMENT(o_enemy30a, Create_0, init) { set_reach(self, args[0], args[1]); }

SKL_IMPLEMENT(o_enemy30a, Create_0, sync) {
    if (self[ori]) return;
    self[tdir] = trailing_heading(self, args[0]);
    pull_chain(self);
}

SKL_STATE_METHOD(o_enemy30a, back_start) { head_home(self); }

SKL_STATES(o_enemy30a) {
    anim_add(self, kAppear, {.event = kAirLogic, .image = {0}});
    anim_add(self, kIdle, {.event = kAirLogic, .image = {0}});
    anim_add(self, kBack, {.event = kAirLogic, .image = {0}, .start = self[back_start]});
    anim_add(self, kAttack, {.event = kAirLogic, .image = {0}});
    anim_switch(self, kAppear);
}

SKL_AIR_LOGIC(o_enemy30a) {
    if (!telescope(self)) return;
    self[undmg] = 0;
    anim_switch(self, kIdle);
}

SKL_DEATH(o_enemy30a) {
    explode_at(offset(self));
    instance_destroy(self);
}

}  // namespace game

// The last boss. It comes down, makes one of five attacks in turn, and flies off to hide above the view.
// Shots pass through it: only the fang that it carries can be hurt.
#include "game/objects/bosses/hover.h"
#include "game/objects/bosses/openings.h"
#include "game/objects/bosses/stage12/cathedral.h"

namespace game {
namespace {

constexpr State kShot4{"shot4"}, kShot5{"shot5"};

const Var by{"by"};  // the height at which it attacks
const Var core{"core"};

// By `step`: a wheel of shots, a strafing run, aimed volleys, waves and cherubs, swords.
constexpr State kAttacks[] = {kShot, kShot2, kShot3, kShot4, kShot5};
constexpr Point kChoir[] = {{-88, 0}, {88, 0}, {0, 96}, {-40, 72}, {40, 72}, {-72, 40}, {72, 40}};
constexpr Blasts kBlasts{{-32, -32}, {32, 32}};

constexpr Point kHeart{6584, 356};

constexpr int kHoverDepth = 48, kHidingHeight = 56;  // from the view's top
constexpr int kDescentSpeed = 2, kAscentSpeed = 4;
constexpr double kStrafeSpeed = 3.5;
constexpr int kFarthestReturn = 96;  // from where it first came
constexpr int kWheelShots = 13, kWheelTicks = 22;
constexpr int kFireballVolleys = 6, kVolleys = 9;

Point fang_tip(Self self, Num across = 0) { return offset(self, across, 28); }

void set_hidden(Self self, bool hidden) {
    self[undmg] = hidden ? 1 : 0;
    for (Self fang : with(self, self[core])) fang[unhit] = hidden ? kShotsPass : kShotsHurt;
}

void move(Self self) {
    if (in_state(self, kCome)) {
        self[y] = min(self[y] + kDescentSpeed, self[by]);
        if (self[y] >= self[by]) anim_switch(self, kIdle);
    } else if (in_state(self, kGo)) {
        self[y] -= kAscentSpeed;
        if (self[y] <= cam_y() - kHidingHeight) anim_switch(self, kHide);
    } else if (in_state(self, kShot2)) {
        self[x] += self[xdir] * kStrafeSpeed;
        if (self[xdir] > 0 ? self[x] >= self[max_x] : self[x] <= self[min_x]) anim_switch(self, kGo);
    }
}

}  // namespace

void call_seraph(Point arena, int margin) {
    create(arena.x + kViewWidth / 2, arena.y - 56, obj::seraph)[init](
        arena.x + margin, arena.x + kViewWidth - margin, arena.y + 200);
}

SKL_EVENT(o_enemy84a, Create_0) {
    set_up_relic(self, 9);
    self[undmg] = 0;
    self[by] = cam_y() + kHoverDepth;
    self[core] = create(offset(self), obj::seraph_fang);
    self[step] = 0;
}

SKL_IMPLEMENT(o_enemy84a, Create_0, init) {
    self[min_x] = args[0];
    self[max_x] = args[1];
    self[max_y] = args[2];
}

SKL_STATE_METHOD(o_enemy84a, idle_update) {
    const State attack = kAttacks[self[step].to_int()];
    self[count] = 0;
    if (attack == kShot) head_for_middle(self);
    anim_switch(self, attack);
}

SKL_STATE_METHOD(o_enemy84a, shot_update) {
    self[count] += 1;
    if (self[count] > kWheelTicks) {
        anim_switch(self, kGo);
    } else if (self[count] <= kWheelShots) {
        shoot(obj::o_blt_e_fan, fang_tip(self), 270 + self[xdir] * 30 * (self[count] - 1), 4);
    }
}

SKL_STATE_METHOD(o_enemy84a, shot2_update) {
    for (const int across : {-12, 12}) shoot(obj::o_blt_e_plasma, fang_tip(self, across), 270, 6);
}

SKL_STATE_METHOD(o_enemy84a, shot3_update) {
    self[count] += 1;
    if (self[count] > kVolleys) return anim_switch(self, kGo);
    const Point from = fang_tip(self);
    const double aim = get_near_player_dir(from.x, from.y).value();
    if (self[count] <= kFireballVolleys) {
        shoot_fan(obj::o_blt_e_fireball, from, {.middle = aim, .bullets = 3, .spacing = 30}, 3.6);
    } else {
        shoot_fan(obj::o_blt_e_spit, from, {.middle = aim, .bullets = 3, .spacing = 34}, 4);
    }
}

SKL_STATE_METHOD(o_enemy84a, shot4_start) {
    for (const int aim : {225, 315})
        create(fang_tip(self), obj::o_blt_e_floor_wave)[init](aim, 4, self[max_y]);
}

SKL_STATE_METHOD(o_enemy84a, shot4_update) {
    if (args[0] == 0) return anim_switch(self, kGo);
    for (const Point& place : kChoir) summon_cherub(offset(self, place.x, place.y));
}

SKL_STATE_METHOD(o_enemy84a, shot5_start) {
    for (const int side : {-1, 1})
        create(fang_tip(self), obj::o_blt_e_seed)[init](90 + side * random_range(30, 40));
}

SKL_STATE_METHOD(o_enemy84a, shot5_update) { anim_switch(self, kGo); }

SKL_STATE_METHOD(o_enemy84a, hide_start) { set_hidden(self, true); }

SKL_STATE_METHOD(o_enemy84a, hide_update) {
    set_hidden(self, false);
    self[step] = (self[step] + 1) % std::size(kAttacks);
    if (kAttacks[self[step].to_int()] == kShot2) {
        self[x] = choose(self[min_x], self[max_x]);
        self[xdir] = self[x] == self[min_x] ? 1 : -1;
    } else {
        self[x] = random_range(self[xstart] - kFarthestReturn, self[xstart] + kFarthestReturn);
    }
    anim_switch(self, kCome);
}

SKL_STATE_IMPLEMENT(o_enemy84a, die_start) { begin_collapse(self, kBlasts); }
SKL_STATE_IMPLEMENT(o_enemy84a, die_update) {
    continue_collapse(self, kBlasts, {.drops = true});
    // The heart in the apse stops with it.
    if (!instance_exists(self[id])) take_backdrop_along("beating_heart", "s_nave_heart", kHeart, 80);
}

SKL_STATES(o_enemy84a) {
    const auto add_timed = [&](State state, int frame, int steps, const Var& on_end,
                               const Val& on_entry = {}) {
        anim_add(self, state,
                 {.event = kAirLogic,
                  .image = {frame},
                  .time = {steps},
                  .start = on_entry,
                  .update = self[on_end]});
    };
    anim_add(self, kCome, {.event = kAirLogic, .image = {0}});
    add_timed(kIdle, 0, 30, idle_update);
    add_timed(kShot, 1, 6, shot_update);
    add_timed(kShot2, 1, 5, shot2_update);
    add_timed(kShot3, 1, 25, shot3_update);
    anim_add(self, kShot4,
             {.event = kAirLogic,
              .image = {1, 1},
              .time = {50, 100},
              .start = self[shot4_start],
              .update = self[shot4_update]});
    add_timed(kShot5, 1, 70, shot5_update, self[shot5_start]);
    anim_add(self, kGo, {.event = kAirLogic, .image = {0}});
    add_timed(kHide, 0, 80, hide_update, self[hide_start]);
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kCome);
}

SKL_AIR_LOGIC(o_enemy84a) {
    move(self);
    for (Self fang : with(self, self[core])) {
        fang[x] = self[x];
        fang[y] = self[y];
    }
}

SKL_DEATH(o_enemy84a) { anim_switch(self, kDying); }

}  // namespace game

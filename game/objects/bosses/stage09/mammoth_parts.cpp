// What the mammoth carries: the shell, o_enemy60a, which must be broken first, and its trunk, the gun
// o_enemy60b, which sweeps from side to side and mends itself when it has been shot down.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

constexpr State kBroken{"broken"}, kMending{"broken2"};

const Var shell_die{"shell_die"};  // method of the mammoth
const Var maxhp{"maxhp"};
const Var dd{"dd"};  // degrees between the bullets of a volley

constexpr int kShellLinks = 5;
constexpr int kWreckFrame = 3;
constexpr int kGunMiddle = 8;

struct Position {
    int across, below;  // the muzzle
    double aim;
};
constexpr Position kSweep[] = {{10, 12, 0},    {9, 19, 315},  {0, 20, 270}, {-9, 19, 225},
                               {-10, 12, 180}, {-9, 19, 225}, {0, 20, 270}, {9, 19, 315}};
constexpr int kTurnsLeft = 3, kTurnsRight = 6;

void create_part(Self self, int hit_points) {
    event_inherited(self);
    self[depth] = 8;
    self[visible] = true;
    self[hp] = per_player(hit_points);
}

void set_drop(SKL_METHOD_PARAMETERS) { self[dy] = args[0]; }

void explode_on_shell(Self self) { explode_within(offset(self, -16), offset(self, 16, 24)); }

}  // namespace

SKL_EVENT(o_enemy60a, Create_0) {
    create_part(self, 1200);
    self[y] += 1;
}

SKL_SHARED_METHOD(o_enemy60a, Create_0, init, set_drop);

SKL_STATE_IMPLEMENT(o_enemy60a, die_start) {
    self[unhit] = kShotsPass;
    self[step] = 0;
    explode_on_shell(self);
}

SKL_STATE_IMPLEMENT(o_enemy60a, die_update) {
    if (!continue_explosion_chain(self, kShellLinks, explode_on_shell)) return;
    instance_destroy(self);
    for (Self mammoth : with(self, obj::mammoth)) mammoth[shell_die]();
}

SKL_STATES(o_enemy60a) {
    anim_add(self, kFly, {.event = kAirLogic, .image = {0}});
    add_die_state(self, kAirLogic, 0, kLinkSteps);
    anim_switch(self, kFly);
}

SKL_DEATH(o_enemy60a) { anim_switch(self, kDying); }

SKL_EVENT(o_enemy60b, Create_0) {
    create_part(self, 400);
    self[boss] = 1;
    self[maxhp] = self[hp];
    self[bspd] = 3;
    self[dd] = 6;
}

SKL_SHARED_METHOD(o_enemy60b, Create_0, init, set_drop);

SKL_STATE_METHOD(o_enemy60b, shot_start) { self[unhit] = kShotsHurt; }

SKL_STATE_METHOD(o_enemy60b, shot_update) {
    const int place = Num(args[0]).to_int();
    if (place == kTurnsLeft) self[image_xscale] = -1;
    if (place == kTurnsRight) self[image_xscale] = 1;
    if (!in_view(self)) return;
    const Point from = offset(self, kSweep[place].across, kSweep[place].below);
    play_sound(snd::shot_machine, kNormalPriority);
    create(from, obj::o_eft_muzzle);
    shoot_fan(obj::o_blt_e_bolt, from, {kSweep[place].aim, 3, Num(self[dd]).value()}, self[bspd]);
}

SKL_STATE_METHOD(o_enemy60b, broken_update) { anim_switch(self, kMending); }

SKL_STATE_METHOD(o_enemy60b, broken2_update) {
    self[hp] = self[maxhp];
    anim_switch(self, kShot);
}

SKL_STATE_IMPLEMENT(o_enemy60b, die_start) { self[unhit] = kShotsPass; }

SKL_STATES(o_enemy60b) {
    anim_add(self, kCome, {.event = kAirLogic, .image = {0}});
    anim_add(self, kShot,
             {.event = kAirLogic,
              .image = {0, 1, 2, 1, 0, 1, 2, 1},
              .time = evenly(8, 40),
              .start = self[shot_start],
              .update = self[shot_update]});
    anim_add(self, kBroken,
             {.event = kAirLogic, .image = {kWreckFrame}, .time = {480}, .update = self[broken_update]});
    anim_add(self, kMending,
             {.event = kAirLogic, .image = {kWreckFrame}, .time = {90}, .update = self[broken2_update]});
    anim_add(self, kDying, {.event = kAirLogic, .image = {kWreckFrame}, .start = self[die_start]});
    anim_switch(self, kCome);
}

SKL_DEATH(o_enemy60b) {
    self[unhit] = kShotsPass;
    self[image_xscale] = 1;
    explode_at(offset(self, 0, kGunMiddle));
    play_sound(snd::explosion, kNormalPriority);
    anim_switch(self, kBroken);
    fire_dblt(self, self[x], self[y] + kGunMiddle);
}

SKL_EVENT(o_enemy60b, Draw_0) {
    if (!in_state(self, kMending) || less_time(8, 4)) event_inherited(self);
}

}  // namespace game

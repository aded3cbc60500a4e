// A wall gun that fires three fans, each wider than the last, and then rests. Unmirrored it faces left.
#include "game/objects/enemies/enemy.h"

namespace game {
namespace {

const Var bdir{"bdir"};  // [step] the angle between the bullets of a fan

constexpr int kEntryMargin = 16;
constexpr int kFirstPause = 30;

}  // namespace

SKL_EVENT(o_enemy12, Create_0) {
    event_inherited(self);
    self[depth] = 8;
    self[y] += 1;
    self[hp] = 100;
    self[bspd] = 1.6;
    self[shot_tm] = array(120, 40, 40);  // the pause before each fan
    self[bdir] = array(30, 48, 66);
    self[step] = 0;
}

SKL_METHOD(o_enemy12, Other_10, appear_update) {
    self[unhit] = 0;
    self[act_time] = kFirstPause;
    anim_switch(self, "aim");
}

SKL_EVENT(o_enemy12, Other_11) {
    anim_add(self, "wait", {.event = 2, .image = {0}});
    anim_add(self, "appear", {.event = 2, .image = {0, 1}, .time = {10, 20}, .update = self[appear_update]});
    anim_add(self, "aim", {.event = 2, .image = {2, 3, 4}, .time = evenly(3, 4)});
    anim_switch(self, "wait");
}

SKL_EVENT(o_enemy12, Other_12) {
    if (self[anim] == "wait" && is_come(self, kEntryMargin)) {
        wake_covered(self);
        anim_switch(self, "appear");
    } else if (self[anim] == "aim" && act_time_over(self)) {
        const Num aim = 90 + self[image_xscale] * 90;
        if (in_view(self)) fire_three_ways(self, muzzle(self, -14, -1), aim, self[bdir][self[step]]);
        start_next_pause(self);
    }
}

SKL_SHARED_EVENT(o_enemy12, Other_14, machine_death);

}  // namespace game

#include "game/game.h"

namespace game {
namespace {

constexpr int kFullHitPoints = 3;
constexpr int kAllGunsAtTopLevel = 8;

std::string clock_text(Num seconds, Num fraction) {
    return num_string(floor(seconds / 60), 2) + ":" + num_string(seconds % 60, 2) + "." +
           num_string(fraction, 2);
}

}  // namespace

void clear_stage(Self self) {
    SKL_FRAME(clear_stage);
    for (Self enemy : with(self, obj::o_enemy)) event_user(enemy, kDie);
    instance_destroy(obj::o_bullet_e);
}

void next_stage() {
    SKL_FRAME(next_stage);
    global[stage] += 1;
    if (!global[one_hit]) {
        for (int player = 0; player <= global[two]; ++player) global[hp][player][set](kFullHitPoints);
    }
    room_goto(room::r_select);
}

bool isfull(Num player) {
    SKL_FRAME(isfull);
    const Val levels = global[gun_level][player];
    if (levels[0] + levels[1] + levels[2] + levels[3] != kAllGunsAtTopLevel) return false;
    return global[one_hit] || global[hp][player][get]() == kFullHitPoints;
}

std::string get_rushtime_str() {
    SKL_FRAME(get_rushtime_str);
    return clock_text(floor(global[rushtime] / 60), global[rushtime] % 60);
}

std::string get_usetime_str() {
    SKL_FRAME(get_usetime_str);
    return clock_text(floor(global[usetime] / 1000), floor(global[usetime] % 1000 * 0.1));
}

}  // namespace game

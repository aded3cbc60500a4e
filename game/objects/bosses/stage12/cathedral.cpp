#include "game/objects/bosses/stage12/cathedral.h"

namespace game {
namespace {

constexpr int kExplosions = 16;

void explode(Self self, const Blasts& blasts) {
    explode_within(offset(self, blasts.top_left.x, blasts.top_left.y),
                   offset(self, blasts.bottom_right.x, blasts.bottom_right.y));
}

}  // namespace

void set_up_relic(Self self, int at_depth) {
    event_inherited(self);
    self[y] += 1;
    self[depth] = at_depth;
    self[boss] = 1;
    self[visible] = true;
}

void begin_collapse(Self self, const Blasts& blasts) {
    self[undmg] = 1;
    self[step] = 0;
    explode(self, blasts);
}

void continue_collapse(Self self, const Blasts& blasts, const Fall& fall) {
    self[step] += 1;
    if (self[step] < kExplosions) {
        explode(self, blasts);
        play_sound(snd::explosion, kLowPriority);
        return;
    }
    instance_destroy(self);
    play_final_blast(self, fall);
    report_to_stage(self);
}

void summon_cherub(Point at) { anim_switch(create(at, obj::cherub), kCome); }

}  // namespace game

// Stage 5 of KYR world, first room: a run over many pits, harried from ahead, to the walking giant.
// The object is o_kyr4a, in r_kyr4a.
#include "game/objects/stages/kyr/kyr.h"

namespace game {
namespace {

enum Step { kAdvancing, kScrollingIn, kFight, kBossFalls, kBeaten, kLeaving };

constexpr int kLastFreeView = 5152;
constexpr int kBoss = obj::colossus;

constexpr int kFlyerPeriod = 240;
constexpr int kFirstFlyerView = 64;

}  // namespace

SKL_EVENT(o_kyr4a, Create_0) {
    event_inherited(self);
    play_music(snd::bgm_kyr4a);
    self[max_x] = kLastFreeView;
    self[born_y] = 80;
    self[born_x] =
        array(272, 352, 432, 1488, 1568, 1728, 1808, 1888, 1952, 2016, 2112, 2208, 2288, 2960, 3024, 3184,
              3248, 3328, 3408, 3504, 3568, 3648, 4688, 4752, 4816, 4912, 4992, 5168, 5232);
    self[alarm][1] = kFlyerPeriod;
    enter_players({64, 80});
}

SKL_IMPLEMENT(o_kyr4a, Create_0, get_born_pos) {
    result = array(nearest_born_column(self, args[0]), self[born_y]);
}

SKL_EVENT(o_kyr4a, Alarm_0) { end_silence(self); }

SKL_EVENT(o_kyr4a, Alarm_1) {
    self[alarm][1] = kFlyerPeriod;
    if (cam_x() < kFirstFlyerView || cam_x() >= kLastFreeView) return;
    const Num height = random_range(104, 144);
    create(cam_x() + kViewWidth, height, obj::wisp);
}

SKL_EVENT(o_kyr4a, Step_0) {
    switch (self[step].to_int()) {
        case kAdvancing: reach_limit(self); break;
        case kScrollingIn: scroll_to_last_boss(self, kBoss, kWalk); break;
        case kLeaving: fade_to_room(self, room::r_kyr4b); break;
    }
    if (self[step] == kFight) self[boss_hp] = first(kBoss)[hp];
}

SKL_ON_REPORT(o_kyr4a) {
    if (self[step] == kFight) {
        self[step] = kBossFalls;
    } else if (self[step] == kBossFalls) {
        begin_silence(self);
    }
}

SKL_EVENT(o_kyr4a, Draw_0) { draw_stage(self, self[step] == kFight); }

}  // namespace game

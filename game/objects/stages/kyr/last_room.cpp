// The last room of KYR world: the players wait for its last boss to land, and the run ends with him.
// The object is o_kyr4c, in r_kyr4c.
#include "game/objects/stages/kyr/kyr.h"

namespace game {
namespace {

enum Step { kEntrance, kFight, kBossFalls, kCleared };

constexpr int kBoss = obj::duellist;
constexpr StageClear kClear{.step = kBossFalls};

}  // namespace

SKL_EVENT(o_kyr4c, Create_0) {
    event_inherited(self);
    play_music(snd::bgm_kyr4c);
    self[lock] = 1;
    self[born_y] = 80;
    place_players({72, 175});
}

SKL_IMPLEMENT(o_kyr4c, Create_0, get_born_pos) { result = array(args[0], self[born_y]); }

SKL_EVENT(o_kyr4c, Alarm_0) {
    if (self[step] == kFight) {
        self[create_box]();
    } else if (self[step] == kCleared) {
        self[step] += 1;
    }
}

SKL_EVENT(o_kyr4c, Step_0) {
    if (self[step] == kFight) self[boss_hp] = first(kBoss)[hp];
    fade_when_clear(self, kClear);
}

// He reports when he has landed, when he is beaten and when it is over.
SKL_ON_REPORT(o_kyr4c) {
    if (self[step] == kEntrance) {
        self[step] = kFight;
        self[lock] = 0;
        self[boss_hp] = first(kBoss)[hp];
        self[alarm][0] = kCarrierPeriod;
    } else if (self[step] == kFight) {
        self[step] = kBossFalls;
        first(obj::o_audio)[bgm_stop]();
    } else if (self[step] == kBossFalls) {
        announce_clear(self, kClear);
    }
}

SKL_EVENT(o_kyr4c, Draw_0) { draw_stage(self, kClear, self[step] == kFight); }

}  // namespace game

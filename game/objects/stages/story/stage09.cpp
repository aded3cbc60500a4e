// Stage 9: through the ore depot to the landing field at the room's end, where the mammoth comes down.
// The object is o_stage08, in r_stage08.
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

enum Step { kAdvancing, kFight, kBossDying, kBeaten };

constexpr StageClear kClear{.step = kBeaten};

// Only here are there pits. Elsewhere a player who dies comes back on the spot.
constexpr Stretch kShaft{2400, 2488}, kTrestle{3360, 4800};

void start_fight(Self self) {
    self[step] = kFight;
    self[min_x] = self[max_x];
    remove_enemies_behind(self);
    self[alarm][0] = kCarrierPeriod;
    play_music(snd::bgm_boss_fortress);
    self[boss] = call_mammoth(self[min_x]);
}

}  // namespace

SKL_EVENT(o_stage08, Create_0) {
    event_inherited(self);
    self[alarm][0] = 1;
    play_music(snd::bgm_stage08);
    self[born_x] = array(2400, 2488, 3360, 3448, 3504, 3576, 3696, 3768, 3888, 4000, 4120, 4200, 4328, 4440,
                         4552, 4616, 4680, 4800);
    self[born_y] = 48;
    enter_players({72, 40});
}

SKL_IMPLEMENT(o_stage08, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    const bool among_pits = kShaft.contains(dead_x) || kTrestle.contains(dead_x);
    result = array(among_pits ? nearest_born_column(self, dead_x) : dead_x, self[born_y]);
}

SKL_EVENT(o_stage08, Alarm_0) {
    if (self[step] == kAdvancing) {
        settle_scenery(self, {obj::o_deco_crate, obj::pot_gunner});
    } else if (self[step] == kFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage08, Step_0) {
    if (self[step] == kAdvancing && cam_x() >= self[max_x]) start_fight(self);
    if (self[step] == kFight) self[boss_hp] = self[boss][get_hp]();
    fade_when_clear(self, kClear);
}

SKL_ON_REPORT(o_stage08) {
    if (self[step] == kFight) {
        self[step] = kBossDying;
    } else {
        begin_clear(self, kClear);
    }
}

SKL_EVENT(o_stage08, Draw_0) { draw_stage(self, kClear, self[step] == kFight); }

}  // namespace game

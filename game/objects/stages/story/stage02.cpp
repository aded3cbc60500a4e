// Stage 2: over the bridges to the fortress gate, whose guns stand ready in the room.
// The object is o_stage01, in r_stage01.
#include <algorithm>

#include "game/objects/bosses/openings.h"
#include "game/objects/enemies/states.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

enum Step { kAdvancing, kScrollingIn, kFight, kBeaten };

constexpr StageClear kClear{.step = kBeaten, .silence = 240};
constexpr int kLastFreeView = 5616;
constexpr int kGateLine = 5840;  // when all players are past it, the view scrolls on by itself
constexpr int kArenaView = 5728;
constexpr double kScrollSpeed = 1.6;

// A player who dies here comes back on the spot. The rest are bridges and chasms.
constexpr Stretch kFirmGround[] = {{64, 864},    {992, 1216},  {1440, 1760}, {2016, 2336}, {2432, 3008},
                                   {3136, 4192}, {4288, 4448}, {4544, 4688}, {4896, 5152}, {5280, 5504}};

bool at_gate(Self player) { return player[x] >= kGateLine; }

void start_scrolling_in(Self self) {
    self[step] = kScrollingIn;
    self[min_x] = cam_x();
    self[max_x] = self[min_x];
    play_sound(snd::boss_warning, kHighPriority);
    remove_enemies_behind(self);
}

void start_fight(Self self) {
    self[step] = kFight;
    wake_gate(self);
    post_sniper(kArenaView);
    self[alarm][0] = kCarrierPeriod;
    self[boss_hp] = first(obj::gate_core)[hp];
}

}  // namespace

SKL_EVENT(o_stage01, Create_0) {
    event_inherited(self);
    self[max_x] = kLastFreeView;
    play_music(snd::bgm_stage01);
    self[born_y] = 40;
    self[born_x] = array(64, 864, 992, 1216, 1328, 1440, 1760, 1888, 2016, 2336, 2432, 3008, 3136, 4192, 4288,
                         4448, 4544, 4688, 4800, 4896, 5152, 5280, 5504, 5600, 5728);
    self[alarm][0] = 1;
    enter_players({88, self[born_y]});
}

SKL_IMPLEMENT(o_stage01, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    const bool firm = dead_x >= kArenaView || std::ranges::any_of(kFirmGround, [&](Stretch ground) {
                          return ground.contains(dead_x);
                      });
    result = array(firm ? dead_x : nearest_born_column(self, dead_x), self[born_y]);
}

SKL_EVENT(o_stage01, Alarm_0) {
    if (self[step] == kAdvancing) {
        settle_scenery(self, {obj::o_deco_crate, obj::o_deco_barrel, obj::o_deco_sandbags, obj::o_deco_post});
    } else if (self[step] == kFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage01, Alarm_1) {
    if (self[step] == kFight) post_sniper(kArenaView);
}

SKL_EVENT(o_stage01, Step_0) {
    if (self[step] == kAdvancing) {
        if (all_players(self, at_gate)) start_scrolling_in(self);
    } else if (self[step] == kScrollingIn) {
        if (scroll_view_to(self, kArenaView, kScrollSpeed)) start_fight(self);
    } else if (self[step] == kFight) {
        self[boss_hp] = first(obj::gate_core)[hp];
    } else {
        fade_when_clear(self, kClear);
    }
}

SKL_ON_REPORT(o_stage01) { begin_clear(self, kClear); }

SKL_USER_EVENT(o_stage01, kSniperDied) { self[alarm][1] = kSniperPause; }

SKL_EVENT(o_stage01, Draw_0) { draw_stage(self, kClear, self[step] == kFight); }

}  // namespace game

// What stage controllers share. Each stage room holds one child of o_stage, which scripts the stage as a
// state machine on `step`. Bosses and lifts tell it that an objective is done through kReport.
#pragma once

#include <span>

#include "game/game.h"

namespace game {

// The dead zone, from the view's corner: a player inside it does not move the camera.
inline const Var cmin_x{"cmin_x"}, cmax_x{"cmax_x"}, cmin_y{"cmin_y"}, cmax_y{"cmax_y"};

inline const Var quake{"quake"};      // the screen is shaking
inline const Var vx{"vx"}, vy{"vy"};  // where the camera would be without the shake

inline const Var create_box{"create_box"};  // method: sends an item carrier, and sets alarm 0 for the next
inline const Var bmin_y{"bmin_y"}, bmax_y{"bmax_y"};  // the band of the view that they fly in

inline const Var born_x{"born_x"}, born_y{"born_y"};  // the rebirth columns, and their height

inline constexpr int kCarrierPeriod = 1600;

// A story stage ends in three steps: the silence after the last boss (`step`), the banner, and the fade.
struct StageClear {
    int step;
    const char* banner;
    int silence = 150;
    int banner_y = 112;
};

// Both ends count.
struct Stretch {
    int from, to;

    bool contains(Num position) const { return position >= from && position <= to; }
};

void play_music(int track);

// The players drop in, the second a little behind the first.
void enter_players(Point at);

// The last position of the camera.
Num right_end();

// Before a boss: nothing that was outrun may still shoot.
void remove_enemies_behind(Self self);

// Of the columns well inside the view, the nearest; without any, `dead_x` itself.
Num nearest_born_column(Self self, Num dead_x);

// The ending's share of kReport, of Alarm 0 and of Step. The last two do nothing before its time.
void begin_clear(Self self, const StageClear& clear);
void advance_clear(Self self, const StageClear& clear);
void fade_when_clear(Self self, const StageClear& clear);

// The Draw event: the players' panels, and over them the boss's hit points or the banner.
void draw_story_stage(Self self, const StageClear& clear, bool boss_fight);

}  // namespace game

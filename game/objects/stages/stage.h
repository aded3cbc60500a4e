// What stage controllers share. Each stage room holds one child of o_stage, which scripts the stage as a
// state machine on `step`. Bosses and lifts tell it that an objective is done through kReport.
#pragma once

#include <optional>
#include <span>

#include "game/game.h"

namespace game {

// The dead zone, from the view's corner: a player inside it does not move the camera.
inline const Var cmin_x{"cmin_x"}, cmax_x{"cmax_x"}, cmin_y{"cmin_y"}, cmax_y{"cmax_y"};

inline const Var catching_up{"catching_up"};  // the view, with a player whom its edge stopped

inline const Var quake{"quake"};      // the screen is shaking
inline const Var vx{"vx"}, vy{"vy"};  // where the camera would be without the shake

inline const Var create_box{"create_box"};  // method: sends an item carrier, and sets alarm 0 for the next
inline const Var bmin_y{"bmin_y"}, bmax_y{"bmax_y"};  // the band of the view that they fly in

inline const Var born_x{"born_x"}, born_y{"born_y"};  // the rebirth columns, and their height
// The rebirth points of climbs and shafts, each [x, y].
inline const Var born_pos{"born_pos"}, born_pos2{"born_pos2"}, born_pos3{"born_pos3"};

inline const Var last{"last"};          // how many reports are still to come
inline const Var plat_spd{"plat_spd"};  // of a ride

inline constexpr int kCarrierPeriod = 1600;
inline constexpr double kFadeEnd = 1.2;  // beyond 1, to stay black for a moment
inline constexpr double kFadeRate = 0.02;

// A stage ends in three steps: the silence after the last boss (`step`), the banner, and the fade. The
// campaign's last has its own jingle; the clock stops, and the ending follows.
struct StageClear {
    int step;
    int silence = 150;
    int banner_y = 112;
    double fade_end = kFadeEnd;
};

// Both ends count.
struct Stretch {
    int from, to;

    bool contains(Num position) const { return position >= from && position <= to; }
};

void play_music(int track);

// The players drop in, the second a little behind the first.
void enter_players(Point at);
// The same for an arena in which they stand already.
void place_players(Point at);

// The last position of the camera.
Num right_end();

// Whether test(player) holds for every player. With no player it does.
bool all_players(Self self, auto test) {
    for (Self player : with(self, obj::o_player)) {
        if (!test(player)) return false;
    }
    return true;
}

// Pins the view and moves it to the right, whatever the players do. True once it has reached the goal.
bool scroll_view_to(Self self, Num goal, Num velocity);

// Whoever drops below the line first takes the view, and so his partner, along. He would fall out of it
// otherwise.
void follow_down(Self self, Num line);

// The view's left edge, without the shake.
Num steady_view_x(Self self);

// The screen shakes, and is heard to.
void start_rumble(Self self);
void stop_rumble(Self self);

// These sink two pixels into the ground that they were placed on.
void settle_scenery(Self self, std::initializer_list<int> objects);

// Before a boss: nothing that was outrun may still shoot. The second spares those that have not woken.
void remove_enemies_behind(Self self);
void remove_met_enemies_behind(Self self);

// For all instances of the object.
void switch_all(Self self, int object, State state);
Num total_hp(Self self, int object);

// Of the columns well inside the view, the nearest; the second gives `dead_x` itself when there is none.
std::optional<Val> born_column_in_view(Self self, Num dead_x);
Num nearest_born_column(Self self, Num dead_x);

// For born_pos.
Val point_array(std::span<const Point> points);
// Of the points well inside the view's height, the one nearest to `below_top`; the first wins a tie.
std::optional<Val> nearest_born_point(const Val& points, Num below_top = kViewHeight / 2);
// The same for points well inside the view's width, and the one nearest to `dead_x`.
std::optional<Val> nearest_born_point_across(const Val& points, Num dead_x);
// The nearest by height of born_pos; without any, `dead_x` at half the view's height.
Val born_point_of_climb(Self self, Num dead_x);

// One step of the fade to black; true when it is over.
bool fade_out(Self self, Num end = kFadeEnd, Num rate = kFadeRate);

// The ending's share of kReport, of Alarm 0 and of Step. The last two do nothing before its time.
void begin_clear(Self self, const StageClear& clear);
void advance_clear(Self self, const StageClear& clear);
void fade_when_clear(Self self, const StageClear& clear);
// What advance_clear does when the silence is over, for a stage that has none.
void announce_clear(Self self, const StageClear& clear);

// What the heads-up display stands on, so that it can be read before anything bright.
void draw_plate(Num left_edge, Num top, Num right_edge, Num bottom);
// In the middle of the view, once a stage is cleared.
void draw_banner(Num top, const std::string& text);

// The Draw event: the players' panels, and over them the boss's hit points or, given a clear, its banner.
void draw_stage(Self self, bool boss_fight);
void draw_stage(Self self, const StageClear& clear, bool boss_fight);

}  // namespace game

// Stage 3 of KYR world, first room: over the roof and back on two lifts, down two shafts, and up on a third
// lift to the boss.
// The object is o_kyr2a, in r_kyr2a.
#include "game/objects/stages/kyr/kyr.h"

namespace game {
namespace {

enum Step {
    kStart,
    kRideToRoof,
    kRoof,
    kRideFromRoof,
    kToFirstShaft,
    kFirstShaft,
    kLowerHall,
    kSecondShaft,
    kBottom,
    kRideToBoss,
    kLastHall,
    kScrollingIn,
    kFight,
    kBossFalls,
    kBeaten,
    kLeaving,
};

constexpr int kBoss = obj::strider;

// Positions of the view.
constexpr int kStartTop = 240, kLowerTop = 720, kBottomTop = 960, kLastTop = 720;
constexpr int kStartRight = 864, kRoofRight = 2816, kFirstShaftView = 2400, kSecondShaftView = 3584,
              kBottomRight = 5024, kLastFreeView = 6400;

constexpr int kStartColumns[] = {432, 512, 688, 752, 816};
constexpr int kStartGround = 368;
constexpr Point kFirstLedges[] = {{2528, 368}, {2696, 544}, {2560, 640}, {2448, 720}};
constexpr Point kSecondLedges[] = {{3832, 880}, {3776, 960}, {3832, 1024}};

}  // namespace

SKL_EVENT(o_kyr2a, Create_0) {
    event_inherited(self);
    play_music(snd::bgm_kyr2a);
    self[min_y] = kStartTop;
    self[max_y] = kStartTop;
    self[max_x] = kStartRight;
    cam_set_pos(0, kStartTop);
    self[cmin_y] = 96;
    self[cmax_y] = 176;
    self[born_y] = 112;
    self[born_x] = array_from(kStartColumns);
    self[born_pos] = point_array(kFirstLedges);
    self[born_pos2] = point_array(kSecondLedges);
    enter_players({88, 360});
}

SKL_IMPLEMENT(o_kyr2a, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    std::optional<Val> place;
    if (dead_x <= kStartColumns[std::size(kStartColumns) - 1]) {
        if (const auto column = born_column_in_view(self, dead_x)) place = array(*column, kStartGround);
    } else if (in_shaft(dead_x, kFirstShaftView)) {
        place = nearest_born_point(self[born_pos]);
    } else if (in_shaft(dead_x, kSecondShaftView)) {
        place = nearest_born_point(self[born_pos2]);
    }
    result = place ? *place : point_clear_of_blocks(self, dead_x);
}

SKL_EVENT(o_kyr2a, Alarm_0) { end_silence(self); }

SKL_EVENT(o_kyr2a, Step_0) {
    switch (self[step].to_int()) {
        case kRideToRoof:
        case kRideToBoss: push_limit(self, min_x, max_x); break;
        case kRoof: push_limit(self, max_y, min_y); break;
        case kToFirstShaft:
            push_limit(self, min_y, max_y);
            if (cam_x() > self[min_x]) break;
            self[step] = kFirstShaft;
            self[max_x] = self[min_x];
            self[max_y] = kLowerTop;
            break;
        case kFirstShaft:
            if (!all_below(self, 816)) break;
            self[step] = kLowerHall;
            self[min_y] = cam_y();
            self[max_x] = kSecondShaftView;
            break;
        case kLowerHall:
            push_limit(self, min_y, max_y);
            if (!all_players(self, [](Self player) { return player[x] >= 3696; })) break;
            self[step] = kSecondShaft;
            self[min_x] = cam_x();
            self[max_y] = kBottomTop;
            break;
        case kSecondShaft:
            push_limit(self, min_x, max_x);
            if (!all_below(self, 1048)) break;
            self[step] = kBottom;
            self[max_x] = kBottomRight;
            self[min_y] = cam_y();
            break;
        case kBottom: push_limit(self, min_y, max_y); break;
        case kLastHall:
            push_limit(self, max_y, min_y);
            reach_limit(self);
            break;
        case kScrollingIn: scroll_to_last_boss(self, kBoss, kStand); break;
        case kLeaving: fade_to_room(self, room::r_kyr2b); break;
    }
    if (self[step] == kFight) self[boss_hp] = first(kBoss)[hp];
}

// A lift reports when it starts and when it arrives, the boss when it is beaten and when it is gone.
SKL_ON_REPORT(o_kyr2a) {
    switch (self[step].to_int()) {
        case kStart:
            begin_ride(self);
            self[min_x] = cam_x();
            self[min_y] = 0;
            break;
        case kRideToRoof:
            end_ride(self);
            self[max_x] = kRoofRight;
            self[max_y] = cam_y();
            break;
        case kRoof:
            begin_ride(self);
            self[max_y] = kStartTop;
            break;
        case kRideFromRoof:
            end_ride(self);
            self[min_x] = kFirstShaftView;
            self[min_y] = cam_y();
            break;
        case kBottom:
            begin_ride(self);
            self[min_x] = cam_x();
            self[min_y] = kLastTop;
            break;
        case kRideToBoss:
            end_ride(self);
            self[max_x] = kLastFreeView;
            self[max_y] = cam_y();
            break;
        case kFight: self[step] = kBossFalls; break;
        case kBossFalls: begin_silence(self); break;
    }
}

SKL_EVENT(o_kyr2a, Draw_0) { draw_stage(self, self[step] == kFight); }

}  // namespace game

// Stage 4 of KYR world, first room: down on two lifts and back to the left, up on a third, and down a shaft
// to the boss, whose head fights on without him.
// The object is o_kyr3a, in r_kyr3a.
#include "game/objects/stages/kyr/kyr.h"

namespace game {
namespace {

enum Step {
    kStart,
    kFirstRide,
    kFirstGallery,
    kSecondRide,
    kSecondGallery,
    kWayBack,
    kLongHall,
    kThirdRide,
    kUpperHall,
    kLastShaft,
    kLastHall,
    kScrollingIn,
    kFight,
    kHeadFight,
    kHeadFalls,
    kBeaten,
    kLeaving,
};

constexpr int kBoss = obj::lantern, kHead = obj::lantern_head;

// Positions of the view.
constexpr int kStartRight = 416, kGalleryRight = 1776, kFirstShaftView = 1360, kHallRight = 4848,
              kLastShaftView = 6800, kLastFreeView = 8368;

constexpr Point kFirstLedges[] = {{1504, 656}, {1504, 784}};
constexpr Point kLastLedges[] = {{7024, 672}, {6928, 784}, {7024, 848}, {6928, 1024}};
// In the halls, beside their pits.
constexpr Point kBanks[] = {{4384, 816}, {4544, 816}, {4608, 816}, {4768, 816},
                            {5823, 600}, {5952, 600}, {6016, 600}, {6144, 600}};

int boss_in_fight(Self self) {
    if (self[step] == kFight) return kBoss;
    return self[step] == kHeadFight ? kHead : noone;
}

}  // namespace

SKL_EVENT(o_kyr3a, Create_0) {
    event_inherited(self);
    play_music(snd::bgm_kyr3a);
    self[max_x] = kStartRight;
    self[max_y] = 0;
    self[cmin_y] = 96;
    self[cmax_y] = 176;
    self[born_y] = 96;
    self[born_pos] = point_array(kFirstLedges);
    self[born_pos2] = point_array(kLastLedges);
    self[born_pos3] = point_array(kBanks);
    enter_players({88, 96});
}

SKL_IMPLEMENT(o_kyr3a, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    std::optional<Val> place;
    if (in_shaft(dead_x, kFirstShaftView)) {
        place = nearest_born_point(self[born_pos]);
    } else if (in_shaft(dead_x, kLastShaftView)) {
        place = nearest_born_point(self[born_pos2]);
    } else {
        place = nearest_born_point_across(self[born_pos3], dead_x);
    }
    result = place ? *place : point_clear_of_blocks(self, dead_x);
}

SKL_EVENT(o_kyr3a, Alarm_0) { end_silence(self); }

SKL_EVENT(o_kyr3a, Step_0) {
    switch (self[step].to_int()) {
        case kFirstRide:
        case kThirdRide: push_limit(self, min_x, max_x); break;
        case kFirstGallery:
        case kLongHall: push_limit(self, min_y, max_y); break;
        case kSecondGallery:
            push_limit(self, min_y, max_y);
            if (!all_players(self, [](Self player) { return player[x] <= 1664; })) break;
            self[step] = kWayBack;
            self[max_x] = cam_x();
            self[max_y] = 720;
            break;
        case kWayBack:
            push_limit(self, max_x, min_x);
            if (!all_below(self, 848)) break;
            self[step] = kLongHall;
            self[min_y] = cam_y();
            self[max_x] = kHallRight;
            break;
        case kUpperHall:
            push_limit(self, max_y, min_y);
            if (reach_limit(self)) self[max_y] = 960;
            break;
        case kLastShaft:
            if (!all_below(self, 1056)) break;
            self[step] = kLastHall;
            self[min_y] = cam_y();
            self[max_x] = kLastFreeView;
            break;
        case kLastHall:
            push_limit(self, min_y, max_y);
            reach_limit(self);
            break;
        case kScrollingIn: scroll_to_last_boss(self, kBoss, kFly); break;
        case kLeaving: fade_to_room(self, room::r_kyr3b); break;
    }
    if (const int opponent = boss_in_fight(self); opponent != noone) self[boss_hp] = first(opponent)[hp];
}

// A lift reports when it starts and when it arrives, the boss when it falls, and its head twice.
SKL_ON_REPORT(o_kyr3a) {
    switch (self[step].to_int()) {
        case kStart:
            begin_ride(self);
            self[min_x] = cam_x();
            self[max_y] = 240;
            break;
        case kFirstRide:
            end_ride(self);
            self[max_x] = kGalleryRight;
            self[min_y] = cam_y();
            break;
        case kFirstGallery:
            begin_ride(self);
            self[min_x] = cam_x();
            self[max_y] = 480;
            break;
        case kSecondRide:
            end_ride(self);
            self[min_x] = kFirstShaftView;
            self[min_y] = cam_y();
            break;
        case kLongHall:
            begin_ride(self);
            self[min_x] = cam_x();
            self[min_y] = 480;
            break;
        case kThirdRide:
            end_ride(self);
            self[max_x] = kLastShaftView;
            self[max_y] = cam_y();
            break;
        case kFight:
        case kHeadFight: self[step] += 1; break;
        case kHeadFalls: begin_silence(self); break;
    }
}

SKL_EVENT(o_kyr3a, Draw_0) { draw_stage(self, boss_in_fight(self) != noone); }

}  // namespace game

// Stage 2 of KYR world, first room: down through a shaft, then up again on two lifts, with a boss on each
// floor.
// The object is o_kyr1a, in r_kyr1a.
#include "game/objects/stages/kyr/kyr.h"

namespace game {
namespace {

enum Step {
    kTopRow,
    kEnteringShaft,
    kShaft,
    kLeavingShaft,
    kLowerFloor,
    kScrollingToFirst,
    kFirstFight,
    kFirstFalls,
    kFirstLift,
    kFirstRide,
    kFirstArrival,
    kMiddleFloor,
    kScrollingToSecond,
    kSecondFight,
    kSecondFalls,
    kSecondLift,
    kSecondRide,
    kSecondArrival,
    kUpperFloor,
    kScrollingToThird,
    kThirdFight,
    kThirdFalls,
    kBeaten,
    kLeaving,
};

// Positions of the view.
constexpr int kShaftView = 1632;
constexpr int kLowerTop = 720, kMiddleTop = 480, kUpperTop = 240;
constexpr int kFirstView = 2304, kSecondView = 3168, kThirdView = 4800;

constexpr int kShaftRight = kShaftView + kViewWidth;
constexpr int kPastShaftEdge = 1728, kShaftFloor = 832;
constexpr int kLiftDrop = 192;

constexpr Point kLedges[] = {{1904, 160}, {1792, 256}, {1888, 336}, {1792, 432}, {1752, 544},
                             {1872, 576}, {1808, 640}, {1904, 720}, {1728, 784}};

void scroll_to_boss(Self self, int view, int object, State state, bool guarded = false) {
    if (!scroll_view_to(self, view, kPushSpeed)) return;
    self[step] += 1;
    (guarded ? wake_guarded_boss : wake_boss)(self, object, state);
}

void rise_to_floor(Self self) {
    if (push_limit(self, max_y, min_y)) self[step] += 1;
}

// From above the view.
void send_lift(Self self, int at_x, int view_top) {
    self[step] += 1;
    const Val lift = create(at_x, view_top - 32, obj::descending_lift);
    lift[tag_y] = view_top - 32 + kLiftDrop;
}

void board_lift(Self self, int next_floor) {
    self[step] += 1;
    self[lock] = 1;
    self[min_y] = next_floor;
}

void leave_lift(Self self, int right_limit) {
    self[step] += 1;
    self[lock] = 0;
    self[max_x] = right_limit;
    self[max_y] = cam_y();
}

int boss_in_fight(Self self) {
    switch (self[step].to_int()) {
        case kFirstFight: return obj::sundial;
        case kSecondFight: return obj::wader;
        case kThirdFight: return obj::prism;
        default: return noone;
    }
}

}  // namespace

SKL_EVENT(o_kyr1a, Create_0) {
    event_inherited(self);
    play_music(snd::bgm_kyr1a);
    self[max_x] = kShaftView;
    self[max_y] = 0;
    self[cmin_y] = 96;
    self[cmax_y] = 176;
    self[born_y] = 80;
    self[born_pos] = point_array(kLedges);
    enter_players({88, 64});
}

SKL_IMPLEMENT(o_kyr1a, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    const bool in_shaft = dead_x > kShaftView && dead_x < kShaftRight;
    const auto ledge = in_shaft ? nearest_born_point(self[born_pos]) : std::nullopt;
    result = ledge ? *ledge : point_clear_of_blocks(self, dead_x);
}

SKL_EVENT(o_kyr1a, Alarm_0) { end_silence(self); }

SKL_EVENT(o_kyr1a, Step_0) {
    switch (self[step].to_int()) {
        case kTopRow:
            if (!all_players(self, [](Self player) { return player[x] >= kPastShaftEdge; })) break;
            self[step] = kEnteringShaft;
            self[min_x] = cam_x();
            break;
        case kEnteringShaft:
            if (!push_limit(self, min_x, max_x)) break;
            self[step] = kShaft;
            self[max_y] = kLowerTop;
            remove_met_enemies_behind(self);
            break;
        case kShaft:
            if (!all_players(self, [](Self player) { return player[y] >= kShaftFloor; })) break;
            self[step] = kLeavingShaft;
            self[min_y] = cam_y();
            self[max_x] = 2176;
            break;
        case kLeavingShaft:
            if (push_limit(self, min_y, max_y)) self[step] = kLowerFloor;
            break;
        case kLowerFloor:
        case kMiddleFloor:
        case kUpperFloor: reach_limit(self); break;
        case kScrollingToFirst: scroll_to_boss(self, kFirstView, obj::sundial, kIdle); break;
        case kScrollingToSecond: scroll_to_boss(self, kSecondView, obj::wader, kWalk, true); break;
        case kScrollingToThird: scroll_to_boss(self, kThirdView, obj::prism, kWalk); break;
        case kFirstArrival:
        case kSecondArrival: rise_to_floor(self); break;
        case kLeaving: fade_to_room(self, room::r_kyr1b); break;
    }
    if (const int opponent = boss_in_fight(self); opponent != noone) self[boss_hp] = first(opponent)[hp];
}

// A boss reports when it is beaten and when it is gone, a lift when it starts and when it arrives.
SKL_ON_REPORT(o_kyr1a) {
    switch (self[step].to_int()) {
        case kFirstFight:
        case kSecondFight:
        case kThirdFight: self[step] += 1; break;
        case kFirstFalls: send_lift(self, 2424, kLowerTop); break;
        case kFirstLift: board_lift(self, kMiddleTop); break;
        case kFirstRide: leave_lift(self, 3056); break;
        case kSecondFalls: send_lift(self, 3288, kMiddleTop); break;
        case kSecondLift: board_lift(self, kUpperTop); break;
        case kSecondRide: leave_lift(self, 4736); break;
        case kThirdFalls: begin_silence(self); break;
    }
}

SKL_EVENT(o_kyr1a, Draw_0) { draw_stage(self, boss_in_fight(self) != noone); }

}  // namespace game

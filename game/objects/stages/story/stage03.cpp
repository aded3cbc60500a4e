// Stage 3: through the factory past two gatekeepers and a walker, over its collapsing floor, to the core.
// The object is o_stage02, in r_stage02.
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

enum Step {
    kToFirstStop,
    kFirstStop,
    kToSecondStop,
    kSecondStop,
    kToWalker,
    kWalkerFight,
    kToCollapse,
    kCollapse,
    kToCore,
    kLookingUp,
    kCoreRising,
    kCoreFight,
    kCoreDying,
    kBeaten,
};

// Where the view stops, and how far it is then pushed to show the gatekeeper.
constexpr Stretch kFirstStopViews{864, 944};
constexpr Stretch kSecondStopViews{2920, 3000};
constexpr int kWalkerView = 3568;
constexpr Stretch kCollapseViews{3680, 5920};
constexpr Stretch kSinkingFloor{4112, 6128};
constexpr int kViewTop = 48;
constexpr int kPushSpeed = 2;
constexpr int kTab = 9;
constexpr StageClear kClear{.step = kBeaten, .banner_y = 120};

void push_view(Self self, int goal) {
    if (self[min_x] < goal) scroll_view_to(self, goal, kPushSpeed);
}

void close_arena(Self self, Step next, int music) {
    self[step] = next;
    self[min_x] = self[max_x];
    remove_enemies_behind(self);
    play_music(music);
}

void open_way(Self self, Num last_view) {
    self[step] += 1;
    self[max_x] = last_view;
}

void look_up(Self self) {
    self[min_y] -= kPushSpeed;
    self[max_y] = self[min_y];
    if (self[min_y] > 0) return;
    self[step] = kCoreRising;
    raise_frame(self);
    self[alarm][0] = kCarrierPeriod;
    play_sound(snd::boss_warning, kNormalPriority);
}

void run_script(Self self) {
    const bool at_bound = cam_x() >= self[max_x];
    switch (self[step].to_int()) {
        case kToFirstStop:
        case kToSecondStop:
            if (!at_bound) break;
            self[step] += 1;
            self[min_x] = cam_x();
            break;
        case kFirstStop: push_view(self, kFirstStopViews.to); break;
        case kSecondStop: push_view(self, kSecondStopViews.to); break;
        case kToWalker:
            if (!at_bound) break;
            close_arena(self, kWalkerFight, snd::bgm_boss_walker);
            self[boss] = create(4016, 232, obj::walking_platform);
            [[fallthrough]];
        case kWalkerFight: self[boss_hp] = self[boss][hp]; break;
        case kToCollapse:
            if (cam_x() < kCollapseViews.from) break;
            self[step] = kCollapse;
            start_rumble(self);
            break;
        case kCollapse:
            if (cam_x() < kCollapseViews.to) break;
            self[step] = kToCore;
            stop_rumble(self);
            break;
        case kToCore:
            if (at_bound) close_arena(self, kLookingUp, snd::bgm_boss_main);
            break;
        case kLookingUp: look_up(self); break;
        case kCoreFight: self[boss_hp] = first(obj::frame_furnace)[hp]; break;
        default: fade_when_clear(self, kClear);
    }
}

void skip_to_walker(Self self) {
    constexpr Point kDoor{3624, 184};
    self[step] = kToWalker;
    self[max_x] = kWalkerView;
    for (Self player : with(self, obj::o_player)) {
        player[x] = kDoor.x;
        player[y] = kDoor.y;
    }
    cam_set_pos(kDoor.x - 200, self[min_y]);
}

}  // namespace

SKL_EVENT(o_stage02, Create_0) {
    event_inherited(self);
    self[min_y] = kViewTop;
    self[max_x] = kFirstStopViews.from;
    cam_set_pos(0, kViewTop);
    play_music(snd::bgm_stage02);
    self[born_y] = 112;
    self[born_x] = array(4112, 4176, 4336, 4400, 4464, 4528, 4592, 4656, 4720, 4784, 4848, 4928, 5024, 5104,
                         5168, 5280, 5360, 5456, 5568, 5648, 5744, 5856, 5952, 6048, 6128);
    self[alarm][0] = 1;
    enter_players({72, self[born_y]});
}

SKL_IMPLEMENT(o_stage02, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    result = array(kSinkingFloor.contains(dead_x) ? nearest_born_column(self, dead_x) : dead_x, self[born_y]);
}

SKL_EVENT(o_stage02, Alarm_0) {
    if (self[step] == kToFirstStop) {
        for (Self scenery : with(self, obj::o_deco_backdrop)) scenery[depth] = 35;
    } else if (self[step] == kCoreFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage02, Step_0) {
    run_script(self);
    // Any later, the shortcut would bring a second walker or undo the stage's ending.
    if (keyboard_check_pressed(kTab) && self[step] < kWalkerFight) skip_to_walker(self);
}

SKL_ON_REPORT(o_stage02) {
    switch (self[step].to_int()) {
        case kFirstStop: open_way(self, kSecondStopViews.from); break;
        case kSecondStop: open_way(self, kWalkerView); break;
        case kWalkerFight: open_way(self, right_end()); break;
        case kCoreRising:
            self[step] = kCoreFight;
            stop_rumble(self);
            self[boss_hp] = first(obj::frame_furnace)[hp];
            break;
        case kCoreFight: self[step] = kCoreDying; break;
        case kCoreDying: begin_clear(self, kClear); break;
    }
}

SKL_EVENT(o_stage02, Draw_0) { draw_stage(self, kClear, is_any_of(self[step], kWalkerFight, kCoreFight)); }

}  // namespace game

// Stage 7: up a mooring mast, down through the airship that lies at it, and aft to meet the dragonfly.
// The object is o_stage06, in r_stage06.
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

enum Step { kClimbing, kOnGangway, kDescending, kOnDeck, kLookingUp, kFight, kBossDying, kBeaten };

const Var enemy_tm{"enemy_tm"};  // the pause between the flyers that join the fight

// clang-format off
constexpr Point kBornPoints[] = {
    {144, 1736}, {352, 1616}, {48, 1520}, {352, 1400}, {160, 1296}, {216, 1176}, {272, 1056}, {136, 952},
    {288, 848},  {336, 728},  {80, 624},  {320, 520},  {80, 416},   {208, 320},  {144, 200},  {224, 88}};
// clang-format on
constexpr Point kBornOnMastHead{336, 88};
constexpr int kLastViewOfMastHead = 320;
constexpr int kBornBelowTop = 48;

constexpr StageClear kClear{.step = kBeaten};
constexpr Point kMastHead{208, 152};  // the climb ends above and to the right of this
constexpr int kHullView = 416;
constexpr Point kDeckView{1304, 448};
constexpr int kArenaTop = 392;
constexpr int kPullSpeed = 4;
constexpr int kLookUpSpeed = 2;

void climb(Self self) {
    const auto is_on_top = [](Self player) { return player[y] < kMastHead.y && player[x] >= kMastHead.x; };
    if (!all_players(self, is_on_top)) return;
    self[step] = kOnGangway;
    self[max_y] = cam_y();
    self[max_x] = right_end();
}

void cross_gangway(Self self) {
    if (self[max_y] > self[min_y]) self[max_y] = max(self[max_y] - kPullSpeed, self[min_y]);
    if (cam_x() < kHullView) return;
    self[step] = kDescending;
    self[min_x] = kHullView;
    self[max_y] = kDeckView.y;
}

void descend(Self self) {
    if (cam_x() < kDeckView.x) return;
    self[step] = kOnDeck;
    self[min_x] = kDeckView.x;
    self[min_y] = cam_y();
}

void cross_deck(Self self) {
    if (self[max_y] > self[min_y]) self[min_y] = min(self[min_y] + kPullSpeed, self[max_y]);
    if (cam_x() < self[max_x]) return;
    self[step] = kLookingUp;
    self[min_x] = self[max_x];
    play_music(snd::bgm_boss_main);
    remove_enemies_behind(self);
}

void start_fight(Self self) {
    self[step] = kFight;
    self[min_y] = kArenaTop;
    self[alarm][0] = kCarrierPeriod;
    self[alarm][1] = self[enemy_tm];
    self[boss] = call_emperor(kArenaTop);
    self[boss_hp] = self[boss][hp];
}

void look_up(Self self) {
    self[min_y] -= kLookUpSpeed;
    if (self[min_y] <= kArenaTop) start_fight(self);
    self[max_y] = self[min_y];
}

}  // namespace

SKL_EVENT(o_stage06, Create_0) {
    event_inherited(self);
    self[cmin_y] = 96;
    self[cmax_y] = 176;
    self[max_x] = 0;
    self[enemy_tm] = 600;
    cam_set_pos(0, room_height() - kViewHeight);
    play_music(snd::bgm_stage06);
    self[born_pos] = point_array(kBornPoints);
    enter_players({72, 1712});
}

SKL_IMPLEMENT(o_stage06, Create_0, get_born_pos) {
    if (cam_x() == 0) {
        result = born_point_of_climb(self, args[0]);
    } else if (cam_x() > kLastViewOfMastHead) {
        result = array(cam_x() + kViewWidth / 2, cam_y() + kBornBelowTop);
    } else {
        result = array(kBornOnMastHead.x, kBornOnMastHead.y);
    }
}

SKL_EVENT(o_stage06, Alarm_0) {
    if (self[step] == kFight) self[create_box]();
    advance_clear(self, kClear);
}

SKL_EVENT(o_stage06, Alarm_1) {
    if (self[step] != kFight) return;
    self[alarm][1] = self[enemy_tm];
    create(cam_x(), cam_y() + random_range(48, 96), obj::rocket_gunner);
}

SKL_EVENT(o_stage06, Step_0) {
    switch (self[step].to_int()) {
        case kClimbing: return climb(self);
        case kOnGangway: return cross_gangway(self);
        case kDescending: return descend(self);
        case kOnDeck: return cross_deck(self);
        case kLookingUp: return look_up(self);
        case kFight: self[boss_hp] = self[boss][hp]; return;
        default: return fade_when_clear(self, kClear);
    }
}

SKL_ON_REPORT(o_stage06) {
    if (self[step] != kFight) return begin_clear(self, kClear);
    self[step] = kBossDying;
    self[alarm][1] = -1;
}

SKL_EVENT(o_stage06, Draw_0) { draw_stage(self, kClear, self[step] == kFight); }

}  // namespace game

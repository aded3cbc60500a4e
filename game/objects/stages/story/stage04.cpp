// Stage 4: the climb through the quarry to the shrine, where the idol stands ready in the room.
// The object is o_stage03, in r_stage03.
#include "game/objects/bosses/openings.h"
#include "game/objects/enemies/states.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

enum Step { kClimbing, kScrollingUp, kFight, kBeaten };

constexpr StageClear kClear{.step = kBeaten, .silence = 240, .banner_y = 120};
constexpr int kArenaView = 16;
constexpr int kSummitLine = 224;  // when all players are above it, the view scrolls up by itself
constexpr int kScrollSpeed = 2;

constexpr Point kRebirthPoints[] = {
    {144, 2776}, {175, 2696}, {176, 2600}, {208, 2520}, {304, 2440}, {128, 2344}, {80, 2248},  {240, 2152},
    {368, 2040}, {208, 1944}, {320, 1832}, {256, 1752}, {368, 1656}, {16, 1592},  {224, 1528}, {400, 1448},
    {80, 1384},  {80, 1304},  {192, 1208}, {64, 1088},  {192, 976},  {160, 896},  {384, 800},  {16, 720},
    {96, 624},   {320, 520},  {96, 440},   {80, 360},   {208, 248}};

bool on_summit(Self player) { return player[y] < kSummitLine; }

void start_fight(Self self) {
    self[step] = kFight;
    self[max_y] = self[min_y];
    for (Self enemy : with(self, obj::o_enemy)) {
        if (enemy[bbox_top] > kSummitLine) instance_destroy(enemy);
    }
    wake_idol(self);
    self[alarm][0] = kCarrierPeriod;
    self[boss_hp] = first(obj::idol)[hp];
}

}  // namespace

SKL_EVENT(o_stage03, Create_0) {
    event_inherited(self);
    self[min_y] = kArenaView;
    self[cmin_y] = 96;
    self[cmax_y] = 176;
    cam_set_pos(0, room_height() - kViewHeight);
    play_music(snd::bgm_stage03);
    self[alarm][0] = 1;
    self[born_pos] = point_array(kRebirthPoints);
    enter_players({72, 2776});
}

SKL_IMPLEMENT(o_stage03, Create_0, get_born_pos) { result = born_point_of_climb(self, args[0]); }

SKL_EVENT(o_stage03, Alarm_0) {
    if (self[step] == kClimbing) {
        settle_scenery(self, {obj::o_deco_rock, obj::o_deco_crate, obj::o_deco_barrel, obj::o_deco_post,
                              obj::o_deco_bush});
    } else if (self[step] == kFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage03, Step_0) {
    if (self[step] == kClimbing) {
        if (!all_players(self, on_summit)) return;
        self[step] = kScrollingUp;
        self[max_y] = cam_y();
    } else if (self[step] == kScrollingUp) {
        self[max_y] -= kScrollSpeed;
        if (self[max_y] <= self[min_y]) start_fight(self);
    } else if (self[step] == kFight) {
        self[boss_hp] = first(obj::idol)[hp];
    } else {
        fade_when_clear(self, kClear);
    }
}

SKL_ON_REPORT(o_stage03) { begin_clear(self, kClear); }

SKL_EVENT(o_stage03, Draw_0) { draw_stage(self, kClear, self[step] == kFight); }

}  // namespace game

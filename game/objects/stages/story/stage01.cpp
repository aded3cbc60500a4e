// Stage 1: the players drop into a jungle in a thunderstorm, and climb five cliffs to meet the flying
// carrier.
// The object is o_stage00, in r_stage00.
#include "game/objects/bosses/openings.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

// A climb takes two steps: in the first the camera may rise, and in the second it must.
enum Step { kEmpty, kDropping, kOnTheGround, kLastPull = 12, kFight, kBossDying, kBeaten };

struct Climb {
    int foot;    // from this view on the camera may rise
    int top;     // to this height
    int summit;  // and from this view on it is pulled there
};

constexpr Climb kClimbs[] = {
    {704, 592, 1000}, {1216, 480, 1480}, {1728, 352, 2024}, {2496, 240, 2760}, {3744, 0, 4296}};

constexpr StageClear kClear{.step = kBeaten};
constexpr int kSkyView = 496;
constexpr int kGroundView = 720;
constexpr int kPullSpeed = 4;
constexpr int kBornBelowTop = 112;
constexpr int kLightningPeriod = 600;

void start_fight(Self self) {
    self[step] = kFight;
    self[min_x] = self[max_x];
    self[alarm][0] = kCarrierPeriod;
    self[alarm][1] = -1;
    remove_enemies_behind(self);
    play_music(snd::bgm_boss_carrier);
    self[boss] = call_carrier(self[min_x]);
    self[boss_hp] = self[boss][get_hp]();
}

void pull_camera_up(Self self) {
    if (self[max_y] > self[min_y]) self[max_y] = max(self[max_y] - kPullSpeed, self[min_y]);
}

void climb(Self self) {
    const int phase = self[step].to_int() - kOnTheGround;
    const Climb& next = kClimbs[phase / 2];
    const bool approaching = phase % 2 == 0;
    if (approaching && phase > 0) pull_camera_up(self);

    const int goal = approaching ? next.foot : next.summit;
    if (cam_x() < goal) return;
    self[step] += 1;
    self[min_x] = goal;
    if (approaching) {
        self[min_y] = next.top;
    } else {
        self[max_y] = cam_y();
    }
}

}  // namespace

SKL_EVENT(o_stage00, Create_0) {
    event_inherited(self);
    self[min_y] = kSkyView;
    self[cmin_y] = 128;
    self[cmax_y] = 160;
    cam_set_pos(0, kSkyView);
    self[alarm][0] = 110;
    self[alarm][1] = 60;
    self[lock] = 1;
    play_music(snd::bgm_stage00);
}

SKL_IMPLEMENT(o_stage00, Create_0, get_born_pos) { result = array(args[0], cam_y() + kBornBelowTop); }

SKL_EVENT(o_stage00, Alarm_0) {
    if (self[step] == kEmpty) {
        self[step] = kDropping;
        enter_players({128, 608});
        self[alarm][0] = 30;
    } else if (self[step] == kDropping) {
        self[lock] = 0;
    } else if (self[step] == kFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage00, Alarm_1) {
    create(0, 0, obj::o_flash);
    if (self[step] < kFight) self[alarm][1] = kLightningPeriod;
}

SKL_EVENT(o_stage00, Step_0) {
    if (self[step] == kDropping) {
        if (cam_y() != kGroundView) return;
        self[step] = kOnTheGround;
        self[min_y] = kGroundView;
    } else if (self[step] >= kOnTheGround && self[step] < kLastPull) {
        climb(self);
    } else if (self[step] == kLastPull) {
        pull_camera_up(self);
        if (cam_x() >= self[max_x]) start_fight(self);
    } else if (self[step] == kFight) {
        self[boss_hp] = self[boss][get_hp]();
    } else {
        fade_when_clear(self, kClear);
    }
}

SKL_ON_REPORT(o_stage00) {
    if (self[step] == kFight) {
        self[step] = kBossDying;
    } else if (self[step] == kBossDying) {
        begin_clear(self, kClear);
        self[alarm][1] = -1;
    }
}

SKL_EVENT(o_stage00, Draw_0) { draw_stage(self, kClear, self[step] == kFight); }

}  // namespace game

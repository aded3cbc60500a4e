// Stage 10: the way down the crystal mine, the long descent under the borer, and the lair at the bottom.
// The object is o_stage09, in r_stage09.
#include "game/objects/bosses/openings.h"
#include "game/objects/enemies/states.h"
#include "game/objects/props/prop.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

enum Step { kDescending, kScrollingDown, kBorerComes, kBoring, kLastDrop, kFight, kBossDying, kBeaten };

const Var stop{"stop"};  // method of the borer, which is `plat`

constexpr StageClear kClear{.step = kBeaten};
constexpr int kLandingLine = 2512;  // when no player is above it, the view scrolls down by itself
constexpr int kScrollSpeed = 2;
constexpr int kBoreTop = 2464, kBoreBottom = 4048;  // of the view
constexpr int kHips = 4006;                         // where the borer begins to jam
constexpr int kBreakdownPeriod = 10;
constexpr Point kBorerStart{4, 2440};
constexpr int kLairRoof = 4368, kLairCeiling = 4378;
constexpr Point kLedges[] = {{48, 4560}, {248, 4560}};
constexpr int kLedgeCells = 15;

constexpr Point kRebirthPoints[] = {
    {224, 240},  {256, 360},  {144, 480},  {320, 600},  {48, 720},   {232, 840},  {64, 960},   {256, 1080},
    {168, 1200}, {200, 1320}, {368, 1440}, {248, 1560}, {208, 1680}, {208, 1800}, {144, 1920}, {96, 2040},
    {240, 2160}, {208, 2280}, {48, 2400},  {208, 2520}, {160, 2640}, {224, 2760}, {256, 2880}, {192, 3000},
    {240, 3120}, {304, 3240}, {128, 3328}, {64, 3432},  {256, 3528}, {336, 3624}, {336, 3720}, {192, 3816},
    {64, 3912},  {160, 4008}, {208, 4136}, {208, 4256}};

bool on_landing(Self player) { return player[y] >= kLandingLine; }

void scroll_down(Self self) {
    self[min_y] = min(self[min_y] + kScrollSpeed, self[max_y]);
    if (self[min_y] != self[max_y]) return;
    self[step] = kBorerComes;
    self[plat] = create(kBorerStart, obj::borer);
}

void lower_borer(Self self) {
    self[plat][y] += 1;
    if (self[plat][y] < self[min_y]) return;
    self[step] = kBoring;
    self[plat][init]();
}

// The beast's hips are too narrow for it.
void strain(Self self, Self borer) {
    borer[x] = kBorerStart.x + (less_time(4, 2) ? 1 : -1);
    if (!less_time(kBreakdownPeriod, 1)) return;
    const Num chute = floor(global[time] / kBreakdownPeriod) * 5 % props::kChutes;
    create(props::chute_x(borer, chute), self[min_y] + 12, obj::o_eft_explosion);
    play_sound(snd::explosion, kLowPriority);
}

void bore(Self self) {
    self[min_y] += self[plat_spd];
    if (self[min_y] < kBoreBottom) {
        self[max_y] = self[min_y];
    } else {
        self[min_y] = kBoreBottom;
        self[step] = kLastDrop;
        self[max_y] = room_height() - kViewHeight;
        self[plat][stop]();
        self[plat][image_speed] = 0;
    }
    self[plat][y] = self[min_y];
    if (self[min_y] > kHips) strain(self, self[plat]);
}

void start_fight(Self self) {
    self[min_y] = self[max_y];
    for (Self player : with(self, obj::o_player)) player[y] = max(player[y], kLairCeiling);
    self[step] = kFight;
    play_music(snd::bgm_boss_main);
    for (const Point ledge : kLedges) create(ledge, obj::o_plat)[image_xscale] = kLedgeCells;
    self[alarm][0] = kCarrierPeriod;
    wake_mother_lode(self);
    self[boss_hp] = first(obj::mother_lode)[hp];
}

}  // namespace

SKL_EVENT(o_stage09, Create_0) {
    event_inherited(self);
    self[cmin_y] = 88;
    self[cmax_y] = 176;
    self[bmin_y] = 180;
    self[bmax_y] = 196;
    self[max_y] = kBoreTop;
    play_music(snd::bgm_stage09);
    self[born_pos] = point_array(kRebirthPoints);
    self[plat_spd] = 0.3;
    enter_players({72, 88});
}

SKL_IMPLEMENT(o_stage09, Create_0, get_born_pos) { result = born_point_of_climb(self, args[0]); }

SKL_EVENT(o_stage09, Alarm_0) {
    if (self[step] == kFight) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage09, Step_0) {
    switch (self[step].to_int()) {
        case kDescending:
            if (!all_players(self, on_landing)) break;
            self[step] = kScrollingDown;
            self[min_y] = cam_y();
            break;
        case kScrollingDown: return scroll_down(self);
        case kBorerComes: return lower_borer(self);
        case kBoring: return bore(self);
        case kLastDrop:
            follow_down(self, kLairRoof);
            if (cam_y() >= self[max_y]) start_fight(self);
            break;
        case kFight: self[boss_hp] = first(obj::mother_lode)[hp]; break;
        default: fade_when_clear(self, kClear);
    }
}

SKL_ON_REPORT(o_stage09) {
    if (self[step] == kFight) {
        self[step] = kBossDying;
    } else {
        begin_clear(self, kClear);
    }
}

SKL_EVENT(o_stage09, Draw_0) { draw_stage(self, kClear, self[step] == kFight); }

}  // namespace game

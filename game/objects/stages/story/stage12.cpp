// Stage 12, the last: through the nave, up the tower under a view that rises by itself, and across the roofs
// with the veiled seraph overhead; then down to the pontiff in the choir, and the seraph itself.
// The object is o_stage11, in r_stage11.
#include "game/objects/bosses/openings.h"
#include "game/objects/bosses/stage12/cathedral.h"
#include "game/objects/stages/stage.h"

namespace game {
namespace {

const Var cspd{"cspd"};          // of the rising view
const Var sync_pos{"sync_pos"};  // method of a chandelier

enum Step {
    kNave,
    kStairs,
    kTower,
    kBridge,
    kRoofs,
    kHunted,
    kLeavingRoofs,
    kDescending,
    kScrollingIn,
    kPontiff,
    kPontiffFalls,
    kToApse,
    kSeraph,
    kSeraphFalls,
    kBeaten
};

constexpr StageClear kClear{.step = kBeaten, .fade_end = 1};

// Positions of the view.
constexpr int kNaveTop = 1624, kStairsTop = 1360, kChoirTop = 240;
constexpr int kStairsView = 864, kTowerView = 1408, kRoofsView = 2016, kHuntView = 2344;
constexpr int kRoofsEndView = 5495, kDescentView = 5832, kChoirView = 6008;

// Positions of the players.
constexpr int kStairsEnd = 1312;
constexpr Point kTowerFoot{1680, 1456};
constexpr int kHuntEnd = 5576, kDescentStart = 5760;
constexpr int kNearFloor = 400;

constexpr int kChandelierPeriod = 540, kWavePeriod = 360;
constexpr int kWaveSize = 5;

constexpr Point kStairsRebirths[] = {{1040, 1736}, {1136, 1688}, {1232, 1640}, {1312, 1600}};
constexpr Point kTowerRebirths[] = {{1584, 1424}, {1680, 1328}, {1440, 1248}, {1632, 1152}, {1744, 1032},
                                    {1536, 952},  {1792, 872},  {1568, 752},  {1624, 648},  {1568, 512},
                                    {1744, 440},  {1456, 360},  {1776, 248},  {1472, 152},  {1632, 64}};

bool all_past(Self self, int line) {
    return all_players(self, [line](Self player) { return player[x] >= line; });
}

// Moves the script on once the view has come so far, and closes the way back.
bool pass_view(Self self, Num line) {
    if (cam_x() < line) return false;
    self[step] += 1;
    self[min_x] = line;
    return true;
}

void climb_stairs(Self self) {
    const auto at_foot = [](Self player) { return player[x] >= kTowerFoot.x && player[y] <= kTowerFoot.y; };
    if (!all_players(self, at_foot)) return;
    self[step] = kTower;
    self[min_x] = self[max_x];
    self[min_y] = cam_y();
    self[max_y] = cam_y();
}

void raise_view(Self self) {
    self[min_y] -= self[cspd];
    if (self[min_y] <= 0) {
        self[step] = kBridge;
        self[min_y] = 0;
        self[max_x] = kRoofsEndView;
    }
    self[max_y] = self[min_y];
}

void begin_hunt(Self self) {
    self[alarm][1] = 120;
    self[alarm][0] = 60;
}

void end_hunt(Self self) {
    self[step] = kLeavingRoofs;
    self[min_x] = cam_x();
    self[max_y] = kChoirTop;
    for (Self hunter : with(self, self[boss])) anim_switch(hunter, kLeave);
    self[alarm][0] = -1;
    self[alarm][1] = -1;
}

// The floor lies a whole view below the roofs, where a partner may still be jumping.
void follow_to_floor(Self self) { follow_down(self, min(kNearFloor, cam_y() + kViewHeight)); }

void leave_roofs(Self self) {
    self[min_x] = min(self[min_x] + 4, kRoofsEndView + 1);
    follow_to_floor(self);
    if (!all_past(self, kDescentStart)) return;
    self[step] = kDescending;
    self[max_x] = kDescentView;
    self[min_y] = cam_y();
}

void descend(Self self) {
    self[min_y] = min(self[min_y] + 2, self[max_y]);
    follow_to_floor(self);
    if (!pass_view(self, self[max_x])) return;
    remove_enemies_behind(self);
    play_music(snd::bgm_boss_carrier);
}

void meet_pontiff(Self self) {
    self[step] = kPontiff;
    self[alarm][0] = kCarrierPeriod;
    wake_pontiff(self);
}

void meet_seraph(Self self) {
    self[alarm][0] = kCarrierPeriod;
    call_seraph({self[min_x], kChoirTop}, 24);
}

void send_wave() {
    for (int i = 0; i < kWaveSize; ++i) summon_cherub({cam_x() + 80 + 64 * i, random_range(72, 104)});
}

void lower_chandelier(Self self) {
    self[alarm][1] = kChandelierPeriod;
    const Num across = random_range(128, 288);
    self[boss] = create(cam_x() + across, cam_y() - 20, obj::chandelier);
    self[boss][init](across);
}

bool in_fight(Self self) { return self[step] == kPontiff || self[step] == kSeraph; }

void run_script(Self self) {
    switch (self[step].to_int()) {
        case kNave:
            if (pass_view(self, kStairsView)) self[min_y] = kStairsTop;
            break;
        case kStairs: return climb_stairs(self);
        case kTower: return raise_view(self);
        case kBridge:
            if (pass_view(self, kRoofsView)) self[alarm][1] = -1;
            break;
        case kRoofs:
            if (pass_view(self, kHuntView)) begin_hunt(self);
            break;
        case kHunted:
            if (all_past(self, kHuntEnd)) end_hunt(self);
            break;
        case kLeavingRoofs: return leave_roofs(self);
        case kDescending: return descend(self);
        case kScrollingIn:
            if (scroll_view_to(self, kChoirView, 2)) meet_pontiff(self);
            break;
        case kToApse:
            if (pass_view(self, self[max_x])) meet_seraph(self);
            break;
        default: return fade_when_clear(self, kClear);
    }
}

}  // namespace

SKL_EVENT(o_stage11, Create_0) {
    event_inherited(self);
    self[cmin_y] = 96;
    self[cmax_y] = 176;
    self[min_y] = kNaveTop;
    self[max_x] = kTowerView;
    self[cspd] = 0.3;
    self[boss] = noone;
    self[alarm][1] = 420;
    cam_set_pos(0, kNaveTop);
    play_music(snd::bgm_stage11);
    self[born_x] = array(1632, 1728, 1888, 1969, 2032, 3896, 3960, 4024, 4128, 4216, 4280, 4384, 4472, 4536,
                         4640, 4728, 4792, 4896, 4984, 5048, 5152, 5240, 5320, 5416, 5640, 5704);
    self[born_y] = 64;
    self[born_pos] = point_array(kStairsRebirths);
    self[born_pos2] = point_array(kTowerRebirths);
    enter_players({72, 1712});
}

SKL_IMPLEMENT(o_stage11, Create_0, get_born_pos) {
    const Num dead_x = args[0];
    if (dead_x < kStairsEnd) {
        // A partner in the tower can hold the view above all of these; the last is the highest.
        const Val stairs = self[born_pos];
        result = nearest_born_point(stairs, 112).value_or(stairs[array_length(stairs) - 1]);
    } else if (cam_x() == kTowerView && Stretch{kTowerView, kTowerView + kViewWidth}.contains(dead_x)) {
        result = nearest_born_point(self[born_pos2], 120).value_or(self[born_pos2][0]);
    } else {
        result = array(nearest_born_column(self, dead_x), cam_y() + self[born_y]);
    }
}

SKL_EVENT(o_stage11, Alarm_0) {
    if (self[step] == kHunted) {
        self[alarm][0] = kWavePeriod;
        send_wave();
    } else if (in_fight(self)) {
        self[create_box]();
    } else {
        advance_clear(self, kClear);
    }
}

SKL_EVENT(o_stage11, Alarm_1) {
    if (self[step] < kRoofs) {
        lower_chandelier(self);
    } else if (self[step] == kHunted) {
        self[boss] = create(cam_x() + kViewWidth / 2, -64, obj::veiled_seraph);
        self[boss][init](32);
    }
}

SKL_EVENT(o_stage11, Step_0) {
    run_script(self);
    if (in_fight(self))
        self[boss_hp] = first(self[step] == kPontiff ? obj::pontiff_flame : obj::seraph_fang)[hp];
}

SKL_EVENT(o_stage11, Step_2) {
    event_inherited(self);
    if (self[step] < kHunted && instance_exists(self[boss])) self[boss][sync_pos]();
}

// Each boss reports when it is beaten, and again when it is gone.
SKL_ON_REPORT(o_stage11) {
    if (in_fight(self)) {
        self[step] += 1;
        self[alarm][0] = -1;
    } else if (self[step] == kPontiffFalls) {
        self[step] = kToApse;
        self[max_x] = right_end();
    } else if (self[step] == kSeraphFalls) {
        begin_clear(self, kClear);
    }
}

SKL_EVENT(o_stage11, Draw_0) { draw_stage(self, kClear, in_fight(self)); }

}  // namespace game

// The walking gun platform of stage 3, on whose back a player can ride. It paces the view and stops to fire
// from all six ports; once in five stops it breaks into a run and sprays bullets. It faces left at scale 1.
#include "game/objects/bosses/boss.h"

namespace game {
namespace {

struct Stop {
    bool fires_upwards;
    int strides_after;
};
constexpr int kRunStrides = 24;
constexpr Stop kStops[] = {{false, 2}, {true, 3}, {false, 2}, {true, kRunStrides}, {false, 3}};
constexpr int kStopCount = std::size(kStops);

// The heights of the ports.
constexpr int kUpper = -54, kSide = -41, kLower = -29;

constexpr int kTurnMargin = 32;
constexpr int kDeathLinks = 16;

// A stride's frames. As many follow with the ports aglow, for the last stride before a stop.
constexpr int kFrames = 9;

// The right port mirrors the left one's aim.
void fire_pair(Self self, int height, Num left_aim, Num velocity) {
    const int bullet = height == kSide ? obj::o_blt_e_cannon : obj::o_blt_e_fast;
    const int reach = height == kSide ? 32 : 28;
    shoot_with_flash(bullet, offset(self, -reach, height), left_aim, velocity);
    shoot_with_flash(bullet, offset(self, reach - 1, height), (540 - left_aim) % 360, velocity);
}

void fire_upwards(Self self) {
    const Point top = offset(self, 0, -50);
    shoot_with_flash(obj::o_blt_e_fast, top, 90, self[bspd]);
    for (const double spread : {-0.4, 0.4, -1.2, 1.2, -2.0, 2.0})
        create(top, obj::o_blt_e_lob)[init](spread, -3);
}

// At the floor in the first half of the run, at the riders in the second.
void spray(Self self) {
    const bool high = self[count] < kRunStrides / 2;
    fire_pair(self, high ? kUpper : kLower, high ? 120 : 240, self[bspd] * 2);
    fire_pair(self, high ? kUpper : kLower, high ? 160 : 200, self[bspd] * 2);
}

void advance(Self self) {
    self[x] -= self[image_xscale] * self[spd];
    if (self[image_xscale] < 0 ? self[x] >= self[max_x] : self[x] <= self[min_x]) self[image_xscale] *= -1;
    self[plat][x] = self[x];
}

void pace(Self self, Num frame) {
    if (frame == 0) {
        self[count] -= 1;
        if (self[count] <= 0) anim_switch(self, kShot);
    }
    if (frame % 2 == 1) advance(self);
    if (frame % 4 == 3) play_sound(snd::footstep, kLowPriority);
}

void explode_on_hull(Self self) { explode_within(offset(self, -40, -50), offset(self, 40, -8)); }

}  // namespace

SKL_EVENT(o_enemy20, Create_0) {
    event_inherited(self);
    self[depth] = 9;
    self[boss] = 1;
    self[hp] = per_player(2000);
    self[visible] = true;
    set_exposed(self, true);
    self[spd] = 8;
    self[min_x] = cam_x() + kTurnMargin;
    self[max_x] = cam_x() + kViewWidth - kTurnMargin;
    self[image_xscale] = 1;
    self[plat] = create(offset(self, 0, -47), obj::o_plat_boss_back);
    self[step] = 0;
    self[count] = 3;  // strides until the next stop
    self[bspd] = 4;
}

SKL_STATE_METHOD(o_enemy20, walk_update) {
    pace(self, args[0]);
    if (in_state(self, kWalk) && self[count] == 1) self[image_index] += kFrames;
}

SKL_STATE_METHOD(o_enemy20, run_update) {
    if (args[0] % 2 == 1) spray(self);
    pace(self, args[0]);
}

SKL_STATE_METHOD(o_enemy20, shot_start) {
    fire_pair(self, kUpper, 135, self[bspd]);
    fire_pair(self, kLower, 225, self[bspd]);
    fire_pair(self, kSide, 180, self[bspd] - 1);
    const Stop& stop = kStops[self[step].to_int()];
    if (stop.fires_upwards) fire_upwards(self);
    self[count] = stop.strides_after;
    self[step] = (self[step] + 1) % kStopCount;
}

SKL_STATE_METHOD(o_enemy20, shot_update) {
    if (const Val player = nearest_player(self)) self[image_xscale] = player[x] < self[x] ? 1 : -1;
    anim_switch(self, self[count] == kRunStrides ? kRun : kWalk);
}

SKL_STATE_IMPLEMENT(o_enemy20, die_start) {
    set_exposed(self, false);
    self[step] = 0;
    explode_on_hull(self);
}

SKL_STATE_IMPLEMENT(o_enemy20, die_update) {
    self[step] += 1;
    if (self[step] < kDeathLinks) {
        explode_on_hull(self);
        play_sound(snd::explosion, kLowPriority);
        return;
    }
    instance_destroy(self[plat]);
    instance_destroy(self);
    play_final_blast(self);
    report_to_stage(self);
}

SKL_STATES(o_enemy20) {
    const std::vector<Num> stride{1, 2, 3, 4, 5, 6, 7, 8, 0};
    anim_add(self, kWalk,
             {.event = kGroundLogic, .image = stride, .time = evenly(9, 4), .update = self[walk_update]});
    anim_add(self, kRun,
             {.event = kGroundLogic, .image = stride, .time = evenly(9, 1), .update = self[run_update]});
    anim_add(self, kShot,
             {.event = kGroundLogic,
              .image = {0},
              .time = {20},
              .start = self[shot_start],
              .update = self[shot_update]});
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kWalk);
}

SKL_DEATH(o_enemy20) {
    anim_switch(self, kDying);
    fire_dblt(self, self[x], self[y] - 30);
}

}  // namespace game

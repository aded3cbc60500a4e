// The strider stands still to sweep its fire from behind its feet up to the front, and in between strides
// after the nearest player. Nothing stops it. The gun under its chin shows where the next shot will go.
#include "game/objects/bosses/boss.h"
#include "game/scripts/hit_flash.h"

namespace game {
namespace {

constexpr State kStand2{"stand2"};

const Var stand_update{"stand_update"}, walk_update{"walk_update"}, stand2_update{"stand2_update"},
    walk2_update{"walk2_update"};

constexpr int kShots = 8, kShotSteps = 6;
constexpr int kStrideSteps = 20;
constexpr int kDeathLinks = 10;
constexpr Point kGun{29, -23}, kHub{-7, -60};
constexpr int kRotorFrames = 4, kRotorSteps = 4;
constexpr int kHangingGun = 2;  // of its frames, which follow the sweep

// A stride takes two jumps: into it and out of it.
struct Stride {
    int into, out_of;
    int first_frame;
};
constexpr Stride kFirstStride{14, 8, 4}, kSecondStride{16, 10, 10};
constexpr int kStrideFrames = 6;

void jump_ahead(Self self, int distance, State next) {
    self[x] += distance * self[image_xscale];
    anim_switch(self, next);
}

void sweep(Self self, Num shot) {
    const Num side = self[image_xscale];
    play_sound(snd::kyr_shot, kHighPriority);
    shoot(obj::o_blt_kyr_aimed, muzzle(self, kGun.x, kGun.y), 270 - 60 * side + 20 * side * shot, self[bspd]);
}

void add_stand(Self self, State state, int frame, const Val& on_shot) {
    anim_add(self, state,
             {.event = kGroundLogic,
              .image = std::vector<Num>(kShots + 1, frame),
              .time = evenly(kShots + 1, kShotSteps),
              .update = on_shot});
}

void add_stride(Self self, State state, int frame, const Val& on_end) {
    anim_add(self, state,
             {.event = kGroundLogic, .image = {frame}, .time = {kStrideSteps}, .update = on_end});
}

void explode_on_hull(Self self) { explode_within(offset(self, -8, -48), offset(self, 16, -8)); }

void draw_pose(Self self, Num frame, Num aim, Num ahead) {
    const HitFlash flash(self);
    const auto draw_part = [&](int sprite, Num shown, Point at) {
        const Point place = muzzle(self, at.x + ahead, at.y);
        draw_spr(self, sprite, shown, place.x, place.y, self[image_xscale], 1);
    };
    draw_part(self[sprite_index].to_int(), frame, {0, 0});
    draw_part(spr::enkyr28_rotor, num_time(kRotorFrames * kRotorSteps, kRotorSteps), kHub);
    draw_part(spr::enkyr28_gun, aim, kGun);
}

// It glides from where it stood to where it will stand, and the gun swings back for the next sweep.
void draw_stride(Self self, const Stride& stride) {
    const Num done = self[anim_time] / kStrideSteps;
    draw_pose(self, stride.first_frame + floor(done * kStrideFrames), floor((1 - done) * (kShots - 1)),
              (stride.into + stride.out_of) * done - stride.into);
}

}  // namespace

SKL_EVENT(o_enkyr28, Create_0) {
    event_inherited(self);
    self[hp] = per_player(1800);
    self[boss] = 1;
    self[undmg] = 0;
    self[visible] = true;
    self[bspd] = 4;
}

SKL_STATE_IMPLEMENT(o_enkyr28, stand_update) {
    if (args[0] > 0) return sweep(self, args[0]);
    jump_ahead(self, kFirstStride.into, kWalk);
}
SKL_STATE_IMPLEMENT(o_enkyr28, walk_update) { jump_ahead(self, kFirstStride.out_of, kStand2); }
SKL_STATE_IMPLEMENT(o_enkyr28, stand2_update) {
    if (args[0] > 0) return sweep(self, args[0]);
    jump_ahead(self, kSecondStride.into, kWalk2);
}
SKL_STATE_IMPLEMENT(o_enkyr28, walk2_update) { jump_ahead(self, kSecondStride.out_of, kStand); }

SKL_STATE_IMPLEMENT(o_enkyr28, die_start) {
    set_exposed(self, false);
    self[step] = 0;
    explode_on_hull(self);
    report_to_stage(self);
}

SKL_STATE_IMPLEMENT(o_enkyr28, die_update) {
    if (!continue_explosion_chain(self, kDeathLinks, explode_on_hull)) return;
    instance_destroy(self);
    report_to_stage(self);
    fall_apart(self);
}

SKL_STATES(o_enkyr28) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    add_stand(self, kStand, 0, self[stand_update]);
    add_stride(self, kWalk, 1, self[walk_update]);
    add_stand(self, kStand2, 2, self[stand2_update]);
    add_stride(self, kWalk2, 3, self[walk2_update]);
    add_die_state(self, kGroundLogic, 0, kLinkSteps);
    anim_switch(self, kWait);
}

SKL_GROUND_LOGIC(o_enkyr28) {
    if (in_state(self, kStand, kStand2)) player_dir(self);
}

SKL_DEATH(o_enkyr28) { anim_switch(self, kDying); }

SKL_EVENT(o_enkyr28, Draw_0) {
    if (in_state(self, kWalk)) return draw_stride(self, kFirstStride);
    if (in_state(self, kWalk2)) return draw_stride(self, kSecondStride);
    const bool sweeps = in_state(self, kStand, kStand2);
    draw_pose(self, self[image_index], sweeps ? min(self[anim_index], kShots - 1) : Num(kHangingGun), 0);
}

}  // namespace game

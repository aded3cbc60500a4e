// The mirage, a great bat with a stolen sun in its ribs. It shimmers into sight somewhere in its box, spreads
// its wings, lets ten of its brood out and fades again. Seen or not, it calls more in from the sides. Each
// phase makes both come faster.
#include "game/objects/bosses/boss.h"
#include "game/objects/bosses/openings.h"
#include "runtime/script/pictures.h"

namespace game {
namespace {

const Var call_tm{"call_tm"};  // steps between two calls
const Var atime{"atime"};      // steps until the next
const Var ci{"ci"};            // which side answers it: 0 is the left
const Var die_img{"die_img"};

constexpr int kVolleys = 10;
constexpr int kWingRoot = 20;
constexpr int kSwoopFloor = 183;
constexpr double kSwoopSpeed = 2.2;
constexpr int kGunnerSpeed = 6;
constexpr int kCallMargin = 16;
constexpr int kSoonerPerPhase = 40;
constexpr int kBlastSpread = 16;
constexpr int kLastSteps = 10;  // before it bursts

void release(Self self, int side) {
    create(offset(self, side * kWingRoot), obj::swooping_bat)[init](kSwoopFloor, side * kSwoopSpeed);
}

void release_gunner(Self self, int side) {
    create(offset(self, side * kWingRoot), obj::hovering_bat)[init](side * kGunnerSpeed);
}

void fire_fan(Self self) {
    if (const auto aim = aim_at_player(self, offset(self))) {
        shoot_fan(obj::o_blt_e_aimed, offset(self), {.middle = *aim, .bullets = 3, .spacing = 30},
                  self[bspd]);
    }
}

void call_from_side(Self self) {
    const Num at_x = cam_x() - kCallMargin + self[ci] * (kViewWidth + 2 * kCallMargin);
    const Val flyer = create(at_x, cam_y() + random_range(112, 136), obj::weaving_bat);
    flyer[init](choose(90, 180));
    self[ci] = 1 - self[ci];
}

// The light that it stole. Only stage 6 is dark without it.
void give_light_back() {
    for (const char* name : {"stolen_sky", "stolen_light"}) {
        const Num darkness = layer_get_id(name);
        if (darkness >= 0) layer_set_visible(darkness, false);
    }
}

}  // namespace

void call_mirage(Num arena_left) {
    create(arena_left + kViewWidth / 2, 40, obj::mirage)[init](arena_left + 96, 40, arena_left + 320, 96);
}

SKL_EVENT(o_enemy46, Create_0) {
    event_inherited(self);
    self[hp] = per_player(2500);
    begin_phases(self, per_player(800));
    self[depth] = 9;
    self[boss] = 1;
    self[met] = 1;
    self[step] = 0;
    self[bspd] = 2.4;
    self[call_tm] = 420;
    self[atime] = self[call_tm];
    self[ci] = 0;
}

SKL_IMPLEMENT(o_enemy46, Create_0, init) {
    self[min_x] = args[0];
    self[min_y] = args[1];
    self[max_x] = args[2];
    self[max_y] = args[3];
}

SKL_IMPLEMENT(o_enemy46, Create_0, checkhp) {
    if (!phase_completed(self)) return;
    self[step] += 1;
    self[call_tm] -= kSoonerPerPhase;
}

SKL_STATE_METHOD(o_enemy46, hide_update) {
    self[x] = random_range(self[min_x], self[max_x]);
    self[y] = random_range(self[min_y], self[max_y]);
    self[visible] = true;
    anim_switch(self, kCome);
}

SKL_STATE_METHOD(o_enemy46, come_update) {
    set_exposed(self, true);
    anim_switch(self, kOpen);
}

SKL_STATE_METHOD(o_enemy46, open_update) {
    if (args[0] != 0) return;
    self[count] = 0;
    anim_switch(self, self[step] == 0 ? kShot : self[step] == 1 ? kShot2 : kShot3);
}

SKL_STATE_METHOD(o_enemy46, shot_update) {
    switch (self[count].to_int()) {
        case 7: release_gunner(self, -1); break;
        case 8: release_gunner(self, 1); break;
        default: release(self, self[count] % 2 == 1 ? 1 : -1);
    }
    if (is_any_of(self[count], 3, 5)) fire_fan(self);
    create(offset(self, 0, -8), obj::o_eft_warp_flash);
    self[count] += 1;
    if (self[count] >= kVolleys) anim_switch(self, kClose);
}

SKL_STATE_METHOD(o_enemy46, close_update) {
    set_exposed(self, false);
    anim_switch(self, kGo);
}

SKL_STATE_METHOD(o_enemy46, go_update) {
    self[visible] = false;
    anim_switch(self, kHide);
}

SKL_STATE_IMPLEMENT(o_enemy46, die_start) {
    self[image_index] = self[die_img];
    set_exposed(self, false);
    play_sound(snd::explosion_final, kHighPriority);
    explode_at(offset(self));
    fall_apart(self, {.drops = true, .delay = kLastSteps});
}

SKL_STATE_IMPLEMENT(o_enemy46, die_update) {
    instance_destroy(self);
    give_light_back();
    for (const int across : {kBlastSpread, -kBlastSpread}) {
        for (const int below : {kBlastSpread, -kBlastSpread}) explode_at(offset(self, across, below));
    }
}

SKL_STATES(o_enemy46) {
    const auto add_state = [&](State state, std::vector<Num> frames, int steps_each, const Var& update) {
        const auto ends = evenly(static_cast<int>(frames.size()), steps_each);
        anim_add(self, state, {.event = kAirLogic, .image = frames, .time = ends, .update = self[update]});
    };
    add_state(kHide, {0}, 120, hide_update);
    add_state(kCome, {0}, 40, come_update);
    add_state(kOpen, {0, 1, 2}, 10, open_update);
    add_state(kShot, {3}, 30, shot_update);
    add_state(kShot2, {3}, 20, shot_update);
    add_state(kShot3, {3}, 15, shot_update);
    add_state(kClose, {2, 1}, 10, close_update);
    add_state(kGo, {0}, 40, go_update);
    add_die_state(self, kAirLogic, 0, 30);
    anim_switch(self, kHide);
}

SKL_AIR_LOGIC(o_enemy46) {
    if (!in_state(self, kDying) && every(self, atime, self[call_tm])) call_from_side(self);
}

SKL_DEATH(o_enemy46) {
    self[die_img] = self[image_index];
    anim_switch(self, kDying);
    instance_destroy(obj::o_bullet_e);
    for (const int brood : {obj::swooping_bat, obj::weaving_bat, obj::hovering_bat}) {
        for (Self flyer : with(self, brood)) event_user(flyer, kDie);
    }
    report_to_stage(self);
}

SKL_HURT(o_enemy46) { self[checkhp](); }

SKL_EVENT(o_enemy46, Draw_0) {
    if (in_state(self, kCome, kGo) && !less_time(6, 3)) return;
    event_inherited(self);
    draw_sprite(self, spr::enemy46_hatch, num_time(8, 4), self[x], self[y] + 23);
}

}  // namespace game

// Growths are rooted, and harmless to touch. A puffball (o_enemy73) lets out spores, and a polyp (o_enemy79)
// spits across the passage. Neither does so out of view.
#include "game/objects/bosses/boss.h"
#include "game/objects/enemies/brood/brood.h"

namespace game {
namespace {

const Var idle_start{"idle_start"}, idle_update{"idle_update"};

constexpr int kWakingMargin = 12;
constexpr int kPuffIndex = 5, kSpitIndex = 7;
constexpr double kSpitSpeed = 1.6;

void take_root(Self self, int layer, int hit_points) {
    event_inherited(self);
    self[depth] = layer;
    self[visible] = true;
    self[y] += 1;
    self[hp] = hit_points;
}

void add_states(Self self, const std::vector<Num>& frames, const std::vector<Num>& ends) {
    anim_add(self, kWait, {.event = kAirLogic, .image = {0}});
    anim_add(self, kIdle,
             {.event = kAirLogic,
              .image = frames,
              .time = ends,
              .start = self[idle_start],
              .update = self[idle_update]});
    anim_switch(self, kWait);
}

void wake_in_view(Self self) {
    if (!in_state(self, kWait) || !is_come(self, kWakingMargin)) return;
    self[met] = 1;
    anim_switch(self, kIdle);
}

void open_to_shots(Self self) { self[unhit] = kShotsHurt; }

}  // namespace

SKL_EVENT(o_enemy73, Create_0) { take_root(self, 8, 80); }

SKL_SHARED_STATE_METHOD(o_enemy73, idle_start, open_to_shots);

SKL_STATE_IMPLEMENT(o_enemy73, idle_update) {
    if (args[0] == kPuffIndex && in_view(self)) create(offset(self), obj::spore);
}

SKL_STATES(o_enemy73) { add_states(self, {0, 1, 0, 1, 0, 1}, evenly(6, 30)); }
SKL_SHARED_AIR_LOGIC(o_enemy73, wake_in_view);
SKL_SHARED_DEATH(o_enemy73, machine_death);

SKL_EVENT(o_enemy79, Create_0) { take_root(self, 9, 90); }

SKL_SHARED_STATE_METHOD(o_enemy79, idle_start, open_to_shots);

SKL_STATE_IMPLEMENT(o_enemy79, idle_update) {
    if (args[0] == kSpitIndex && in_view(self))
        shoot(obj::o_blt_e_slow, offset(self), random_inward_direction(self), kSpitSpeed);
}

SKL_STATES(o_enemy79) {
    add_states(self, {0, 1, 0, 1, 0, 1, 2, 3, 2}, {20, 40, 60, 80, 100, 120, 125, 145, 150});
}
SKL_SHARED_AIR_LOGIC(o_enemy79, wake_in_view);
SKL_SHARED_DEATH(o_enemy79, machine_death);

}  // namespace game

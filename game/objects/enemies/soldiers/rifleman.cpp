#include "game/objects/enemies/soldiers/rifleman.h"

namespace game {
namespace {

constexpr State kShotDown{"shot_down"}, kShotUp{"shot_up"};

struct Stance {
    State aiming;
    State shooting;
    int frame;  // the next one shows the recoil
    const Var& on_shot;
    Var on_frame;
};

constinit const Stance kStances[] = {
    {kStand, kShot, 0, shot_start, Var{"shot_update"}},
    {kAimDown, kShotDown, 2, shot_down_start, Var{"shot_down_update"}},
    {kAimUp, kShotUp, 4, shot_up_start, Var{"shot_up_update"}},
};

// Null unless he is aiming.
const Stance* current_stance(Self self) {
    for (const Stance& stance : kStances) {
        if (in_state(self, stance.aiming)) return &stance;
    }
    return nullptr;
}

void add_states(Self self) {
    anim_add(self, kWait, {.event = kGroundLogic, .image = {0}});
    for (const Stance& stance : kStances) {
        anim_add(self, stance.aiming, {.event = kGroundLogic, .image = {stance.frame}});
        anim_add(self, stance.shooting,
                 {.event = kGroundLogic,
                  .image = {stance.frame + 1, stance.frame},
                  .time = {4, 8},
                  .start = self[stance.on_shot],
                  .update = self[stance.on_frame]});
    }
    add_common_die_state(self, 4);
    anim_switch(self, kWait);
}

}  // namespace

void define_rifleman(std::string_view object) {
    for (const Stance& stance : kStances) {
        define_method(object, user_event(kDeclareMethods), stance.on_frame,
                      [&stance](Self self, Params args, Val&) {
                          if (args[0] != 0) return;
                          start_next_pause(self);
                          anim_switch(self, stance.aiming);
                      });
    }
    define_method(object, user_event(kDeclareMethods), die_start, common_die_start);
    define_method(object, user_event(kDeclareMethods), die_update, common_die_update);
    define_event(object, user_event(kBuildStates), add_states);
    define_event(object, user_event(kAirLogic), death_flight);
    define_event(object, user_event(kDie), common_death);
}

void rifleman_logic(Self self, Num first_pause, State (*stance_against)(Self self, Self player)) {
    if (in_state(self, kWait)) {
        if (!is_come(self)) return;
        wake(self);
        player_dir(self);
        self[act_time] = first_pause;
        anim_switch(self, kStand);
    } else if (current_stance(self)) {
        player_dir(self);
        if (const Val player = nearest_player(self)) anim_switch(self, stance_against(self, player));
        if (act_time_over(self)) anim_switch(self, current_stance(self)->shooting);
    }
}

void fire_within(Self self, Point from, Num lowest_aim, Num highest_aim) {
    const auto aim = aim_at_player(self, from);
    if (aim && in_view(self)) fire(self, from, clamp(*aim, lowest_aim, highest_aim));
}

}  // namespace game

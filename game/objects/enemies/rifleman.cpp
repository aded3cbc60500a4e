#include "game/objects/enemies/rifleman.h"

namespace game {
namespace {

struct Stance {
    const char* aiming;
    const char* shooting;
    int frame;  // the next one shows the recoil
    const Var& on_shot;
    Var on_frame;
};

constinit const Stance kStances[] = {
    {"stand", "shot", 0, shot_start, Var{"shot_update"}},
    {"aim_down", "shot_down", 2, shot_down_start, Var{"shot_down_update"}},
    {"aim_up", "shot_up", 4, shot_up_start, Var{"shot_up_update"}},
};

// Null unless he is aiming.
const Stance* current_stance(Self self) {
    for (const Stance& stance : kStances) {
        if (self[anim] == stance.aiming) return &stance;
    }
    return nullptr;
}

void add_states(Self self) {
    anim_add(self, "wait", {.event = 2, .image = {0}});
    for (const Stance& stance : kStances) {
        anim_add(self, stance.aiming, {.event = 2, .image = {stance.frame}});
        anim_add(self, stance.shooting,
                 {.event = 2,
                  .image = {stance.frame + 1, stance.frame},
                  .time = {4, 8},
                  .start = self[stance.on_shot],
                  .update = self[stance.on_frame]});
    }
    add_common_die_state(self, 4);
    anim_switch(self, "wait");
}

}  // namespace

void define_rifleman(std::string_view object) {
    for (const Stance& stance : kStances) {
        define_method(object, "Other_10", stance.on_frame, [&stance](Self self, Params args, Val&) {
            if (args[0] != 0) return;
            start_next_pause(self);
            anim_switch(self, stance.aiming);
        });
    }
    define_method(object, "Other_10", die_start, common_die_start);
    define_method(object, "Other_10", die_update, common_die_update);
    define_event(object, "Other_11", add_states);
    define_event(object, "Other_13", death_flight);
    define_event(object, "Other_14", common_death);
}

void rifleman_logic(Self self, Num first_pause, const char* (*stance_against)(Self self, Self player)) {
    if (self[anim] == "wait") {
        if (!is_come(self)) return;
        wake(self);
        player_dir(self);
        self[act_time] = first_pause;
        anim_switch(self, "stand");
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

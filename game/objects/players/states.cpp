// A character's states: what happens on entering each, and how a slide and a death run their course.
#include "game/objects/players/player.h"

namespace game {
namespace {

const Var stand_start{"stand_start"}, duck_start{"duck_start"}, jump_start{"jump_start"},
    fall_start{"fall_start"};
const Var slide_start{"slide_start"}, slide_update{"slide_update"};
const Var die_start{"die_start"}, die_update{"die_update"}, die3_update{"die3_update"};
const Var die4_start{"die4_start"}, die4_update{"die4_update"};

constexpr int kTuckHeight = 16;  // a somersault draws the feet up by so much
constexpr int kKnockUpSpeed = -3;

struct StateLogic {
    State state;
    CreatureEvent event;
    const Var* on_start = nullptr;
    const Var* on_update = nullptr;
};

constexpr StateLogic kStates[] = {
    {kStand, kGroundLogic, &stand_start},
    {kStand2, kGroundLogic},
    {kAimUp, kGroundLogic, &stand_start},
    {kAimUp45, kGroundLogic, &stand_start},
    {kAimDown, kGroundLogic, &stand_start},
    {kDuck, kGroundLogic, &duck_start},
    {kWalk, kGroundLogic, &stand_start},
    {kWalkUp, kGroundLogic, &stand_start},
    {kWalkUp45, kGroundLogic, &stand_start},
    {kWalkDown, kGroundLogic, &stand_start},
    {kSlide, kGroundLogic, &slide_start, &slide_update},
    {kFall, kAirLogic, &fall_start},
    {kFallUp, kAirLogic, &fall_start},
    {kFallUp45, kAirLogic, &fall_start},
    {kFallDown45, kAirLogic, &fall_start},
    {kFallDown, kAirLogic, &fall_start},
    {kJump, kAirLogic, &jump_start},
    {kDying, kAirLogic, &die_start, &die_update},        // thrown backwards
    {kDying2, kAirLogic},                                // still falling after that
    {kDying3, kGroundLogic, nullptr, &die3_update},      // lying, until the rebirth
    {kDying4, kGroundLogic, &die4_start, &die4_update},  // fallen out of the view
};

void build_states(Self self, const Character& character) {
    const auto method_in = [&](const Var* variable) { return variable ? Val(self[*variable]) : undefined; };
    for (const StateLogic& logic : kStates) {
        const auto pose = std::ranges::find(character.poses, logic.state, &Pose::state);
        if (pose == character.poses.end()) continue;
        anim_add(
            self, logic.state,
            {logic.event, pose->image, pose->time, method_in(logic.on_start), method_in(logic.on_update)});
    }
    anim_switch(self, kStand);
}

void lock_aim(Self self, std::optional<Aim> aim) {
    if (self[lockshot] && aim) self[lockdir] = aim_direction(self, *aim);
}

void begin_slide(Self self) {
    set_mask(self, spr::mask_low);
    self[xspd] = self[image_xscale] * self[slide_spd];
    self[miss] = 1;
    // Straight down is how the end of the slide knows to duck again.
    lock_aim(self, self[anim_prev] == kDuck ? Aim::kDown : aim_of_state(self[anim_prev]));
}

void advance_slide(SKL_METHOD_PARAMETERS) {
    if (args[0] != 0) {
        self[miss] = 0;
        self[xspd] = 0;
        return;
    }
    const Aim aim = aim_of_direction(self[lockdir]).value_or(Aim::kLevel);
    anim_switch(self, self[ydir] == 1 || aim == Aim::kDown ? kDuck : standing_state(aim));
    self[lockdir] = kNoDirection;
}

void begin_jump(Self self) {
    set_mask(self, spr::mask_low);
    self[yspd] = self[jump_spd];
    self[y] -= kTuckHeight;
    self[yoffset] = kTuckHeight;
    if (!self[lockshot]) self[lockdir] = kNoDirection;
    lock_aim(self, aim_of_state(self[anim_prev]));
}

void begin_fall(Self self) {
    set_mask(self, spr::mask_stand);
    self[yoffset] = 0;
    lock_aim(self, aim_of_state(self[anim]));
}

void lose_gun_level(Self self) {
    const Num gun_class = class_in_use(self);
    const Num level = level_of(self, gun_class);
    if (level == -1) global[gun_level][self[idx]][gun_class] = 0;
    if (level <= 0) return;
    global[gun_level][self[idx]][gun_class] = level - 1;
    if (level == 1 && gun_class != kClassA) global[use][self[idx]] = next_gun_class(self, 1);
}

void count_death(Self self) {
    global[death][self[idx]] += 1;
    self[alarm][kChargeAlarm] = -1;
    set_mask(self, spr::mask_low);
    self[miss] = 1;
    self[hurt_tm] = 0;
    play_sound(snd::player_death, kHighPriority);
    lose_gun_level(self);
}

void begin_death_by_hit(Self self) {
    count_death(self);
    self[yspd] = kKnockUpSpeed;
    self[xspd] = -self[image_xscale];
    // The camera must not take the end of a somersault for movement.
    first(obj::o_stage)[py][self[idx]] -= self[yoffset];
    self[yoffset] = 0;
}

void begin_death_by_fall(Self self) {
    count_death(self);
    hit_points(self)[set](0);
    self[visible] = false;
    self[yspd] = 0;
    self[xspd] = 0;
}

void fall_on_when_over(SKL_METHOD_PARAMETERS) {
    if (args[0] == 0) anim_switch(self, kDying2);
}

void return_when_over(SKL_METHOD_PARAMETERS) {
    if (args[0] == 0) self[reborn]();
}

}  // namespace

void define_states(const Character& character) {
    const auto declare = [&](const Var& variable, auto body) {
        define_method(character.object, user_event(kDeclareMethods), variable, body);
    };
    declare(stand_start, [&character](Self self) {
        set_mask(self, spr::mask_stand);
        if (character.idle_after) self[stand_time] = *character.idle_after;
    });
    declare(duck_start, [&character](Self self) { set_mask(self, character.duck_mask); });
    declare(slide_start, begin_slide);
    declare(slide_update, advance_slide);
    declare(jump_start, begin_jump);
    declare(fall_start, begin_fall);
    declare(die_start, begin_death_by_hit);
    declare(die_update, fall_on_when_over);
    declare(die3_update, return_when_over);
    declare(die4_start, begin_death_by_fall);
    declare(die4_update, return_when_over);
    define_event(character.object, user_event(kBuildStates),
                 [&character](Self self) { build_states(self, character); });
}

}  // namespace game

// What the standing shooters with three stances share: kStand, kAimUp and kAimDown, each with its shot.
#pragma once

#include "game/objects/enemies/enemy.h"

namespace game {

// Each rifleman has his own: they fire the shot.
inline const Var shot_start{"shot_start"}, shot_up_start{"shot_up_start"}, shot_down_start{"shot_down_start"};

// Gives the object its states, its rhythm by the pauses in shot_tm, and its death.
void define_rifleman(std::string_view object);

// The ground logic. `stance_against` names the stance to take against a player.
void rifleman_logic(Self self, Num first_pause, State (*stance_against)(Self self, Self player));

// A shot at the nearest player, if there is one and the rifleman is in view, but no further round than these.
void fire_within(Self self, Point from, Num lowest_aim, Num highest_aim);

}  // namespace game

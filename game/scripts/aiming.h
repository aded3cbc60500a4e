// Finding the players and attacking them.
#pragma once

#include "runtime/script/script.h"

namespace game {

// The player, the point between the two, or without any the middle of the view.
Point get_player_pos();
// Or noone.
Val nearest_player(Self self);

// These turn the instance to the middle of the view, and to the nearest player if there is one.
void view_dir(Self self);
void player_dir(Self self);

// To the middle of the player's body; 0 when there is no player.
Num get_player_dir(Num from_x, Num from_y, const Val& player);
Num get_near_player_dir(Num from_x, Num from_y);

// In dead-bullet mode, the last bullet of an enemy that was shot dead in view.
void fire_dblt(Self self, Num from_x, Num from_y);

// One attack hit box at a time, ahead of its owner.
void act_hitbox(Self self, Num ahead, Num below, Num sprite, Num power);
void deact_hitbox(Self self);

}  // namespace game

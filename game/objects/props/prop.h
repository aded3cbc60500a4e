// What props share. A prop that can be stood on descends from o_plat and has its origin on its top edge. It
// carries its riders by writing their x and y.
#pragma once

#include "game/scripts/behaviour.h"

namespace game::props {

inline const Var land{"land"};  // a pickup or a cart rests on ground
inline const Var wall{"wall"};  // the o_wall that makes the prop solid

inline constexpr int kTile = 16;

// A player or an enemy is in one of its ground states.
bool is_standing(Self body);
// The players, enemies and pickups that rest on any ground, in that order.
std::vector<Val> resting_bodies(Self self);
// Where its feet are, whatever it does.
bool lies_on(Self body, Self platform);
// The player stands, and does so on this platform.
bool stands_on(Self player, Self platform);

// A borer's chutes, from the left.
inline constexpr int kChutes = 6;
Num chute_x(Self borer, Num number);

// Some player is at this x or further right.
bool player_reached(Self self, Num line);
// Contact damage, which spares a player who is still protected.
void hurt_on_touch(Self player);

// Takes the damage of the shot that touches it, with the sound of a hit if the prop survives.
bool survives_shot(Self self);

// Repeats the sprite, where the room has stretched the instance.
void draw_tiled(Self self, Num frame);

}  // namespace game::props

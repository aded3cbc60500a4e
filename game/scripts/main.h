// The rules that bodies in a stage share: moving against the terrain, waking, finding the players, and the
// progress of a run.
#pragma once

#include "runtime/script/script.h"

namespace game {

using OrZero = Default<0>;

// Sets the mask, and from it hw and he.
void set_mask(Self self, Num mask);

// There is ground within four pixels below the feet: under the whole body, or under its right (side > 0) or
// left half.
bool on_land(Self self);
bool pos_land(Self self, OrZero side);

// One step of xspd through the air; true when a wall stopped the body.
bool move_x(Self self, OrZero foot_offset = {});
// One step of xspd along the ground, up and down slopes of one pixel per pixel; true when something stopped
// the body. Only its lowest `probe_height` pixels meet obstacles, by default all of it.
bool move_land_x(Self self, const Val& probe_height = undefined);
// One step of yspd; true when the body landed, which sets yspd to 0. All ground is one-way, except that a
// wall also stops a rising body.
bool move_y(Self self, OrZero foot_offset = {});

// The bounding box touches the view shrunk by the margin.
bool in_view(Self self, OrZero margin = {});

// The values of `in`. While `it` is -1 they tell where the instance must lie relative to the view. Otherwise
// they tell how the players must pass the coordinate `it`: rightwards, leftwards, downwards, or upwards for
// both of the last.
enum Entry { kInView, kLeftOfView, kRightOfView, kAboveView, kBelowView };

// Whether a dormant instance should wake now.
bool is_come(Self self, OrZero margin = {});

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

// Kills every enemy and removes their bullets.
void clear_stage(Self self);
void next_stage();

// A pickup has nothing more to give this player.
bool isfull(Num player);

// "mm:ss.ff" with frames, and "mm:ss.hh" with hundredths.
std::string get_rushtime_str();
std::string get_usetime_str();

}  // namespace game

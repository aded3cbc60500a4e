// What soldiers on foot share. They have the states kWait and kWalk on the ground and kJump in the air;
// those that a creator can throw into play also have kJump2.
#pragma once

#include "game/objects/enemies/enemy.h"

namespace game {

inline const Var jump_xspd{"jump_xspd"};  // the forward speed in the air
inline const Var jump_start{"jump_start"}, jump2_start{"jump2_start"};

// The vertical speeds at which a walker leaves a ledge.
inline constexpr double kLowHop = -1.5;
inline constexpr double kHighHop = -3;

// A walker meets only the obstacles that reach up to this height above his feet.
inline constexpr int kWalkProbeHeight = 16;

// A step of kWait: when his time has come he sets off towards the nearest player.
void wait_to_walk(Self self);

void turn_around(Self self);
void jump_off(Self self, Num upward_speed);
void walk_turning_at_walls(Self self);
void walk_jumping_at_walls(Self self);
// Once he is more than a view's width beyond either side of the view.
void remove_if_far_away(Self self);

void common_jump_start(Self self);
void common_jump2_start(Self self);
// The air logic: the death flight, or a step of a jump. He turns at a wall once he has stopped rising.
void walker_air_logic(Self self, const Val& probe_height);

// The same two for those who pull up their legs in a jump, and so have a shorter mask.
void start_tucked_jump(Self self, Num upward_speed);
void tucked_air_logic(Self self);

// A step of kWait, kWalk or kShot of a walker who stops to shoot whenever act_time runs out.
// `at_view_edge` follows each step of walking.
void walk_and_shoot(Self self, Num hop_speed, void (*at_view_edge)(Self));
// He turns back to xdir, the way he was going, and walks on.
void resume_walk(Self self);

}  // namespace game

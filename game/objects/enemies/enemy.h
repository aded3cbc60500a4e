// What enemies share. Every enemy and boss descends from o_enemy, whose Create binds the state methods and
// builds the states before the child's own lines run. scripts/user_events.h has the macros for these events.
#pragma once

#include <optional>

#include "game/objects/enemies/states.h"
#include "game/scripts/behaviour.h"
#include "game/scripts/hit_flash.h"

namespace game {

inline const Var hit_sfx{"hit_sfx"};  // played on a hit that does not kill
inline const Var tag{"tag"};          // the player it is after
inline const Var die_start{"die_start"}, die_update{"die_update"};

// Draws the current frame, with the hit flash, so many pixels ahead of and below its place.
void draw_shifted(Self self, Num ahead, Num below);

// A dormant enemy comes into play: it shows, can be hit and hurts.
void wake(Self self);
// The same for one that starts under cover, where only a bomb reaches it.
void wake_covered(Self self);
// Whether it can be hit and hurts.
void set_exposed(Self self, bool exposed);

// In a collision with a player's shot: takes its damage, and the shot ends.
void suffer_shot(Self self);

// The point so far ahead of the enemy, and so far below its origin.
Point muzzle(Self self, Num ahead, Num below);

// For a rhythm whose shot_tm is an array: moves `step` on, round and round, and starts that pause.
void start_next_pause(Self self);

// The direction from the point to the player who is nearest to the enemy, if there is one.
std::optional<Num> aim_at_player(Self self, Point from);

// A bullet at speed bspd, with its muzzle flash.
void fire(Self self, Point from, Num aim, int bullet = obj::o_blt_e_aimed);
// The same level to the side it faces, and at the nearest player if there is one.
void fire_ahead(Self self, Point from);
void fire_at_player(Self self, Point from);
// Three bullets, `spread` degrees apart, under one flash.
void fire_three_ways(Self self, Point from, Num aim, Num spread);

// A silent explosion: at a point, somewhere in a rectangle, somewhere in the bounding box.
void explode_at(Point at);
void explode_within(Point top_left, Point bottom_right);
void explode_on_body(Self self);

// The state kDying: one frame, with die_start, and die_update every so many steps.
void add_die_state(Self self, CreatureEvent event, int frame, int steps);

inline constexpr int kLinkSteps = 8;  // between the explosions of a chain

// The long death, as the start and the update of kDying. The first explosion is silent; `step` counts
// the following ones, which crackle. The last link of the chain gives true.
void begin_explosion_chain(Self self);
bool continue_explosion_chain(Self self, int links, void (*explode)(Self) = explode_on_body);
// The same for a chain whose last link is silent, to make way for the final blast.
bool continue_chain_to_blast(Self self, int links, void (*explode)(Self) = explode_on_body);

// A machine's death: an explosion with its sound, and it is gone.
void blow_up(Self self, Num at_x, Num at_y);
// The same as the whole of kDie: at its origin, and with the dead bullet.
void machine_death(Self self);
void machine_death_above(Self self, Num height);

// A soldier's death: he is thrown up and backwards, through walls, and ends in a burst.
void add_common_die_state(Self self, int frame);
void common_death(Self self);
void common_die_start(Self self);
void common_die_update(Self self);
void death_flight(Self self);

}  // namespace game

// Gives an object a soldier's death. `air_logic` must begin with death_flight.
#define SKL_COMMON_DEATH(object, air_logic)                         \
    SKL_SHARED_STATE_METHOD(object, die_start, common_die_start);   \
    SKL_SHARED_STATE_METHOD(object, die_update, common_die_update); \
    SKL_SHARED_AIR_LOGIC(object, air_logic);                        \
    SKL_SHARED_DEATH(object, common_death)

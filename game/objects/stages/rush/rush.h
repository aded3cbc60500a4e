// What the controllers of the boss challenge share. Each stages one story boss again, in a room of its own.
// Before every fight but the first the players choose new guns.
#pragma once

#include "game/objects/enemies/states.h"
#include "game/objects/stages/stage.h"

namespace game {

// Methods of every controller.
inline const Var step_weapon_select{"step_weapon_select"};
inline const Var draw_weapon_select{"draw_weapon_select"};  // takes the view's corner

// The weapon screen is up, and no player is in the room yet.
bool choosing_guns(Self self);
void release_players(Point at);

// What the boss bar adds up: one instance, the parts of one, or all instances.
enum class Bar { kOne, kParts, kAll };

// A boss that is gone leaves the last figure.
void show_hp(Self self, int opponent, Bar bar = Bar::kOne);

// The players' panels and the clock, and either the weapon screen or the boss bar.
void draw_challenge(Self self, bool boss_fight);

}  // namespace game

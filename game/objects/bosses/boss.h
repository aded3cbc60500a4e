// What bosses and their parts share. They are enemies that a bomb spares, and whose stage controller counts
// their reports to know how the fight stands.
#pragma once

#include "game/objects/bosses/fall.h"
#include "game/objects/enemies/enemy.h"

namespace game {

inline const Var count{"count"};      // whatever the boss counts between two actions
inline const Var gun_die{"gun_die"};  // method: one of its guns is gone

// Phases by damage.
inline const Var maxsp{"maxsp"};      // the damage that completes a phase
inline const Var sp{"sp"};            // the damage taken in this one
inline const Var old_hp{"old_hp"};    // hp at the last check
inline const Var checkhp{"checkhp"};  // method: true when the latest hit completed a phase

// Hit points and damage thresholds double with a second player.
Num per_player(Num amount);

// Phases of so much damage each, from the present hp on.
void begin_phases(Self self, Num damage);
// Counts the damage since the last call. What exceeds the phase is carried over into the next.
bool phase_completed(Self self);

// The point at this offset from the origin, whichever way the boss faces.
Point offset(Self self, Num across = 0, Num below = 0);

// A bullet that flies straight, without and with a muzzle flash.
void shoot(int bullet, Point from, Num aim, Num velocity);
void shoot_with_flash(int bullet, Point from, Num aim, Num velocity);
// Aims from the boss's origin. Without a player there is no shot.
void shoot_at_player(Self self, int bullet, Point from, Num velocity);

struct Fan {
    Num middle;  // direction
    int bullets;
    double spacing;     // degrees between neighbours
    double jitter = 0;  // each bullet strays by up to so many degrees
};
// Counter-clockwise.
void shoot_fan(int bullet, Point from, const Fan& fan, Num velocity);

// How long a boss trembles in a chain of so many explosions. It bursts half-way, so that its wreck is seen
// for a while before the view darkens, and the others go off in that.
constexpr int half_of_chain(int links) { return links * kLinkSteps / 2; }

// The end of those that go with a bang.
void play_final_blast(Self self, const Fall& fall = {});

// The end of a fight: every other enemy dies and all their bullets vanish.
void take_all_enemies_along(Self self);

}  // namespace game

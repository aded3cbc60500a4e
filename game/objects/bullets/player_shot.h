// A player's shot is a row of the table in player_shots.cpp: what its `init` takes, how it moves and what it
// does.
#pragma once

#include "game/objects/bullets/bullet.h"

namespace game {

// The arguments of `init`.
enum class Given {
    kAll,         // player number, level, facing, direction
    kNoLevel,     // player number, facing, direction
    kNoFacing,    // player number, level, direction
    kDirection,   // player number, direction
    kOwner,       // player, facing, direction
    kOwnerLevel,  // player, level, facing, direction
    kPhaseDelay,  // player number, direction, phase, delay
};

enum class Walls { kStop, kIgnore, kBounce };

// What a shell turns into. It lasts as long as its sprite plays.
struct Blast {
    int sprite;
    int power;
    int pulses;
};

struct PlayerShot;
using ShotMotion = void (*)(Self self, const PlayerShot& row);

namespace motion {
void straight(Self self, const PlayerShot& row);
void growing(Self self, const PlayerShot& row);
void homing(Self self, const PlayerShot& row);
void lobbed(Self self, const PlayerShot& row);
void weaving(Self self, const PlayerShot& row);
void returning(Self self, const PlayerShot& row);
void spiralling(Self self, const PlayerShot& row);
}  // namespace motion

struct PlayerShot {
    const char* object;
    int power[2];  // of each hit, by level; most guns also fire faster at level 2
    double speed;
    Given given = Given::kAll;
    ShotMotion move = motion::straight;
    double thrust = 0;  // added to the speed in each step
    int life = 100;     // steps
    int hits = 1;       // it pierces until it has hit so often,
    int rehit = 4;      // and is harmless for so many steps in between
    Walls walls = Walls::kStop;
    const Blast* blast = nullptr;
    bool cancels = false;  // it wipes out light enemy bullets
    bool paces = false;    // the gun waits for it, so it stays out its life unseen once it is spent
};

// Defines the object's events. The row must outlive the game.
void define_player_shot(const PlayerShot& row);

// What a gun tells its shots.
struct Launch {
    Self player;
    Num level, direction;
    Num facing = player[image_xscale];
    Num phase = 0, delay = 0;
};

// Creates a shot, and gives it what its row asks for.
void launch_shot(Num bullet, Point from, const Launch& launch);

inline const Var lv{"lv"};      // the gun's level
inline const Var dis{"dis"};    // of a circling shot: the distance from its owner
inline const Var mdis{"mdis"};  // of a part of the ring: the distance at which it is ready

// Gives the player the ring gun's companions.
void create_ring(Self player, Num level);

// Puts it `dis` from the middle of its owner's body, in the direction `dir`.
void circle_owner(Self self);

// In a collision with an enemy bullet: removes that one if it is light. True when it did.
bool cancel_enemy_bullet(Self self);

}  // namespace game

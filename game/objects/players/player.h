// What the playable characters share. There is one logic; a character brings a table of frames and muzzles,
// and its way of drawing itself.
#pragma once

#include <optional>

#include "game/game.h"
#include "game/scripts/states.h"

namespace game {

enum PlayerAlarm { kFiringPoseAlarm, kChargeAlarm, kGunSetUpAlarm };
enum GunClass { kClassA, kClassB, kClassC, kClassD, kGunClasses };

inline constexpr int kNoDirection = -1;

inline constexpr State kStand2{"stand2"}, kAimUp45{"aim_up45"}, kDuck{"duck"}, kSlide{"slide"};
inline constexpr State kWalkUp{"walk_up"}, kWalkUp45{"walk_up45"}, kWalkDown{"walk_down"};
inline constexpr State kFallUp{"fall_up"}, kFallUp45{"fall_up45"}, kFallDown45{"fall_down45"},
    kFallDown{"fall_down"};
inline constexpr State kDying2{"die2"}, kDying3{"die3"}, kDying4{"die4"};

inline const Var walk_rate{"walk_rate"}, acc{"acc"}, slide_spd{"slide_spd"};
inline const Var lockshot{"lockshot"};      // it is firing in aim-lock mode, and keeps its facing and aim
inline const Var lockdir{"lockdir"};        // the aim it carries through a jump, a fall or a slide
inline const Var fire{"fire"};              // the phase of the firing pose, or 0; also a method of the ring
inline const Var fire_tm{"fire_tm"};        // steps that a phase lasts
inline const Var stand_time{"stand_time"};  // steps until the idle pose
inline const Var leg{"leg"};                // the sprite of the legs, where they are drawn apart
inline const Var bnobj{"bnobj"};            // its basic bullet; the players' limits are counted apart
inline const Var bltnum{"bltnum"};          // counts the shots that lead up to an extra missile

// Methods.
inline const Var add_xspd{"add_xspd"}, sub_xspd{"sub_xspd"}, try_shot{"try_shot"}, reborn{"reborn"};
inline const Var get_muzzle{
    "get_muzzle"};  // [ahead, below] in this pose, or a point of the body if it has none

// Forwards and downwards from the feet.
struct MuzzleOffset {
    int ahead, below;
};

// How a character shows one state.
struct Pose {
    State state;
    std::vector<Num> image;
    std::vector<Num> time{};
    std::optional<MuzzleOffset> muzzle{};  // without one the pose does not fire
};

struct Character {
    const char* object;
    int kind;
    int hurt_sound;
    int duck_mask;
    int firing_pose_steps;
    std::optional<int> legs{};        // the sprite
    std::optional<int> idle_after{};  // steps of standing still before kStand2
    std::vector<Pose> poses;
    void (*draw)(Self self);
};

// Defines the object's Create, user events and Draw. The table must outlive the game.
void define_character(const Character& character);
void define_states(const Character& character);
void ground_logic(Self self, const Character& character);
void air_logic(Self self);

// Where the gun points, relative to the facing.
enum class Aim { kLevel, kUp, kUp45, kDown45, kDown };

// None for the states that have no aim of their own, such as the jump and the slide.
std::optional<Aim> aim_of_state(const Val& state);
std::optional<Aim> aim_of_direction(Num degrees);
// What the direction controls ask for.
Aim held_aim(Self self);
Num aim_direction(Self self, Aim aim);

// Nobody aims straight down from the ground; that gives the level pose.
State standing_state(Aim aim);
State walking_state(Aim aim);
State falling_state(Aim aim);
bool is_walking(Self self);
bool is_falling(Self self);

inline Val hit_points(Self self) { return global[hp][self[idx]]; }  // the counter
inline bool is_alive(Self self) { return hit_points(self)[get]() > 0; }
// Its height in the room, which a somersault does not change.
inline Num body_y(Self self) { return self[y] + self[yoffset]; }
inline Num class_in_use(Self self) { return global[use][self[idx]]; }
inline Num gun_of(Self self, Num gun_class) { return global[gun][self[idx]][gun_class]; }
inline Num level_of(Self self, Num gun_class) { return global[gun_level][self[idx]][gun_class]; }

// It cannot be hit just now.
bool is_protected(Self self);
// Costs a hit point; the last one kills.
void take_hit(Self self);

// True of the gun whose shots are this object.
bool gun_fires(Num gun_class, Num number, int bullet);

// The next class in that direction (1 or -1) that the player may use. Class A is always open.
Num next_gun_class(Self self, Num way);

// For a character's `draw`: a frame of its own sprite, so far ahead and below.
void draw_body(Self self, Num frame, Num ahead = 0, Num below = 0);

}  // namespace game

// The shots of every gun. When all of its shots land, the basic gun does 100 damage a second, a gun at level
// 1 about 140 and at level 2 about 200; short range earns more and homing less. A soldier has 10 hit points.
#include "game/objects/bullets/player_shot.h"

namespace game {
namespace {

using enum Given;
using namespace motion;

constexpr Walls kThrough = Walls::kIgnore;

constexpr Blast kSmallBlast{spr::shot_blast_small, 30, 1};
constexpr Blast kLargeBlast{spr::shot_blast_large, 50, 1};
constexpr Blast kCloud{spr::shot_cloud, 12, 4};

// One link of the charge gun's double helix.
constexpr PlayerShot helix(const char* object) {
    return {.object = object,
            .power = {32, 32},
            .speed = 6,
            .given = kPhaseDelay,
            .move = weaving,
            .walls = kThrough};
}

// clang-format off
constexpr PlayerShot kShots[] = {
    {.object = "o_blt_basic_p1", .power = {10, 10}, .speed = 6},
    {.object = "o_blt_basic_p2", .power = {10, 10}, .speed = 6},

    // Class A, rapid fire: machine gun, heavy slugs, rounds with an escort missile, short-range needles,
    // scatter gun, front and rear gun, ricochet, boomerang, twin bolts.
    {.object = "o_blt_a00", .power = {14, 19}, .speed = 8},
    {.object = "o_blt_a01", .power = {18, 25}, .speed = 5},
    {.object = "o_blt_a02", .power = {12, 16}, .speed = 7},
    {.object = "o_blt_a02_extra", .power = {20, 30}, .speed = 3, .move = homing, .thrust = 0.1, .life = 70},
    {.object = "o_blt_a03", .power = {10, 11}, .speed = 10, .life = 19},
    {.object = "o_blt_a04", .power = {15, 15}, .speed = 7},
    {.object = "o_blt_a05", .power = {15, 21}, .speed = 7},
    {.object = "o_blt_a05_back", .power = {15, 21}, .speed = 7},
    {.object = "o_blt_a06", .power = {22, 25}, .speed = 6, .life = 80, .walls = Walls::kBounce},
    {.object = "o_blt_a07", .power = {18, 18}, .speed = 8, .given = kOwner, .move = returning, .thrust = -0.2,
     .life = 120, .hits = 3, .rehit = 1, .walls = kThrough},
    {.object = "o_blt_a08", .power = {8, 8}, .speed = 9, .given = kOwner},

    // Class B, energy: corkscrew fireball, laser, flamethrower, shield wave, grinding orb, crescent, the
    // ring's shots (the ring is in ring_gun.cpp), ball lightning that comes to a halt, spiral guard.
    {.object = "o_blt_b00", .power = {18, 25}, .speed = 5.5, .move = weaving},
    {.object = "o_blt_b01", .power = {10, 14}, .speed = 10, .hits = 3, .rehit = 0},
    {.object = "o_blt_b02", .power = {12, 12}, .speed = 5.5, .thrust = -0.12, .life = 24, .hits = 2, .rehit = 2,
     .walls = kThrough},
    {.object = "o_blt_b03", .power = {48, 54}, .speed = 4, .walls = kThrough, .cancels = true},
    {.object = "o_blt_b04", .power = {18, 18}, .speed = 2.4, .life = 180, .hits = 5, .rehit = 1, .walls = kThrough},
    {.object = "o_blt_b05", .power = {28, 28}, .speed = 6.5, .given = kNoLevel, .hits = 2, .rehit = 1,
     .walls = kThrough},
    {.object = "o_blt_b06_shot", .power = {14, 19}, .speed = 7, .walls = kThrough},
    {.object = "o_blt_b07", .power = {27, 38}, .speed = 4.5, .given = kNoFacing, .thrust = -0.07, .life = 70,
     .hits = 6, .rehit = 1, .walls = kThrough},
    {.object = "o_blt_b08", .power = {44, 48}, .speed = 2.2, .given = kOwnerLevel, .move = spiralling, .life = 40,
     .hits = 2, .rehit = 0, .walls = kThrough, .cancels = true, .paces = true},

    // Class C, spread: five ways, swelling bubbles, three strong ways, hail, homing swarm, gas shell, wedge,
    // shotgun, sweeping arc.
    {.object = "o_blt_c00", .power = {12, 16}, .speed = 6.5},
    {.object = "o_blt_c01", .power = {16, 22}, .speed = 5, .move = growing},
    {.object = "o_blt_c02", .power = {13, 18}, .speed = 7},
    {.object = "o_blt_c03", .power = {7, 10}, .speed = 9},
    {.object = "o_blt_c04", .power = {10, 14}, .speed = 3.5, .move = homing, .thrust = 0.08, .life = 60,
     .walls = kThrough},
    {.object = "o_blt_c05", .power = {10, 10}, .speed = 5.5, .given = kNoFacing, .life = 28, .blast = &kCloud},
    {.object = "o_blt_c06", .power = {10, 14}, .speed = 7, .walls = kThrough},
    {.object = "o_blt_c07", .power = {10, 13}, .speed = 9, .thrust = -0.25, .life = 16},
    {.object = "o_blt_c08", .power = {30, 42}, .speed = 6, .given = kNoFacing, .life = 24, .hits = 2, .rehit = 1,
     .walls = kThrough, .paces = true},

    // Class D, heavy: rocket, blast shell, homing missile, rocket pod, grenade, rail cannon, lightning bolt,
    // charge gun, seeker darts.
    {.object = "o_blt_d00", .power = {65, 70}, .speed = 1.5, .thrust = 0.3, .blast = &kSmallBlast},
    {.object = "o_blt_d01", .power = {50, 60}, .speed = 6, .blast = &kLargeBlast},
    {.object = "o_blt_d02", .power = {44, 44}, .speed = 2.5, .given = kNoLevel, .move = homing, .thrust = 0.08,
     .life = 90, .blast = &kSmallBlast},
    {.object = "o_blt_d03", .power = {15, 18}, .speed = 2, .thrust = 0.3},
    {.object = "o_blt_d04", .power = {45, 50}, .speed = 5, .move = lobbed, .blast = &kLargeBlast},
    {.object = "o_blt_d05", .power = {58, 58}, .speed = 9, .given = kNoLevel, .hits = 3, .rehit = 0,
     .walls = kThrough},
    {.object = "o_blt_d06", .power = {55, 78}, .speed = 12, .given = kNoFacing, .life = 24, .paces = true},
    {.object = "o_blt_d07", .power = {19, 26}, .speed = 7, .given = kNoFacing},
    {.object = "o_blt_d07_half", .power = {70, 70}, .speed = 7, .given = kDirection, .hits = 2, .rehit = 1,
     .walls = kThrough},
    helix("o_blt_d07_full_a"), helix("o_blt_d07_full_b"), helix("o_blt_d07_full_c"), helix("o_blt_d07_full_d"),
    helix("o_blt_d07_full_e"), helix("o_blt_d07_full_f"), helix("o_blt_d07_full_g"), helix("o_blt_d07_full_h"),
    {.object = "o_blt_d08", .power = {30, 30}, .speed = 5.5, .given = kNoFacing, .move = homing, .life = 60},
};
// clang-format on

}  // namespace

SKL_FAMILY(player_shots) {
    for (const PlayerShot& row : kShots) define_player_shot(row);
}

}  // namespace game

// Everything that enemies fire, throw or drop. A shot moves by xspd and yspd; its row says how its creator's
// arguments set it going, how it falls, and what steers it on the way.
#include "game/objects/bullets/bullet.h"

namespace game {
namespace {

const Var floor_y{"floor_y"};  // the line on which it rolls, bounces or ends
const Var fuse{"fuse"};        // the age at which it changes course
const Var phase{"phase"};
const Var turned{"turned"};  // it has come back from the side of the view

constexpr double kFastestFall = 4.5;
constexpr int kClearance = 16;   // a thrown shot may start inside the wall that its thrower hangs on
constexpr int kRadius = 5;       // of the shots that roll
constexpr int kIncubation = 20;  // steps until a dragonfly's egg hatches

void set_velocity(Self self, Num across, Num downwards) {
    self[xspd] = across;
    self[yspd] = downwards;
}

void aim(Self self, Num heading, Num pace) {
    self[dir] = heading;
    self[direction] = heading;
    self[spd] = pace;
    set_velocity(self, lengthdir_x(pace, heading), lengthdir_y(pace, heading));
}

// Launches. The comment gives the arguments of `init`.

// direction, speed
void aimed(Self self, Params args) { aim(self, args[0], args[1]); }

// direction, speed, floor
void aimed_at_floor(Self self, Params args) {
    aimed(self, args);
    self[floor_y] = args[2];
}

// horizontal speed, vertical speed
void thrown(Self self, Params args) { set_velocity(self, args[0], args[1]); }

// side, speed, vertical speed
void thrown_to_side(Self self, Params args) {
    self[image_xscale] = args[0];
    set_velocity(self, args[0] * args[1], args[2]);
}

// side, floor
void dropped_to_floor(Self self, Params args) {
    self[image_xscale] = args[0];
    self[floor_y] = args[1];
}

// steps of climbing
void sent_up(Self self, Params args) {
    aim(self, 90, 3);
    self[fuse] = ceil(args[0]);
}

// xscale, yscale, speed, the y at which it hatches
void released(Self self, Params args) {
    self[image_xscale] = args[0];
    self[image_yscale] = args[1];
    self[yspd] = -args[1] * args[2];
    self[ty] = args[3];
}

// horizontal speed. It rises and falls by the built-in speed, which a thrower may change afterwards.
void tossed_up(Self self, Params args) {
    self[xspd] = args[0];
    self[direction] = 90;
    self[speed] = 3;
    self[gravity] = 0.12;
}

// side, speed, phase
void sent_waving(Self self, Params args) {
    self[xspd] = args[0] * args[1];
    self[phase] = args[2];
}

// Steering, before each move.

bool reaches_floor(Self self) { return self[yspd] > 0 && self[y] + self[yspd] >= self[floor_y] - kRadius; }

void roll(Self self, Num across) {
    set_velocity(self, across, 0);
    self[grav] = 0;
}

void run_along_floor(Self self) {
    if (!reaches_floor(self)) return;
    self[y] = self[floor_y] - kRadius;
    roll(self, self[xspd] == 0 ? 2 * self[image_xscale] : sign(self[xspd]) * self[spd]);
}

bool lands(Self self) {
    return self[yspd] > 0 && position_meeting(self[x], self[y] + self[yspd] + kRadius, obj::o_plat);
}

void roll_left(Self self) {
    if (lands(self)) roll(self, -2);
}

void hop_along(Self self) {
    if (lands(self)) self[yspd] = -2.4;
}

bool leaves_by_side(Self self) {
    return self[xspd] < 0 ? self[x] <= cam_x() + kRadius : self[x] >= cam_x() + kViewWidth - kRadius;
}

void bounce_and_return(Self self) {
    if (reaches_floor(self)) self[yspd] = -3.6;
    if (self[turned] || !leaves_by_side(self)) return;
    self[turned] = true;
    self[xspd] *= -1;
}

void ricochet(Self self) {
    if (leaves_by_side(self)) self[xspd] *= -1;
    if (reaches_floor(self)) event_user(self, kBulletHits);
}

void dive_at_player(Self self) {
    if (self[age] == self[fuse]) aim(self, get_near_player_dir(self[x], self[y]), 1.8);
}

void seek_player(Self self) {
    if (self[age] > 90 || !nearest_player(self)) return;
    turn_towards(self, get_near_player_dir(self[x], self[y]), 1.5);
    aim(self, self[dir], self[spd]);
}

void wave(Self self) { self[yspd] = 2.5 * dcos(self[phase] + 10 * self[age]); }

void hang(Self self) {
    if (self[age] == 30) self[grav] = 0.15;
}

void sprout(Self self) {
    if (self[age] <= 10) return;
    hatch(self, obj::winged_sword)[init](self[xspd], self[yspd]);
}

void become_nymph(Self self) {
    if (self[age] <= kIncubation) return;
    hatch(self, obj::nymph)[init](self[xspd], self[yspd]);
}

// Falls towards its own feet, which may be the ceiling.
void become_minion(Self self) {
    const Num downwards = sign(self[image_yscale]);
    self[yspd] += 0.15 * downwards;
    if (self[yspd] * downwards <= 0 || (self[y] - self[ty]) * downwards < 0) return;
    self[y] = self[ty];
    if (!instance_exists(obj::brood_queen)) return event_user(self, kBulletHits);
    const Self mother = first(obj::brood_queen);
    const Val minion = hatch(self, downwards > 0 ? obj::nurse : obj::ceiling_nurse);
    minion[init](cam_x() + 16, cam_x() + kViewWidth - 16, mother[x], mother[y]);
}

enum Trait {
    kPointed = 1,   // the sprite, which points right, turns with its course
    kGhost = 2,     // walls do not stop it
    kHeavy = 4,     // no shot cancels it, and it ends in a burst
    kPlummets = 8,  // it falls ever faster
};

struct EnemyShot {
    const char* object;
    void (*launch)(Self self, Params args);  // the body of `init`, if it has one
    int traits = 0;
    double grav = 0;
    void (*steer)(Self self) = nullptr;
    double drop = 0;  // the vertical speed with which it starts
};

// clang-format off
constexpr EnemyShot kShots[] = {
    {"o_blt_e_aimed", aimed},
    {"o_blt_e_slow", aimed},
    {"o_blt_e_pellet", aimed},
    {"o_blt_e_fan", aimed},
    {"o_blt_e_plasma", aimed},
    {"o_blt_e_spit", aimed, kPointed},
    {"o_blt_e_fast", aimed, kPointed},
    {"o_blt_e_dart", aimed, kPointed},
    {"o_blt_e_bolt", aimed, kPointed},
    {"o_blt_e_stream", aimed, kPointed},
    {"o_blt_e_cannon", aimed, kPointed | kHeavy},
    {"o_blt_e_fireball", [](Self self, Params args) { aim(self, args[1], args[0]); }, kPointed | kGhost},
    {"o_blt_e_popup", [](Self self, Params args) { aim(self, args[0], 2); }},
    {"o_blt_kyr_aimed", aimed},
    {"o_blt_kyr_pellet", aimed},
    {"o_blt_kyr_laser", aimed, kPointed},
    {"o_blt_kyr_rifle", aimed, kPointed},
    {"o_blt_kyr_burst", aimed, kPointed},
    {"o_blt_kyr_arrow", aimed, kPointed},
    {"o_blt_kyr_cannon", aimed, kPointed | kHeavy},
    {"o_blt_kyr_rain", [](Self self, Params args) { aim(self, args[1], 3); }, kPointed},

    // Arcs.
    {"o_blt_e01", thrown_to_side, kHeavy, 0.12},
    {"o_blt_e_toss", thrown_to_side, kHeavy, 0.12},
    {"o_blt_e13", thrown, kHeavy | kPlummets, 0.08},
    {"o_blt_e_lob", thrown, 0, 0.12},
    {"o_blt_e_high_lob", thrown, kHeavy, 0.15},
    {"o_blt_e_mortar", [](Self self, Params args) { set_velocity(self, args[0], -1); }, kPointed | kHeavy, 0.07},
    {"o_blt_kyr_shell", aimed, kPointed | kHeavy, 0.15},
    {"o_blt_kyr_volley", [](Self self, Params args) { set_velocity(self, -args[0], -3); }, kHeavy, 0.15},
    {"o_blt_kyr_scatter", [](Self self, Params args) { set_velocity(self, args[0] * args[1], args[2] - 2); }, 0, 0.12},
    {"o_blt_kyr_throw", tossed_up, kHeavy},

    // Things that fall.
    {"o_blt_e10", [](Self self, Params args) { set_velocity(self, args[1], args[0]); }, kGhost | kHeavy},
    {"o_blt_e_hung_bomb", [](Self self, Params args) { self[dx] = args[0]; }, kHeavy, 0, hang},
    {"o_blt_e_drop", nullptr, kPointed, 0, nullptr, 3},
    {"o_blt_kyr_bomb", nullptr, kPointed | kHeavy, 0.12},
    {"o_blt_r01", nullptr, kGhost | kHeavy, 0.06},
    {"o_blt_r16", nullptr, kPointed, 0, nullptr, 2},
    {"o_blt_r18", nullptr, kPointed | kGhost, 0.12, nullptr, -5.5},
    {"o_blt_r19", nullptr, kPointed, 0.1},

    // Shots that change course.
    {"o_blt_e_upshot", sent_up, kGhost, 0, dive_at_player},
    {"o_blt_e_floor_bomb", dropped_to_floor, kGhost | kHeavy, 0.12, run_along_floor},
    {"o_blt_e_floor_wave", aimed_at_floor, kPointed | kGhost, 0, run_along_floor},
    {"o_blt_e_ricochet", aimed_at_floor, kGhost, 0, ricochet},
    {"o_blt_e_boss_throw", thrown, kGhost | kHeavy, 0.08, hop_along},
    {"o_blt_e_seeker", nullptr, kPointed, 0, seek_player, 1.2},
    {"o_blt_kyr_bouncer", aimed_at_floor, kGhost | kHeavy, 0.12, bounce_and_return},
    {"o_blt_kyr_roller", nullptr, kGhost | kHeavy, 0.15, roll_left},
    {"o_blt_kyr_wave", sent_waving, kGhost, 0, wave},

    // Eggs.
    {"o_blt_e_seed", [](Self self, Params args) { aim(self, args[0], 3); }, kGhost | kHeavy, 0, sprout},
    {"o_blt_e_side_throw", thrown, kHeavy, 0.12, become_nymph},
    {"o_blt_e23", released, kGhost | kHeavy, 0, become_minion},
};
// clang-format on

void point_along(Self self, const EnemyShot& row) {
    if (row.traits & kPointed) self[image_angle] = point_direction(0, 0, self[xspd], self[yspd]);
}

void set_up(Self self, const EnemyShot& row) {
    event_inherited(self);
    self[immunity] = row.traits & kHeavy ? 1 : 0;
    self[grav] = row.grav;
    self[age] = 0;
    self[turned] = false;
    aim(self, 270, row.drop);
    point_along(self, row);
}

void fly(Self self, const EnemyShot& row) {
    self[age] += 1;
    if (row.steer) row.steer(self);
    self[x] += self[xspd];
    self[y] += self[yspd];
    if (row.traits & kPlummets || self[yspd] < kFastestFall) self[yspd] += self[grav];
    point_along(self, row);
}

// It may be above the view if it will come down, and below it while it rises.
void leave_view(Self self) {
    const bool beside = self[bbox_right] < cam_x() || self[bbox_left] > cam_x() + kViewWidth;
    const bool comes_down = self[yspd] > 0 || self[grav] > 0 || self[gravity] > 0;
    if (beside || (self[y] < cam_y() ? !comes_down : self[yspd] >= 0)) instance_destroy(self);
}

void land_when_clear(Self self) {
    if (point_distance(self[xstart], self[ystart], self[x], self[y]) > kClearance)
        event_user(self, kBulletHits);
}

void end_in_burst(Self self) {
    create(self[x], self[y], obj::o_eft_burst);
    instance_destroy(self);
}

void define_enemy_shot(const EnemyShot& row) {
    define_event(row.object, "Create_0", [&row](Self self) { set_up(self, row); });
    if (row.launch) {
        define_method(row.object, "Create_0", init, [&row](Self self, Params args, Val&) {
            row.launch(self, args);
            point_along(self, row);
        });
    }
    define_event(row.object, "Step_0", [&row](Self self) { fly(self, row); });
    if (row.launch != aimed || row.grav > 0) {
        define_event(row.object, "Other_40", leave_view);
        define_event(row.object, user_event(kBulletMeetsWall), land_when_clear);
    }
    if (row.traits & kGhost) define_event(row.object, "Collision_o_wall", ignore_event);
    if (row.traits & kHeavy) define_event(row.object, user_event(kBulletHits), end_in_burst);
}

}  // namespace

SKL_FAMILY(enemy_shots) {
    for (const EnemyShot& row : kShots) define_enemy_shot(row);
}

}  // namespace game

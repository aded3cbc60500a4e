// The life of a player's shot: launch, flight, hits, and its end.
#include "game/objects/bullets/player_shot.h"

#include <map>

namespace game {
namespace {

const Var power{"power"};          // what `ap` is while the shot is armed
const Var hits_left{"hits_left"};  // at 0 it is spent
const Var struck{"struck"};        // it has hit something in this step
const Var armed_at{"armed_at"};    // the age from which it hurts again
const Var bursting{"bursting"};    // it has become its blast
const Var bounces{"bounces"};
const Var phase{"phase"};  // of the weave, in degrees
const Var sway{"sway"};    // how far the weave has taken it off its line

constexpr int kTopSpeed = 9;  // of a rocket: any faster and it could skip a thin wall
constexpr int kMostBounces = 4;
constexpr int kBlastPulseSteps = 7;

constexpr double kGrowth = 0.04, kFullSize = 2;
constexpr int kHomingTurn = 7, kHomingFrom = 5;
constexpr double kLobLift = 1.2, kLobGravity = 0.11;
constexpr int kWeaveWidth = 9, kWeaveTurn = 20;
constexpr int kCatchDistance = 12;
constexpr int kSpiralTurn = 14;

Point middle_of(Self player) { return {player[x], player[y] - ceil(player[body_height] / 2)}; }

void advance(Self self, Num distance, Num heading) {
    self[x] += lengthdir_x(distance, heading);
    self[y] += lengthdir_y(distance, heading);
}

// Sprites point right, and are mirrored rather than turned over when fired to the left.
void point_along(Self self) { self[image_angle] = self[dir] - (self[image_xscale] < 0 ? 180 : 0); }

void set_velocity(Self self, Num across, Num downwards) {
    self[dir] = point_direction(0, 0, across, downwards);
    self[spd] = point_distance(0, 0, across, downwards);
}

Val nearest_target(Self self) {
    Val nearest = noone;
    Num least = 2 * kViewWidth;
    for (Self enemy : with(self, obj::o_enemy)) {
        if (enemy[unhit] != kShotsHurt || !in_view(enemy)) continue;
        const Num distance = point_distance(self[x], self[y], enemy[x], enemy[getcy]());
        if (distance < least) {
            least = distance;
            nearest = enemy;
        }
    }
    return nearest;
}

std::map<std::string, const PlayerShot*>& rows() {
    static std::map<std::string, const PlayerShot*> by_object;
    return by_object;
}

void set_off(Self self, Params args, const PlayerShot& row) {
    const Given given = row.given;
    int next = 0;
    if (given == Given::kOwner || given == Given::kOwnerLevel) {
        self[owner] = args[next++];
        self[idx] = self[owner][idx];
    } else {
        self[idx] = args[next++];
    }
    const bool has_level = given == Given::kAll || given == Given::kNoFacing || given == Given::kOwnerLevel;
    const bool has_facing =
        given != Given::kNoFacing && given != Given::kDirection && given != Given::kPhaseDelay;
    self[lv] = has_level ? args[next++] : Val(1);
    if (has_facing) self[image_xscale] = args[next++];
    self[dir] = args[next++];
    if (!has_facing) self[image_xscale] = dcos(self[dir]) < 0 ? -1 : 1;
    if (given == Given::kPhaseDelay) {
        self[phase] = args[next];
        self[age] = -args[next + 1];
    }
    self[power] = row.power[self[lv] > 1 ? 1 : 0];
    self[visible] = self[age] >= 0;
    self[ap] = self[visible] ? Num(self[power]) : 0;
    if (row.move == motion::lobbed)
        set_velocity(self, lengthdir_x(row.speed, self[dir]), lengthdir_y(row.speed, self[dir]) - kLobLift);
    point_along(self);
}

void burst(Self self, const Blast& blast) {
    self[bursting] = true;
    self[sprite_index] = blast.sprite;
    self[image_index] = 0;
    self[image_angle] = 0;
    self[power] = blast.power;
    self[hits_left] = blast.pulses;
    self[ap] = 0;
    self[armed_at] = 0;
}

void spend(Self self, const PlayerShot& row) {
    self[hits_left] = 0;
    self[ap] = 0;
    if (self[bursting]) return;
    if (row.blast) {
        burst(self, *row.blast);
    } else if (row.paces) {
        self[visible] = false;
    } else {
        instance_destroy(self);
    }
}

// A piercing hit is counted a step later, so that it reaches everything that the shot touches at once.
void hit(Self self, const PlayerShot& row) {
    if (!self[bursting]) leave_hit_spark(self);
    if (self[bursting] || row.hits > 1) {
        self[struck] = true;
    } else {
        spend(self, row);
    }
}

void count_hit(Self self, const PlayerShot& row) {
    self[struck] = false;
    self[armed_at] = self[age] + (self[bursting] ? kBlastPulseSteps : row.rehit);
    self[hits_left] -= 1;
    if (self[hits_left] <= 0) spend(self, row);
}

void fly(Self self, const PlayerShot& row) {
    self[age] += 1;
    if (self[age] <= 0) return;
    if (self[struck]) count_hit(self, row);
    const bool live = self[hits_left] > 0;
    self[ap] = live && self[age] >= self[armed_at] ? Num(self[power]) : 0;
    if (self[bursting]) return;
    self[visible] = live;
    if (self[age] < row.life) {
        if (live) row.move(self, row);
    } else if (row.blast) {
        burst(self, *row.blast);
    } else {
        instance_destroy(self);
    }
}

void bounce(Self self) {
    const Self wall = self.other();
    const bool from_side = place_meeting(self, self[x], self[yprevious], wall);
    self[x] = self[xprevious];
    self[y] = self[yprevious];
    self[dir] = (from_side ? 180 : 0) - self[dir];
    self[bounces] += 1;
    point_along(self);
}

// The swing of a weaving shot may graze the floor; only what lies on its line stops it.
bool only_grazes(Self self) {
    const Num across = self[dir] + 90;
    return self[sway] != 0 && !position_meeting(self[x] - lengthdir_x(self[sway], across),
                                                self[y] - lengthdir_y(self[sway], across), obj::o_wall);
}

void meet_wall(Self self, const PlayerShot& row) {
    if (self[bursting] || !self[visible] || only_grazes(self)) return;
    if (row.walls == Walls::kBounce && self[bounces] < kMostBounces) {
        // Two walls that meet must not turn it twice.
        if (place_meeting(self, self[x], self[y], self.other())) bounce(self);
        return;
    }
    leave_hit_spark(self);
    spend(self, row);
}

}  // namespace

void motion::straight(Self self, const PlayerShot& row) {
    if (row.thrust != 0) self[spd] = clamp(self[spd] + row.thrust, 0, kTopSpeed);
    advance(self, self[spd], self[dir]);
}

void motion::growing(Self self, const PlayerShot& row) {
    self[image_yscale] = min(self[image_yscale] + kGrowth, kFullSize);
    self[image_xscale] = sign(self[image_xscale]) * self[image_yscale];
    straight(self, row);
}

void motion::homing(Self self, const PlayerShot& row) {
    if (const Val target = self[age] > kHomingFrom ? nearest_target(self) : Val(noone)) {
        // The turn tightens with age, or it could circle a small target for good.
        turn_towards(self, point_direction(self[x], self[y], target[x], target[getcy]()),
                     kHomingTurn + self[age] / 4);
        point_along(self);
    }
    straight(self, row);
}

void motion::lobbed(Self self, const PlayerShot& row) {
    set_velocity(self, lengthdir_x(self[spd], self[dir]), lengthdir_y(self[spd], self[dir]) + kLobGravity);
    point_along(self);
    straight(self, row);
}

void motion::weaving(Self self, const PlayerShot& row) {
    const Num offset = kWeaveWidth * dsin(self[phase] + self[age] * kWeaveTurn);
    advance(self, offset - self[sway], self[dir] + 90);
    self[sway] = offset;
    straight(self, row);
}

// Slows to a halt, and comes back with a speed below 0.
void motion::returning(Self self, const PlayerShot& row) {
    self[spd] = max(self[spd] + row.thrust, -row.speed);
    if (self[spd] < 0 && instance_exists(self[owner])) {
        const Point home = middle_of(self[owner]);
        self[dir] = point_direction(home.x, home.y, self[x], self[y]);
        if (point_distance(home.x, home.y, self[x], self[y]) < kCatchDistance) instance_destroy(self);
    }
    advance(self, self[spd], self[dir]);
}

void motion::spiralling(Self self, const PlayerShot& row) {
    if (!instance_exists(self[owner])) return instance_destroy(self);
    self[dis] = self[age] * row.speed;
    self[dir] -= kSpiralTurn * self[image_xscale];
    circle_owner(self);
}

void circle_owner(Self self) {
    const Point centre = middle_of(self[owner]);
    self[x] = centre.x + lengthdir_x(self[dis], self[dir]);
    self[y] = centre.y + lengthdir_y(self[dis], self[dir]);
}

bool cancel_enemy_bullet(Self self) {
    const Self bullet = self.other();
    if (!self[visible] || bullet[immunity] != 0) return false;
    leave_hit_spark(bullet);
    instance_destroy(bullet);
    return true;
}

void launch_shot(Num bullet, Point from, const Launch& launch) {
    const auto& [player, level, direction, facing, phase, delay] = launch;
    const Val made = create(from, bullet);
    switch (rows().at(string(object_get_name(bullet)))->given) {
        case Given::kAll: made[init](player[idx], level, facing, direction); break;
        case Given::kNoLevel: made[init](player[idx], facing, direction); break;
        case Given::kNoFacing: made[init](player[idx], level, direction); break;
        case Given::kDirection: made[init](player[idx], direction); break;
        case Given::kOwner: made[init](player, facing, direction); break;
        case Given::kOwnerLevel: made[init](player, level, facing, direction); break;
        case Given::kPhaseDelay: made[init](player[idx], direction, phase, delay); break;
    }
}

void define_player_shot(const PlayerShot& row) {
    rows()[row.object] = &row;
    define_event(row.object, "Create_0", [&row](Self self) {
        event_inherited(self);
        for (const Var* counter : {&age, &dir, &struck, &armed_at, &bursting, &bounces, &phase, &sway})
            self[*counter] = 0;
        self[power] = row.power[0];
        self[spd] = row.speed;
        self[hits_left] = row.hits;
    });
    define_method(row.object, "Create_0", init,
                  [&row](Self self, Params args, Val&) { set_off(self, args, row); });
    define_event(row.object, "Step_0", [&row](Self self) { fly(self, row); });
    define_event(row.object, user_event(kBulletHits), [&row](Self self) { hit(self, row); });
    if (row.walls == Walls::kIgnore) {
        define_event(row.object, "Collision_o_wall", ignore_event);
    } else {
        define_event(row.object, user_event(kBulletMeetsWall), [&row](Self self) { meet_wall(self, row); });
    }
    if (row.paces || row.move == motion::returning || row.move == motion::lobbed)
        define_event(row.object, "Other_40", ignore_event);
    if (row.cancels) define_event(row.object, "Collision_o_bullet_e", cancel_enemy_bullet);
    if (row.blast) {
        define_event(row.object, "Other_7", [](Self self) {
            if (self[bursting]) instance_destroy(self);
        });
    }
}

}  // namespace game

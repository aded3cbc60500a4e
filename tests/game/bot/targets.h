// What there is to shoot at, and from where it can be hit.
#pragma once

#include "tests/game/bot/walker.h"

namespace game::bot {

struct Target {
    enum Kind { kBoss, kEnemy, kBarrier, kSupplies };

    int instance;
    Kind kind;
    Box box;
    double velocity;
    double hit_points;
};

// In the view, and open to shots.
std::vector<Target> see_targets();
// Whatever it is.
Target see_target(Self instance, Target::Kind kind);

struct Posture {
    Heading aim;
    bool ducked = false;
    bool jumping = false;

    bool operator==(const Posture&) const = default;
};

struct Stance {
    Footing footing;
    Posture posture;
    double cost;
};

// A shot from here would meet the target before any wall.
bool lines_up(Spot feet, Posture posture, const Target& target, const std::vector<Piece>& pieces);

// All on this ledge and in the view; their cost is that of the posture alone.
std::vector<Stance> stances_on(const Ledge& ledge, const Target& target, const Scene& scene);

}  // namespace game::bot

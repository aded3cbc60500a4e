// The ways from one ledge to another, worked out by trying them.
#pragma once

#include "tests/game/bot/flight.h"

namespace game::bot {

struct Hop {
    Move move;
    int to;  // the ledge
    double takeoff;
    Spot landing;
    int delay = 0;
    double cost = 0;  // in pixels of walking
};

// More than this, a hop costs.
inline constexpr double kLeastLeapCost = 60;

// All that the hops from a ledge depend on.
Box range_of_hops(const Ledge& from);

// Towards each end of the other ledge, the simplest that works. The pieces are as charted.
std::vector<Hop> find_hops(const Ledge& from, const Ledge& to, const std::vector<Piece>& pieces, Gait gait);

// The feet are on ground that nobody drops through.
bool is_firm(Spot feet, const std::vector<Piece>& pieces);

}  // namespace game::bot

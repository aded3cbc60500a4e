// Foresees a jump or a fall by the players' own rules of motion. The bot leaves the ground only for a flight
// that it has seen end well, and then steers as it did in its mind.
#pragma once

#include "tests/game/bot/ground.h"

namespace game::bot {

enum class Move { kWalk, kJump, kStepOff, kDropThrough };

// Out of the ledge's span by so much, a player still stands safely.
inline constexpr double kToeHold = 3;

struct Steering {
    Ledge target;
    double aim;     // the x on it to make for
    int delay = 0;  // frames before it begins, to clear a corner

    int way_from(double at_x) const;
};

struct Flier {
    Spot feet;
    double fall_speed;
    bool tucked;
    Gait gait;
};

// In the first frame of the move, begun at this x.
Flier take_off(Move move, const Ledge& from, double at_x, Gait gait);

struct Landing {
    Spot spot;
    double margin;  // to the nearer end of the ledge
    int frames;
};

// Nothing if the flight ends anywhere but on its target.
std::optional<Landing> foresee(Flier flier, Steering steering, std::vector<Piece> around, const Box& bounds);

// All that a flight from the one to the other can touch.
Box airspace(const Box& from, const Box& to);

}  // namespace game::bot

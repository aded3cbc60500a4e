// What the bot sees of the running game.
#pragma once

#include <vector>

#include "game/game.h"
#include "tests/game/bot/geometry.h"

namespace game::bot {

inline constexpr double kHalfWidth = 6;  // of a player

// How a player moves, in pixels and frames.
struct Gait {
    double run, takeoff, pull;
};

// A player. The y of its feet is that of the top of the ground that it stands on.
struct Body {
    int instance, player;
    Spot feet;
    double fall_speed;
    int facing;
    int hit_points;
    bool grounded, ducked;
    bool tucked;  // in a somersault
    Gait gait;

    bool alive() const { return hit_points > 0; }
};

// The first player first.
std::vector<Body> see_players();

Box box_of(Self instance);
Box see_view();
// All that the view may show until the stage moves its bounds.
Box see_bounds();

std::string to_text(Spot spot);
std::string room_name();
std::string object_name(Self instance);

}  // namespace game::bot

// Routes: what the bot is told about a stage. Each is a file in routes/, and by being there joins the trials,
// the play-through, the benchmarks and `playtest`. docs/content.md has an example.
//
// A place is an x and the y of the ground's top edge, as in the room's file. The bot finds the walks, jumps,
// drops and shuttles between two places itself. It fights wherever the stage holds the view, shoots barriers,
// fetches what is near, and after the last order fights until the room is left.
#pragma once

#include <functional>
#include <source_location>

#include "tests/game/bot/senses.h"

namespace game::bot {

// Asked once in every frame, from when its order is reached.
using Condition = std::function<bool()>;
using Line = std::source_location;

struct Order {
    enum Verb { kGo, kJumpTo, kRide, kWait, kFight };

    Verb verb;
    Line line;
    Spot place{};
    double end_y = 0;
    Condition done{};
    int quarry = noone;
    int preferred = noone;
    bool fires = true;

    // Spares what the players' own shots would bring down.
    Order holding_fire() const;
    // In a fight: leaves the other enemies alone whenever this object can be hurt.
    Order preferring(int object) const;
};

// Until every player has been there. A place on a shuttle's track means the shuttle.
Order go(double at_x, double at_y, Line line = Line::current());
// The same, ending in a jump from as far away as can be: over something on the floor that hurts.
Order jump_to(double at_x, double at_y, Line line = Line::current());
// Boards the lift that stands at this place, or will, and fights from it until it has got to `end_y`.
Order ride(double at_x, double at_y, double end_y, Line line = Line::current());

// These stay at the last place, or on what it lay on, and shoot only what passes.
Order wait_until(Condition condition, Line line = Line::current());
Order wait_frames(int frames, Line line = Line::current());
// Until a hazard that comes and goes has just left the point.
Order wait_out(double at_x, double at_y, Line line = Line::current());

// These go after the enemies, or after just this object while one is in view.
Order fight_until(Condition condition, Line line = Line::current());
Order destroy(int object, Line line = Line::current());

struct Leg {
    int room;
    std::vector<Order> orders{};
};

struct Route {
    // The stage is counted from 1; the boss challenge is one stage. A room that is only a fight needs no leg.
    Route(Mode campaign, int stage_number, std::vector<Leg> room_legs);
    Route(const Route&) = delete;

    // "4", "k2" or "challenge".
    std::string name() const;

    Mode mode;
    int stage;
    std::vector<Leg> legs;
};

// By campaign and stage. Complete once main() has begun.
const std::vector<const Route*>& all_routes();
const Route* find_route(Mode campaign, int stage_number);
// For use before main(): the visitor is also called for the routes that are still to register.
void for_every_route(void (*visit)(const Route&));

}  // namespace game::bot

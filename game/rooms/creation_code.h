// Creation code gives one placed instance settings of its own, right after its Create event. A room numbers
// its codes from 0, and a `place` line in its layout binds one to an instance with `code=`.
#pragma once

#include "game/game.h"

namespace game {

// The codes first to last, which all do the same.
struct CodeRun {
    int first, last;
    EventBody body;
};

void define_room(std::string_view room_name, std::initializer_list<CodeRun> runs,
                 Here here = Here::current());

// What a code can do. Each suits only the objects that read its variables.
namespace code {

// Dormant enemies and item carriers.
EventBody enters(Entry entry);
EventBody wakes_on_climb(int below);  // once the players have climbed to this far below it
EventBody wakes_ahead(int distance);  // once a player is this near on its left; also rising_pillar

// Spawners.
EventBody first_alarm(int steps);
EventBody periods(std::vector<int> steps);  // only for those that cycle through several

// Enemies.
EventBody first_action(int steps);
EventBody lobs(int first_shot, double low_speed, double high_speed);  // gate_mortar

// Platforms.
EventBody sinks(int distance);        // sinking_floor
EventBody sinks_early(int distance);  // the same, two tiles of scrolling sooner
EventBody shuttles_to(int end_x);     // shuttle
EventBody lifts_to(int end_y);        // rising_lift, descending_lift and two_way_lift
EventBody hidden();                   // cart, which then rolls in from the right

// Objects with a method `init` of so many parameters.
EventBody init_with(int a, int b);
EventBody init_with(int a, int b, int c);

}  // namespace code
}  // namespace game

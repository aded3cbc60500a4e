// Looks in a stage for places that trap a player, and for those where nothing hits him. The bot plays the
// stage by its route; wherever it gets, copies of the game try what somebody could do there.
#pragma once

#include "tests/game/bot/menus.h"

namespace game::bot {

struct Search {
    Choices choices;             // a second player holds the view from its other end
    double spacing = 32;         // between the places; towards the ends of a ledge they lie closer
    int one_in = 1;              // so many of the deaths that look harmless, for a quick look
    std::optional<Spot> near{};  // only around this place, but pixel by pixel
};

// What was found, a line for each stretch of ground.
using Findings = std::vector<std::string>;

// A player dies wherever he can stand, in every way and in every view that the stage allows there. Finds
// where that leads to death after death, or where nothing shows that there is a pit.
Findings find_deadly_places(GameTest& game, const Search& search);

// Finds the ledges that he can get on to, but not away from.
Findings find_pockets(GameTest& game, const Search& search);

// Finds where nothing hits a player who does nothing, in each phase of each boss fight.
Findings find_shelters(GameTest& game, const Search& search);

}  // namespace game::bot

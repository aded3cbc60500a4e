// A player made of a few rules. It looks at the running game and says which keys to hold; it changes nothing.
// It does not dodge, so it dies often, but there is no game over.
#pragma once

#include "tests/game/game_test.h"

namespace game {

struct Bot {
    int players = 1;
    int first_stage = 0;

    // For the next frame, on whichever screen the game is.
    Keys choose_keys();

    int frame = 0;
    int frames_fetching = 0;
};

}  // namespace game

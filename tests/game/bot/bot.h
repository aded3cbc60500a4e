// A player for tests and designers. It looks at the running game and says which keys to hold; it changes
// nothing. It does not dodge, so it dies often, but there is no game over.
#pragma once

#include "tests/game/bot/menus.h"
#include "tests/game/bot/route.h"

namespace game::bot {

class Team;

// Says where, at which order of the route, and what each player was trying.
struct Stuck : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Bot {
public:
    explicit Bot(const Choices& choices);
    ~Bot();

    // For the next frame, on whichever screen the game is. Throws Stuck.
    Keys choose_keys();

    // In a stage: only the last fight of this room is left.
    bool finished_route() const;
    std::string describe() const;

private:
    Choices choices_;
    Keys keys_;
    int room_ = -1;
    int frames_in_room_ = 0;
    std::unique_ptr<Team> team_;  // in a stage
};

}  // namespace game::bot

// The bot at the controls of a booted game, from the logo on.
#pragma once

#include "tests/game/bot/bot.h"

namespace game::bot {

class Run {
public:
    // Boots the game, without drawing, and plays up to the first frame of the chosen stage.
    Run(GameTest& game, const Choices& choices);

    // Plays a frame, and gives the keys that it was played with. Throws Stuck.
    Keys step();
    Keys choose_keys() { return bot_.choose_keys(); }  // for a caller that steps the game itself

    bool in_stage() const { return instance_exists(obj::o_stage); }
    // Once out of the stage: it was left for the next one, or for the ending.
    bool cleared() const { return is_any_of(current_room(), room::r_select, room::r_end); }

    const Bot& bot() const { return bot_; }

private:
    GameTest& game_;
    Bot bot_;
};

inline Choices choices_for(const Route& route, int players = 1) {
    return {.mode = route.mode, .stage = route.stage, .players = players};
}

// In the next frame nothing but a fall can kill them.
void protect_players();

}  // namespace game::bot

#include "tests/game/bot/run.h"

namespace game::bot {

Run::Run(GameTest& game, const Choices& choices) : game_(game), bot_(choices) {
    game.boot();
    game.set_drawing(false);
    game.step_holding({});
    while (!in_stage()) step();
}

Keys Run::step() {
    const Keys keys = bot_.choose_keys();
    game_.step_holding(keys);
    return keys;
}

void protect_players() {
    for (Self player : with(global, obj::o_player)) player[hurt_tm] = global[time] + 2;
}

}  // namespace game::bot

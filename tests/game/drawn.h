// What game code draws, vertex by vertex in words, to compare with what a test draws itself. The fixture's
// draws_kept must be set before the game starts.
#pragma once

#include "game/game.h"

namespace game {

std::vector<std::string> drawn(const std::function<void()>& draw);

// By one of an instance's Draw events; 64 is the one for the GUI.
std::vector<std::string> drawn_by(Self instance, int draw_event = 0);

}  // namespace game

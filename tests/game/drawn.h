// What game code draws, in words: "s_vosk#1 at 200,181 mirrored", "zh 返回 at 208,156 centred lime" or
// "box at 0,0 to 416,240 black 80%".
#pragma once

#include "game/game.h"

namespace game {

enum DrawEvent { kDraw = 0, kDrawGui = 64 };

// The drawing calls that it makes, in order. Nothing reaches the screen.
std::vector<std::string> drawn(const std::function<void()>& draw);

// Those of one of an instance's Draw events.
std::vector<std::string> drawn_by(Self instance, int draw_event = kDraw);

}  // namespace game

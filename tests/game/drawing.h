// What an object draws, in words: "self", "s_vosk#1 at 200,181" or "zh 返回 at 208,156 centred lime".
#pragma once

#include <functional>

#include "tests/game/game_test.h"

namespace game {

enum DrawEvent { kDraw = 0, kDrawGui = 64 };

// The calls that the event or the function makes, in order. Nothing reaches the screen.
std::vector<std::string> drawn_by(Self instance, DrawEvent event = kDraw);
std::vector<std::string> drawn_by(const std::function<void()>& routine);

}  // namespace game

// The progress of a run.
#pragma once

#include "runtime/script/script.h"

namespace game {

// Kills every enemy and removes their bullets.
void clear_stage(Self self);
void next_stage();

// A pickup has nothing more to give this player.
bool isfull(Num player);

// "mm:ss.ff" with frames, and "mm:ss.hh" with hundredths.
std::string get_rushtime_str();
std::string get_usetime_str();

}  // namespace game

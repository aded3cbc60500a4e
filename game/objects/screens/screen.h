// What the screens share.
#pragma once

#include "game/objects/system/system.h"

namespace game {

inline const Var man{"man"};  // the figures on show

// 1, -1 or 0, from the directions that the player pressed in this step.
Num pressed_across(int player);
Num pressed_down(int player);

// `position` moved by `change` among `count` places in a ring.
inline Num wrapped(Num position, Num change, Num count) { return (position + change + count) % count; }

inline const char* on_or_off(const Val& option) { return option ? "开" : "关"; }

// A selection screen keeps these in `step`. Alarm 0 leads from the second to the third.
enum SelectionPhase { kChoosing, kChosen, kFadingOut };

void begin_selection(Self self, int music);
void finish_selection(Self self);
void begin_fade_out(Self self);
// One step of the fade; true when it is time to leave.
bool fade_out(Self self);
void draw_fade(Self self);

void draw_selection_heading(Num top, const char* text);
void draw_finish_prompt(Num top);
void draw_credit(Num top);

}  // namespace game

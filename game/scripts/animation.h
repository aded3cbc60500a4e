// The state machine that players, enemies and bosses run on. A state is a loop of sprite frames together with
// the user event that is performed in every step while it lasts.
#pragma once

#include "runtime/script/script.h"

namespace game {

inline const Var anim{"anim"};              // the current state's name
inline const Var anim_prev{"anim_prev"};    // the one before
inline const Var anim_next{"anim_next"};    // for exit handlers: the one being entered
inline const Var anim_index{"anim_index"};  // the position in `image` and `time`
inline const Var anim_time{"anim_time"};    // steps since the loop last began
inline const Var anim_event{"anim_event"};

struct State {
    int event = 0;            // 0 stops the machine
    std::vector<Num> image;   // frames of the sprite
    std::vector<Num> time{};  // when each frame ends, counted from the loop's start; none for a still pose
    Val start{};              // method, called on entry
    Val update{};             // method(index), called when the frame changes; index 0 means the loop ended
};

// For `time`: so many frames of equal length.
std::vector<Num> evenly(int frames, int steps_each);
// For `image`: first, first + 1 ... last.
std::vector<Num> frame_range(int first, int last);

void anim_init(Self self);
void anim_destroy(Self self);

// The first registration of a name holds.
void anim_add(Self self, const Val& state_name, const State& state);
void anim_add(Self self, const Val& state_name, const Val& record);
// The handler runs whenever a switch leaves the state, and must not switch itself.
void anim_end(Self self, const Val& state_name, const Val& handler);

// Nothing happens when it is the current state already; anim_switch_force restarts it then.
void anim_switch(Self self, const Val& state_name);
void anim_switch_force(Self self, const Val& state_name);
// Keeps the position in the loop.
void anim_switch_keep(Self self, const Val& state_name, bool call_start = false);
void anim_restart(Self self);

// Performs the state's user event, then counts the step for whichever state is current after it.
void anim_update(Self self);

}  // namespace game

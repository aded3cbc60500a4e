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

// The name of a state. It is declared once, as a constant, so that a misspelt one does not compile.
class State {
public:
    constexpr explicit State(std::string_view name) : name_(name) {}

    // The text that `anim` holds.
    constexpr std::string_view name() const { return name_; }

    friend constexpr bool operator==(State, State) = default;
    friend bool operator==(const Val& value, State state) {
        return value.raw().is_string() && value.raw().text().compare(state.name_) == 0;
    }

private:
    std::string_view name_;
};

// Whether the current state is one of these.
bool in_state(Self self, std::same_as<State> auto... states) { return is_any_of(self[anim], states...); }

// What a state shows and does.
struct Animation {
    int event = 0;            // kGroundLogic or kAirLogic; 0 stops the machine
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
void anim_add(Self self, State state, const Animation& animation);
void anim_add(Self self, State state, const Val& record);
// The handler runs whenever a switch leaves the state, and must not switch itself.
void anim_end(Self self, State state, const Val& handler);

// Nothing happens when it is the current state already; anim_switch_force restarts it then.
void anim_switch(Self self, State state);
void anim_switch_force(Self self, State state);
// Keeps the position in the loop.
void anim_switch_keep(Self self, State state, bool call_start = false);
void anim_restart(Self self);

// Performs the state's user event, then counts the step for whichever state is current after it.
void anim_update(Self self);

}  // namespace game

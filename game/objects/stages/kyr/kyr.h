// What the controllers of KYR world share. A stage there is a long first room, with a boss at its end, and an
// arena; the fifth has a third room.
#pragma once

#include "game/objects/enemies/states.h"
#include "game/objects/stages/stage.h"

namespace game {

inline constexpr int kPushSpeed = 4;
inline constexpr int kSilenceBeforeExit = 60;

// Moves a limit of the view towards the opposite one, and the view with it. True once they meet.
bool push_limit(Self self, const Var& limit, const Var& opposite);

// Once the view has come as far as it may: moves the script on, and closes the way back.
bool reach_limit(Self self);

// A shaft is as wide as the view.
bool in_shaft(Num at_x, int view);
bool all_below(Self self, int line);

// On a lift nobody can steer or be hurt. Each moves the script on.
void begin_ride(Self self);
void end_ride(Self self);

// Removes the enemies that were outrun, and starts the fight with a placed boss.
void wake_boss(Self self, int object, State state);
// The same for one that shots could not hurt until now.
void wake_guarded_boss(Self self, int object, State state);
// The same at the room's end, once the view has scrolled there; then the script moves on.
void scroll_to_last_boss(Self self, int object, State state);

// So far below the view's top as born_y says, or lower where blocks are in the way.
Val point_clear_of_blocks(Self self, Num dead_x);

// The end of a first room: the boss is gone, Alarm 0 ends the silence, and the next room follows the fade.
void begin_silence(Self self);
void end_silence(Self self);
void fade_to_room(Self self, int next_room);

}  // namespace game

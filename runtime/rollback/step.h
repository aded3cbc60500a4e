// The game step of a rollback game, which takes the place of the ordinary one.
#pragma once

namespace skl {

// Once for each frame that is shown.
void Rollback_Step();

// One frame of game logic. False when it was not completed.
bool Rollback_AdvanceFrame();

// The game logic draws its random numbers from a generator of its own. It begins where the ordinary one
// stands, and is seeded when the game starts.
void Rollback_StartGenerator();

}  // namespace skl

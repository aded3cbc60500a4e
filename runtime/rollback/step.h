// The game step of a rollback game, which takes the place of the ordinary one.
#pragma once

namespace skl {

// Once for each frame that is shown.
void Rollback_Step();

// One frame of game logic. False when it was not completed.
bool Rollback_AdvanceFrame();

// Of the generator from which the game logic draws its random numbers.
void Rollback_ResetGenerator();

}  // namespace skl

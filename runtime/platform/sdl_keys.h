// From SDL's keys to the runtime's key codes. Only for other files of this folder.
#pragma once

struct SDL_Keysym;

namespace skl {

// 0 for a key that has no code. Shift, Control and Alt give the code of their side.
int Keyboard_CodeOf(const SDL_Keysym& key);

}  // namespace skl

// What keys type on an X display while text input is off: X itself knows their layout and composes dead keys,
// and no input method sees them. Only for other files of this folder.
#pragma once

#include <string>

struct SDL_SysWMmsg;
struct SDL_Window;

namespace skl {

// Does nothing without an X display.
void XTyping_Open(SDL_Window* window);
void XTyping_Close();
bool XTyping_IsOpen();

// It composes while SDL's text input is off, and SDL itself while that is on. Must follow each change.
void XTyping_Settle();

// Empty for all but a key that types something.
std::string XTyping_TextOf(const SDL_SysWMmsg& message);

}  // namespace skl

// What keys type on an X display while text input is off. The key events come a second time, over a
// connection of its own, where X itself knows their layout and composes dead keys, and no input method sees
// them. Only for other files of this folder.
#pragma once

#include <string>

struct SDL_SysWMmsg;
struct SDL_Window;

namespace skl {

// Does nothing without an X display.
void XTyping_Open(SDL_Window* window);
void XTyping_Close();

// False without an X display, and while text input is on.
bool XTyping_IsInUse();

// For all that SDL passes on: a key and what it types must come together.
void XTyping_OnSystemEvent(const SDL_SysWMmsg& message);

// Of the keys that SDL has told of since the last call. Of the control characters only those that have keys
// of their own.
std::string XTyping_TakeText();

}  // namespace skl

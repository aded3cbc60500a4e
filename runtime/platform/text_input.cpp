#include "runtime/platform/text_input.h"

#include <SDL.h>

namespace skl {
namespace {

int g_users = 0;

}  // namespace

TextInput::TextInput() {
    if (g_users++ == 0) SDL_StartTextInput();
}

TextInput::~TextInput() {
    if (--g_users == 0) SDL_StopTextInput();
}

void TextInput_Settle() {
    if (g_users == 0) SDL_StopTextInput();
}

char32_t TextInput_CharacterOf(const SDL_Keysym& key) {
    constexpr int kCommands = KMOD_CTRL | KMOD_ALT | KMOD_GUI;
    if (SDL_IsTextInputActive() || key.sym < ' ' || key.sym > '~' || (key.mod & kCommands)) return 0;
    const bool shift = key.mod & KMOD_SHIFT;
    if (key.sym < SDLK_a || key.sym > SDLK_z) return shift ? 0 : key.sym;
    const bool caps_lock = key.mod & KMOD_CAPS;
    return shift == caps_lock ? key.sym : key.sym - 'a' + 'A';
}

}  // namespace skl

#include "runtime/platform/text_input.h"

#include <SDL.h>

#include <string_view>

namespace skl {
namespace {

int g_users = 0;

}  // namespace

TextInput::TextInput() {
    if (g_users++ == 0) SDL_StartTextInput();
}

TextInput::~TextInput() {
    --g_users;
    TextInput_Settle();
}

void TextInput_Settle() {
    if (g_users > 0) return;
    SDL_StopTextInput();
    // On Wayland that is enough to keep input methods away, and SDL can go on telling what the keys type.
    const char* driver = SDL_GetCurrentVideoDriver();
    if (driver && std::string_view(driver) == "wayland") SDL_EventState(SDL_TEXTINPUT, SDL_ENABLE);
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

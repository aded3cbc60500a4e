#include "runtime/platform/sdl_keys.h"

#include <SDL.h>

#include "runtime/platform/keys.h"

namespace skl {
namespace {

// A run of SDL scancodes with consecutive key codes.
struct KeyRun {
    SDL_Scancode first;
    int code;
    int count = 1;
};

// Keypad keys are digits whatever Num Lock says: games bind a second player to them.
constexpr KeyRun kKeys[] = {
    {SDL_SCANCODE_A, 'A', 26},
    {SDL_SCANCODE_1, '1', 9},
    {SDL_SCANCODE_0, '0'},
    {SDL_SCANCODE_KP_1, vk::numpad0 + 1, 9},
    {SDL_SCANCODE_KP_0, vk::numpad0},
    {SDL_SCANCODE_F1, vk::f1, 12},
    {SDL_SCANCODE_F13, vk::f1 + 12, 12},
    {SDL_SCANCODE_BACKSPACE, vk::backspace},
    {SDL_SCANCODE_TAB, vk::tab},
    {SDL_SCANCODE_RETURN, vk::enter},
    {SDL_SCANCODE_KP_ENTER, vk::enter},
    {SDL_SCANCODE_PAUSE, vk::pause},
    {SDL_SCANCODE_CAPSLOCK, vk::capslock},
    {SDL_SCANCODE_ESCAPE, vk::escape},
    {SDL_SCANCODE_SPACE, vk::space},
    {SDL_SCANCODE_PAGEUP, vk::pageup},
    {SDL_SCANCODE_PAGEDOWN, vk::pagedown},
    {SDL_SCANCODE_END, vk::end},
    {SDL_SCANCODE_HOME, vk::home},
    {SDL_SCANCODE_LEFT, vk::left},
    {SDL_SCANCODE_UP, vk::up},
    {SDL_SCANCODE_RIGHT, vk::right},
    {SDL_SCANCODE_DOWN, vk::down},
    {SDL_SCANCODE_PRINTSCREEN, vk::printscreen},
    {SDL_SCANCODE_INSERT, vk::insert},
    {SDL_SCANCODE_DELETE, vk::del},
    {SDL_SCANCODE_LGUI, vk::lsuper},
    {SDL_SCANCODE_RGUI, vk::rsuper},
    {SDL_SCANCODE_APPLICATION, vk::menu},
    {SDL_SCANCODE_KP_MULTIPLY, vk::multiply},
    {SDL_SCANCODE_KP_PLUS, vk::add},
    {SDL_SCANCODE_KP_MINUS, vk::subtract},
    {SDL_SCANCODE_KP_PERIOD, vk::decimal},
    {SDL_SCANCODE_KP_DIVIDE, vk::divide},
    {SDL_SCANCODE_NUMLOCKCLEAR, vk::numlock},
    {SDL_SCANCODE_SCROLLLOCK, vk::scrolllock},
    {SDL_SCANCODE_LSHIFT, vk::lshift},
    {SDL_SCANCODE_RSHIFT, vk::rshift},
    {SDL_SCANCODE_LCTRL, vk::lcontrol},
    {SDL_SCANCODE_RCTRL, vk::rcontrol},
    {SDL_SCANCODE_LALT, vk::lalt},
    {SDL_SCANCODE_RALT, vk::ralt},
    {SDL_SCANCODE_SEMICOLON, vk::semicolon},
    {SDL_SCANCODE_EQUALS, vk::equals},
    {SDL_SCANCODE_COMMA, vk::comma},
    {SDL_SCANCODE_MINUS, vk::minus},
    {SDL_SCANCODE_PERIOD, vk::period},
    {SDL_SCANCODE_SLASH, vk::slash},
    {SDL_SCANCODE_GRAVE, vk::grave},
    {SDL_SCANCODE_LEFTBRACKET, vk::left_bracket},
    {SDL_SCANCODE_BACKSLASH, vk::backslash},
    {SDL_SCANCODE_NONUSHASH, vk::backslash},
    {SDL_SCANCODE_RIGHTBRACKET, vk::right_bracket},
    {SDL_SCANCODE_APOSTROPHE, vk::apostrophe},
    {SDL_SCANCODE_NONUSBACKSLASH, vk::angle_bracket},
};

}  // namespace

int Keyboard_CodeOf(const SDL_Keysym& key) {
    // What the layout prints on a key counts before its place, so that a menu can name it.
    if (key.sym >= SDLK_a && key.sym <= SDLK_z) return 'A' + (key.sym - SDLK_a);
    if (key.sym == SDLK_COMMA) return vk::comma;
    if (key.sym == SDLK_SEMICOLON) return vk::semicolon;

    for (const KeyRun& run : kKeys) {
        const int offset = key.scancode - run.first;
        if (offset >= 0 && offset < run.count) return run.code + offset;
    }
    return 0;
}

}  // namespace skl

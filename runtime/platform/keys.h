// Key codes. Games store them in their settings, so the numbers are fixed. Letters and digits have the codes
// of their upper-case ASCII characters.
#pragma once

namespace skl {

inline constexpr int kKeyCount = 256;

namespace vk {

enum Key : int {
    nokey = 0,
    anykey = 1,
    backspace = 8,
    tab = 9,
    enter = 13,
    shift = 16,
    control = 17,
    alt = 18,
    pause = 19,
    capslock = 20,
    escape = 27,
    space = 32,
    pageup = 33,
    pagedown = 34,
    end = 35,
    home = 36,
    left = 37,
    up = 38,
    right = 39,
    down = 40,
    printscreen = 44,
    insert = 45,
    del = 46,
    lsuper = 91,
    rsuper = 92,
    menu = 93,
    numpad0 = 96,  // to 105
    multiply = 106,
    add = 107,
    subtract = 109,
    decimal = 110,
    divide = 111,
    f1 = 112,  // to 135
    numlock = 144,
    scrolllock = 145,
    lshift = 160,
    rshift = 161,
    lcontrol = 162,
    rcontrol = 163,
    lalt = 164,
    ralt = 165,
    semicolon = 186,
    equals = 187,
    comma = 188,
    minus = 189,
    period = 190,
    slash = 191,
    grave = 192,
    left_bracket = 219,
    backslash = 220,
    right_bracket = 221,
    apostrophe = 222,
    angle_bracket = 226,
};

}  // namespace vk
}  // namespace skl

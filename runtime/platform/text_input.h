// Text input. While it is on, keys go to the desktop's input method first, which keeps those that it composes
// with: a game that is steered by letter keys would not get them. So it is on only while somebody asks for
// text.
#pragma once

struct SDL_Keysym;

namespace skl {

// Text input is on while one of these lives.
class TextInput {
public:
    TextInput();
    ~TextInput();
    TextInput(const TextInput&) = delete;
    TextInput& operator=(const TextInput&) = delete;
};

// SDL's video starts with text input on. Whoever starts it calls this.
void TextInput_Settle();

// What the key types by itself. 0 while text input is on and tells it, and where only the layout knows.
char32_t TextInput_CharacterOf(const SDL_Keysym& key);

}  // namespace skl

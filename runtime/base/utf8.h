// UTF-8 as scripts see it: a character's size follows from its first byte, malformed text is never an error,
// and no operation reads past the end.
#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <string_view>

namespace skl {

// The size in bytes of the character that starts at `position`, which must lie inside the text.
size_t utf8_char_size(std::string_view text, size_t position);

// Decodes the character at `position` and moves past it. Gives 0 at the end of the text.
char32_t utf8_next(std::string_view text, size_t& position);

size_t utf8_length(std::string_view text);
void utf8_append(std::string& text, char32_t character);

constexpr std::string_view without_byte_order_mark(std::string_view text) {
    constexpr std::string_view kMark = "\xEF\xBB\xBF";
    return text.starts_with(kMark) ? text.substr(kMark.size()) : text;
}

std::u32string utf8_decode(std::string_view text);
std::string utf8_encode(std::u32string_view characters);

struct CharacterRange {
    char32_t first;
    char32_t last;
};
bool in_ranges(char32_t character, std::span<const CharacterRange> ranges);

}  // namespace skl

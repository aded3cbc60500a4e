#include "runtime/base/utf8.h"

#include <algorithm>
#include <cstdint>

namespace skl {
namespace {

size_t announced_size(uint8_t lead) {
    if (lead < 0x80) return 1;
    if ((lead & 0xF8) == 0xF0) return 4;
    return lead & 0x20 ? 3 : 2;
}

}  // namespace

size_t utf8_char_size(std::string_view text, size_t position) {
    return std::min(announced_size(text[position]), text.size() - position);
}

char32_t utf8_next(std::string_view text, size_t& position) {
    if (position >= text.size()) return 0;
    const uint8_t lead = text[position++];
    const size_t size = announced_size(lead);
    if (size == 1) return lead;

    char32_t character = lead & (0x7F >> size);
    for (size_t i = 1; i < size; ++i) {
        character <<= 6;
        if (position < text.size()) character |= text[position++] & 0x3F;
    }
    return character;
}

size_t utf8_length(std::string_view text) {
    size_t length = 0;
    for (size_t position = 0; position < text.size(); position += utf8_char_size(text, position)) ++length;
    return length;
}

void utf8_append(std::string& text, char32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    const int trailing = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    const char32_t lead_bits = (character >> (6 * trailing)) & (0x3F >> trailing);
    text += static_cast<char>((0xFF80 >> trailing) | lead_bits);
    for (int i = trailing - 1; i >= 0; --i) text += static_cast<char>(0x80 | ((character >> (6 * i)) & 0x3F));
}

std::u32string utf8_decode(std::string_view text) {
    std::u32string characters;
    for (size_t position = 0; position < text.size();) characters += utf8_next(text, position);
    return characters;
}

std::string utf8_encode(std::u32string_view characters) {
    std::string text;
    for (const char32_t character : characters) utf8_append(text, character);
    return text;
}

bool in_ranges(char32_t character, std::span<const CharacterRange> ranges) {
    return std::any_of(ranges.begin(), ranges.end(), [character](CharacterRange range) {
        return character >= range.first && character <= range.last;
    });
}

}  // namespace skl

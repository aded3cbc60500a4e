#include "runtime/draw/line_breaking.h"

#include "runtime/base/utf8.h"
#include "runtime/core/reports/console.h"
#include "runtime/draw/fonts/font.h"

namespace skl {
namespace {

constexpr int kUnlimitedWidth = 10'000'000;

bool is_line_end(char32_t character) { return character == '\r' || character == '\n'; }

// The length of the part that fits, up to a line end. Leading spaces take no room.
size_t fitting_length(std::u32string_view text, int width, CFontSK& font) {
    size_t length = std::min(text.find_first_not_of(U' '), text.size());
    int64_t used = 0;
    while (length < text.size() && used < width && !is_line_end(text[length]))
        used += font.GlyphAdvance(text[length++]);
    return used > width ? length - 1 : length;
}

// Moves a break that would split a word back to the space before the word, or else to the word's end.
size_t between_words(std::u32string_view text, size_t length) {
    if (length == text.size() || Text_IsWhitespace(text[length])) return length;
    const size_t space = text.rfind(U' ', length);
    if (space != text.npos && space > 0) return space;
    return std::find_if(text.begin() + length, text.end(), Text_IsWhitespace) - text.begin();
}

std::u32string_view without_trailing_whitespace(std::u32string_view line) {
    while (!line.empty() && Text_IsWhitespace(line.back())) line.remove_suffix(1);
    return line;
}

}  // namespace

TStringList Text_SplitLines(std::string_view text, int width, CFontSK& font) {
    const bool limited = width >= 0 && width != kUnlimitedWidth;
    const std::u32string characters = utf8_decode(text);
    TStringList lines;
    for (std::u32string_view rest = characters; !rest.empty();) {
        size_t length =
            limited ? fitting_length(rest, width, font) : std::min(rest.find_first_of(U"\r\n"), rest.size());
        if (!limited || (length < rest.size() && is_line_end(rest[length]))) {
            lines.emplace_back(rest.substr(0, length));
        } else if (length == 0) {
            g_ReleaseConsole.Output("string \"%s\" with width %d - unable to fit\ncallstack - %s\n",
                                    std::string(text).c_str(), width, "");
            break;
        } else {
            length = between_words(rest, length);
            lines.emplace_back(without_trailing_whitespace(rest.substr(0, length)));
            // Spaces past the limit belong to this line when it ends after them.
            const size_t next = std::min(rest.find_first_not_of(U' ', length), rest.size());
            if (next == rest.size() || is_line_end(rest[next])) length = next;
        }
        rest.remove_prefix(length);
        const bool pair = rest.starts_with(U"\r\n") || rest.starts_with(U"\n\r");
        rest.remove_prefix(std::min<size_t>(pair ? 2 : 1, rest.size()));
    }
    return lines;
}

bool Text_IsWhitespace(char32_t character) {
    static constexpr CharacterRange kRanges[] = {
        {0, 0},           {0x09, 0x0D},     {0x20, 0x20},     {0x85, 0x85},
        {0x1680, 0x1680}, {0x180E, 0x180E}, {0x2000, 0x2006}, {0x2008, 0x200D},
        {0x2028, 0x2029}, {0x205F, 0x205F}, {0x3000, 0x3000},
    };
    return in_ranges(character, kRanges);
}

}  // namespace skl

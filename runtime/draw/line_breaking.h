// Cuts text into lines: at its line ends, and between words when it must fit a width.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace skl {

class CFontSK;

using TStringList = std::vector<std::u32string>;

// A negative width is no limit. CR LF and LF CR are one line end, and one at the very end starts no line. A
// word wider than the width gets a line of its own; a character wider than it ends the text with a message.
TStringList Text_SplitLines(std::string_view text, int width, CFontSK& font);

// Where a line may be broken; the no-break spaces are not.
bool Text_IsWhitespace(char32_t character);

}  // namespace skl

// The shortest text of a number, and the character classes that reading one needs.
#pragma once

#include <string>
#include <string_view>

namespace skl {

// The fewest digits that read back as the same number, or `digits` significant ones. Very large and very
// small numbers take the exponential form: "1e+21", "1.5e-7".
std::string Number_FormatShortest(double number, int digits = 0);

// What may stand around a number: spaces, separators, control and format characters.
bool Number_IsWhiteSpace(char32_t character);
std::string_view Number_SkipWhiteSpace(std::string_view text);

}  // namespace skl

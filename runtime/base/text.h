// Small operations on byte strings, independent of the locale.
#pragma once

#include <cstdarg>
#include <string>
#include <string_view>

#define SKL_PRINTF(format_index, first_argument) __attribute__((format(printf, format_index, first_argument)))

namespace skl {

std::string format(const char* pattern, ...) SKL_PRINTF(1, 2);
std::string vformat(const char* pattern, va_list arguments) SKL_PRINTF(1, 0);

constexpr bool is_digit(char c) { return c >= '0' && c <= '9'; }
constexpr char ascii_lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }
std::string ascii_lower(std::string_view text);
bool equals_ignoring_case(std::string_view a, std::string_view b);

// Without leading and trailing blanks, tabs and line ends.
std::string_view trimmed(std::string_view text);

}  // namespace skl

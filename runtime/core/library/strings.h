// The operations of scripts on text. Positions count characters from 1; unless a comment says otherwise, one
// below 1 means the first character and one beyond the end finds nothing.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace skl {

using Texts = std::span<const std::string>;

int String_Length(std::string_view text);
std::vector<std::string_view> String_Characters(std::string_view text);
std::string String_FromCharacter(char32_t character);   // empty for 0
int String_OrdAt(std::string_view text, int position);  // 0 just behind the end, then -1

std::string String_Copy(std::string_view text, int position, int count);
inline std::string String_CharAt(std::string_view text, int position) {
    return String_Copy(text, position, 1);
}
std::string String_Delete(std::string_view text, int position, int count);  // nothing below position 1
std::string String_Insert(std::string_view inserted, std::string_view text, int position);
std::string String_Replace(std::string_view text, std::string_view find, std::string_view replacement,
                           bool all);
std::string String_Repeat(std::string_view text, int count);
std::string String_Lower(std::string_view text);
std::string String_Upper(std::string_view text);
std::string String_Filter(std::string_view text, bool (*keep)(char first_byte));
std::string String_HashToNewline(std::string_view text);

// The position of the occurrence, or 0. Occurrences may overlap.
int String_Pos(std::string_view find, std::string_view text, int start = 1);
int String_LastPos(std::string_view find, std::string_view text, int start = INT32_MAX);
int String_Count(std::string_view find, std::string_view text);

// Of white space, or of any of a set of texts.
std::string_view String_TrimStart(std::string_view text);
std::string_view String_TrimEnd(std::string_view text);
std::string_view String_TrimStartOfSet(std::string_view text, Texts set);
std::string_view String_TrimEndOfSet(std::string_view text, Texts set);

std::vector<std::string_view> String_Split(std::string_view text, Texts delimiters, bool remove_empty = false,
                                           double most_splits = INT32_MAX);
std::string String_Join(std::string_view delimiter, Texts parts);

// Puts the values in place of {0}, {1} and so on. Other braces stay.
std::string String_SubstitutePlaceholders(std::string_view pattern, Texts values);

// Right-aligned, with at least `whole_places` before the point.
std::string String_Format(double number, int whole_places, int decimals);

}  // namespace skl

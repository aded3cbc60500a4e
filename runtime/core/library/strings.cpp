#include "runtime/core/library/strings.h"

#include <algorithm>
#include <charconv>
#include <locale>

#include "runtime/base/text.h"
#include "runtime/base/utf8.h"
#include "runtime/core/reports/memory.h"

namespace skl {
namespace {

constexpr uint64_t kLongestText = uint64_t{1} << 30;

bool can_allocate(uint64_t bytes) {
    if (bytes > kLongestText) MemoryManager_ReportFailure(bytes);
    return bytes <= kLongestText;
}

// The byte offset behind so many characters, or the end.
size_t skip_characters(std::string_view text, int64_t count, size_t offset = 0) {
    for (; count > 0 && offset < text.size(); --count) offset += utf8_char_size(text, offset);
    return offset;
}

size_t offset_of(std::string_view text, int position) { return skip_characters(text, int64_t{position} - 1); }

// Gives `found` the position of each occurrence until it answers false.
template <typename Found>
void for_each_occurrence(std::string_view find, std::string_view text, Found found) {
    int position = 1;
    for (; !text.empty(); text.remove_prefix(utf8_char_size(text, 0)), ++position) {
        if (text.starts_with(find) && !found(position)) return;
    }
}

bool UTF8_IsWhitespace(std::string_view text) {
    static constexpr CharacterRange kRanges[] = {
        {0x09, 0x0D},     {0x20, 0x20},     {0x85, 0x85},     {0xA0, 0xA0},
        {0x1680, 0x1680}, {0x180E, 0x180E}, {0x2000, 0x200D}, {0x2028, 0x2029},
        {0x202F, 0x202F}, {0x205F, 0x2060}, {0x3000, 0x3000}, {0xFEFF, 0xFEFF},
    };
    size_t offset = 0;
    return in_ranges(utf8_next(text, offset), kRanges);
}

// The size of the first text of the set that the text starts or ends with, or 0.
size_t prefix_size(std::string_view text, Texts set) {
    for (const std::string& prefix : set) {
        if (!prefix.empty() && text.starts_with(prefix)) return prefix.size();
    }
    return 0;
}

size_t suffix_size(std::string_view text, Texts set) {
    for (const std::string& suffix : set) {
        if (!suffix.empty() && text.ends_with(suffix)) return suffix.size();
    }
    return 0;
}

// The same on every machine, whatever the user's language.
const std::locale& unicode_locale() {
    static const std::locale locale = [] {
        try {
            return std::locale("C.UTF-8");
        } catch (const std::runtime_error&) {
            return std::locale::classic();
        }
    }();
    return locale;
}

std::string map_case(std::string_view text, wchar_t (*map)(wchar_t, const std::locale&)) {
    constexpr char32_t kLastMapped = 0xFFFF;
    std::u32string characters = utf8_decode(text);
    for (char32_t& character : characters) {
        if (character <= kLastMapped) character = map(static_cast<wchar_t>(character), unicode_locale());
    }
    return utf8_encode(characters);
}

}  // namespace

int String_Length(std::string_view text) {
    const auto starts_character = [](char byte) { return (byte & 0xC0) != 0x80; };
    return static_cast<int>(std::count_if(text.begin(), text.end(), starts_character));
}

std::vector<std::string_view> String_Characters(std::string_view text) {
    std::vector<std::string_view> characters;
    for (; !text.empty(); text.remove_prefix(characters.back().size())) {
        characters.push_back(text.substr(0, utf8_char_size(text, 0)));
    }
    return characters;
}

std::string String_FromCharacter(char32_t character) {
    std::string text;
    if (character != 0) utf8_append(text, character);
    return text;
}

int String_OrdAt(std::string_view text, int position) {
    if (position > String_Length(text) + 1) return -1;
    size_t offset = offset_of(text, position);
    return static_cast<int>(utf8_next(text, offset));
}

std::string String_Copy(std::string_view text, int position, int count) {
    text.remove_prefix(offset_of(text, position));
    return std::string(text.substr(0, skip_characters(text, count)));
}

std::string String_Delete(std::string_view text, int position, int count) {
    if (position < 1) return std::string(text);
    const size_t first = offset_of(text, position);
    return std::string(text).erase(first, skip_characters(text, count, first) - first);
}

std::string String_Insert(std::string_view inserted, std::string_view text, int position) {
    return std::string(text).insert(offset_of(text, position), inserted);
}

std::string String_Replace(std::string_view text, std::string_view find, std::string_view replacement,
                           bool all) {
    std::string replaced;
    for (size_t found = 0; !find.empty() && (found = text.find(find)) != text.npos;) {
        replaced.append(text.substr(0, found)).append(replacement);
        text.remove_prefix(found + find.size());
        if (!all) break;
    }
    return replaced.append(text);
}

std::string String_Repeat(std::string_view text, int count) {
    std::string repeated;
    if (count <= 0 || text.empty() || !can_allocate(text.size() * count)) return repeated;
    repeated.reserve(text.size() * count);
    for (int i = 0; i < count; ++i) repeated += text;
    return repeated;
}

std::string String_Lower(std::string_view text) { return map_case(text, std::tolower<wchar_t>); }
std::string String_Upper(std::string_view text) { return map_case(text, std::toupper<wchar_t>); }

std::string String_Filter(std::string_view text, bool (*keep)(char)) {
    std::string kept;
    for (const std::string_view character : String_Characters(text)) {
        if (keep(character.front())) kept += character;
    }
    return kept;
}

std::string String_HashToNewline(std::string_view text) {
    std::string converted;
    converted.reserve(text.size());
    for (const char byte : text) {
        if (byte != '#') {
            converted += byte;
        } else if (converted.ends_with('\\')) {
            converted.back() = '#';
        } else {
            converted += "\r\n";
        }
    }
    return converted;
}

int String_Pos(std::string_view find, std::string_view text, int start) {
    if (start < 0) return 0;
    if (find.empty() && start <= 1) return 1;
    int first = 0;
    for_each_occurrence(find, text, [&](int position) {
        if (position >= start) first = position;
        return first == 0;
    });
    return first;
}

int String_LastPos(std::string_view find, std::string_view text, int start) {
    int last = 0;
    for_each_occurrence(find, text, [&](int position) {
        if (position <= start) last = position;
        return position < start;
    });
    return last;
}

int String_Count(std::string_view find, std::string_view text) {
    int count = 0;
    for_each_occurrence(find, text, [&](int) { return ++count > 0; });
    return count;
}

std::string_view String_TrimStart(std::string_view text) {
    while (UTF8_IsWhitespace(text)) text.remove_prefix(utf8_char_size(text, 0));
    return text;
}

std::string_view String_TrimEnd(std::string_view text) {
    size_t kept = 0;
    for (size_t offset = 0; offset < text.size();) {
        const bool blank = UTF8_IsWhitespace(text.substr(offset));
        offset += utf8_char_size(text, offset);
        if (!blank) kept = offset;
    }
    return text.substr(0, kept);
}

std::string_view String_TrimStartOfSet(std::string_view text, Texts set) {
    while (const size_t size = prefix_size(text, set)) text.remove_prefix(size);
    return text;
}

std::string_view String_TrimEndOfSet(std::string_view text, Texts set) {
    while (const size_t size = suffix_size(text, set)) text.remove_suffix(size);
    return text;
}

std::vector<std::string_view> String_Split(std::string_view text, Texts delimiters, bool remove_empty,
                                           double most_splits) {
    std::vector<std::string_view> pieces;
    const auto add = [&](std::string_view piece) {
        if (!piece.empty() || !remove_empty) pieces.push_back(piece);
    };
    int splits = 0;
    for (size_t offset = 0; offset < text.size() && splits < most_splits;) {
        if (const size_t delimiter = prefix_size(text.substr(offset), delimiters)) {
            add(text.substr(0, offset));
            text.remove_prefix(offset + delimiter);
            offset = 0;
            ++splits;
        } else {
            offset += utf8_char_size(text, offset);
        }
    }
    add(text);
    return pieces;
}

std::string String_Join(std::string_view delimiter, Texts parts) {
    std::string joined;
    for (const std::string& part : parts) {
        if (&part != parts.data()) joined += delimiter;
        joined += part;
    }
    return joined;
}

std::string String_SubstitutePlaceholders(std::string_view pattern, Texts values) {
    std::string text;
    for (size_t brace = 0; (brace = pattern.find('{')) != pattern.npos;) {
        text += pattern.substr(0, brace);
        pattern.remove_prefix(brace);

        size_t index = values.size();
        std::from_chars(pattern.data() + 1, pattern.data() + pattern.size(), index);
        const std::string placeholder = format("{%zu}", index);
        const bool matches = index < values.size() && pattern.starts_with(placeholder);
        text += matches ? values[index] : "{";
        pattern.remove_prefix(matches ? placeholder.size() : 1);
    }
    return text.append(pattern);
}

std::string String_Format(double number, int whole_places, int decimals) {
    decimals = std::max(decimals, 0);
    const int64_t width = std::max(whole_places, 0) + (decimals > 0 ? int64_t{decimals} + 1 : 0);
    return can_allocate(width) ? format("%*.*f", static_cast<int>(width), decimals, number) : "";
}

}  // namespace skl

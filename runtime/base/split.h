// Taking a text apart field by field.
#pragma once

#include <algorithm>
#include <string_view>

namespace skl {

// Takes the text up to the first of the separators, or all of it, from the front. The separator is dropped.
inline std::string_view take_field(std::string_view& text, std::string_view separators) {
    const std::string_view field = text.substr(0, text.find_first_of(separators));
    text.remove_prefix(std::min(field.size() + 1, text.size()));
    return field;
}

}  // namespace skl

// JSON in two styles: objects and arrays as structs and script arrays, or as maps and lists.
//
// Numbers that JSON cannot hold travel as special strings. A cycle, and anything nested deeper than
// kJsonDeepest, is written as null; a deeper text does not parse.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runtime/core/values/value.h"

namespace skl {

inline constexpr int kJsonDeepest = 1000;

std::string Json_Stringify(const RValue& value, bool pretty = false);

// Nothing for a text that is not JSON. JSON's null becomes the null pointer.
std::optional<RValue> Json_ParseToValue(std::string_view text);

enum class JsonLayout { Compact, Spaced, Pretty };

// Nothing when there is no such map.
std::optional<std::string> Json_EncodeMap(int map, JsonLayout layout);

// The index of a new map, or -1 for a text that is no JSON object. Given an existing map, adds the members to
// it instead and gives -1.
int Json_DecodeToMap(std::string_view text, int into_map = -1);

// json_decode: any text that is no object becomes the entry "default" of the new map.
int Json_Decode(std::string_view text);

}  // namespace skl

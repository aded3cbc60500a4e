#include "runtime/skeletons/rig/json_node.h"

#include <json.h>

#include <algorithm>
#include <cfloat>

#include "runtime/base/bytes.h"
#include "runtime/base/numeric.h"
#include "runtime/base/text.h"

namespace skl::rig {

JsonNode JsonNode::parse(std::string_view text) {
    const std::unique_ptr<json_tokener, void (*)(json_tokener*)> tokener(json_tokener_new(),
                                                                         json_tokener_free);
    const int length = static_cast<int>(std::min<size_t>(text.size(), INT32_MAX));
    JsonNode root(text.empty() ? nullptr : json_tokener_parse_ex(tokener.get(), text.data(), length), "rig");
    if (!root) {
        const json_tokener_error error = json_tokener_get_error(tokener.get());
        const bool cut_off = error == json_tokener_continue || error == json_tokener_success;
        throw ReadError(
            format("invalid JSON: %s", cut_off ? "it ends early" : json_tokener_error_desc(error)));
    }
    root.document_.reset(root.value_, json_object_put);
    return root;
}

void JsonNode::fail(const std::string& complaint) const {
    throw ReadError(format("\"%s\" %s", key_, complaint.c_str()));
}

bool JsonNode::has_type(int type, const char* description) const {
    if (value_ && json_object_get_type(value_) != type) fail(format("is not %s", description));
    return value_ != nullptr;
}

bool JsonNode::is_text() const { return json_object_is_type(value_, json_type_string); }

JsonNode JsonNode::operator[](const char* key) const {
    return {has_type(json_type_object, "an object") ? json_object_object_get(value_, key) : nullptr, key};
}

std::vector<JsonNode> JsonNode::members() const {
    std::vector<JsonNode> all;
    if (!has_type(json_type_object, "an object")) return all;
    json_object_iter member;
    json_object_object_foreachC(value_, member) all.push_back({member.val, member.key});
    return all;
}

std::vector<JsonNode> JsonNode::items() const {
    std::vector<JsonNode> all;
    const size_t count = has_type(json_type_array, "an array") ? json_object_array_length(value_) : 0;
    for (size_t i = 0; i < count; ++i) all.push_back({json_object_array_get_idx(value_, i), key_});
    return all;
}

float JsonNode::number(float fallback) const {
    if (!json_object_is_type(value_, json_type_int) && !has_type(json_type_double, "a number"))
        return fallback;
    const double value = json_object_get_double(value_);
    if (!(std::abs(value) <= FLT_MAX)) fail("is out of range");
    return static_cast<float>(value);
}

int JsonNode::integer(int fallback) const {
    if (json_object_is_type(value_, json_type_int)) return json_object_get_int(value_);
    return value_ ? to_int(number()) : fallback;
}

bool JsonNode::boolean(bool fallback) const {
    return has_type(json_type_boolean, "true or false") ? json_object_get_boolean(value_) : fallback;
}

std::string JsonNode::text(std::string_view fallback) const {
    return std::string(has_type(json_type_string, "a text") ? json_object_get_string(value_) : fallback);
}

std::vector<float> JsonNode::numbers() const {
    std::vector<float> all;
    for (const JsonNode& item : items()) all.push_back(item.number());
    return all;
}

int JsonNode::place_among(std::initializer_list<std::string_view> names) const {
    const std::string word = text();
    const auto found =
        std::ranges::find_if(names, [&](std::string_view name) { return equals_ignoring_case(name, word); });
    if (found == names.end()) fail("cannot be " + word);
    return static_cast<int>(found - names.begin());
}

}  // namespace skl::rig

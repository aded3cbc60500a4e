// A checked view of parsed JSON, for the readers of rigs. An absent node gives fallbacks and has no items;
// one of the wrong type throws ReadError.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct json_object;

namespace skl::rig {

class JsonNode {
public:
    // The nodes below this one are valid for as long as it exists.
    static JsonNode parse(std::string_view text);

    explicit operator bool() const { return value_ != nullptr; }
    bool is_text() const;

    // Its name in its object; an item has that of its array.
    const char* key() const { return key_; }
    JsonNode operator[](const char* key) const;
    std::vector<JsonNode> members() const;
    std::vector<JsonNode> items() const;

    float number(float fallback = 0) const;  // finite
    int integer(int fallback = 0) const;
    bool boolean(bool fallback = false) const;
    std::string text(std::string_view fallback = "") const;
    std::vector<float> numbers() const;

    // The enumerator at the place of the text among the names.
    template <typename Enum>
    Enum choice(std::initializer_list<std::string_view> names, Enum fallback) const {
        return *this ? static_cast<Enum>(place_among(names)) : fallback;
    }

    [[noreturn]] void fail(const std::string& complaint) const;

private:
    JsonNode(json_object* value, const char* key) : value_(value), key_(key) {}

    bool has_type(int type, const char* description) const;
    int place_among(std::initializer_list<std::string_view> names) const;

    json_object* value_;
    const char* key_;
    std::shared_ptr<json_object> document_;  // only in the root
};

}  // namespace skl::rig

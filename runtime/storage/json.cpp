#include "runtime/storage/json.h"

#include <json.h>

#include <cinttypes>
#include <limits>

#include "runtime/base/numeric.h"
#include "runtime/base/scope.h"
#include "runtime/base/text.h"
#include "runtime/base/utf8.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/variables.h"
#include "runtime/storage/ds/list.h"
#include "runtime/storage/ds/map.h"

namespace skl {
namespace {

constexpr std::string_view kNaN = "@@nan$$";
constexpr std::string_view kInfinity = "@@infinity$$";
constexpr std::string_view kMinusInfinity = "@@-infinity$$";
constexpr std::string_view kInt64Start = "@i64@";
constexpr std::string_view kInt64End = "$i64$";

// To the library, JSON's null is the null pointer.
struct JsonRelease {
    void operator()(json_object* node) const { json_object_put(node); }
};
using Json = std::unique_ptr<json_object, JsonRelease>;

Json from_text(std::string_view text) {
    return Json(json_object_new_string_len(text.data(), static_cast<int>(text.size())));
}

Json from_real(double real) {
    if (std::isnan(real)) return from_text(kNaN);
    if (std::isinf(real)) return from_text(real > 0 ? kInfinity : kMinusInfinity);
    return Json(json_object_new_double(real));
}

Json from_int64(int64_t number) {
    if (number > INT32_MIN && number < INT32_MAX) return Json(json_object_new_int64(number));
    const auto real = static_cast<double>(number);
    if (number != INT64_MAX && to_int<int64_t>(real) == number) return from_real(real);
    return from_text(format("@i64@%" PRIx64 "$i64$", static_cast<uint64_t>(number)));
}

class Encoder {
public:
    Json from_value(const RValue& value) {
        if (value.marks() && value.is_number()) {
            const int index = RValue_ToInt32(value);
            if (value.marks() & kMapMark) return nested(DS_Map_Get(index));
            return nested(DS_Table<CDS_List>().Find(index));
        }
        switch (value.kind()) {
            case Kind::Real: return from_real(value.real());
            case Kind::Int32:
            case Kind::Ref: return Json(json_object_new_int64(value.integer()));
            case Kind::Int64: return from_int64(value.integer());
            case Kind::Bool: return Json(json_object_new_boolean(value.real() != 0));
            case Kind::String: return from_text(value.text());
            case Kind::Pointer: return value.address() ? from_text(format("%p", value.address())) : nullptr;
            case Kind::Array: return nested(value.array());
            case Kind::Object: return nested(value.object());
            default: return nullptr;
        }
    }

private:
    template <typename Container>
    Json nested(const Container* container) {
        if (!container || open_.size() == kJsonDeepest || std::ranges::count(open_, container) > 0)
            return nullptr;
        open_.push_back(container);
        const ScopeExit close([this] { open_.pop_back(); });
        return contents(*container);
    }

    Json contents(const RefDynamicArrayOfRValue& array) { return from_items(array.items); }
    // A copy: it may hold maps, and printing the key of one may run a script that changes the list.
    Json contents(const CDS_List& list) {
        return from_items(std::vector(list.Items().begin(), list.Items().end()));
    }

    Json from_items(std::span<const RValue> items) {
        Json array(json_object_new_array());
        for (const RValue& item : items) json_object_array_add(array.get(), from_value(item).release());
        return array;
    }

    Json contents(const CDS_Map& map) {
        Json object(json_object_new_object());
        for (const DS_MapEntry& entry : map.CopyEntries()) {
            const std::string name = RValue_ToText(entry.key);
            json_object_object_add(object.get(), name.c_str(), from_value(entry.value).release());
        }
        return object;
    }

    // Inherited members too, unless a nearer one hides them; no methods.
    Json contents(const ZVObjectBase& source) {
        Json object(json_object_new_object());
        for (const ZVObjectBase* holder = &source; holder; holder = holder->prototype) {
            for (const Member& member : holder->members) {
                if (source.LookupVar(member.slot) != &member.value || CScriptRef::From(member.value))
                    continue;
                json_object_object_add(object.get(), Code_Variable_NameOf(member.slot),
                                       from_value(member.value).release());
            }
        }
        return object;
    }

    std::vector<const void*> open_;
};

std::string to_text(const RValue& value, JsonLayout layout) {
    static constexpr int kFlags[] = {JSON_C_TO_STRING_PLAIN, JSON_C_TO_STRING_SPACED,
                                     JSON_C_TO_STRING_PRETTY};
    const std::scoped_lock lock(g_DsMutex);
    const Json root = Encoder().from_value(value);
    const char* text = json_object_to_json_string_ext(root.get(), kFlags[static_cast<int>(layout)]);
    return text ? text : "";
}

std::optional<Json> parse(std::string_view text) {
    // The tokener learns from the NUL that a number at the end is complete.
    const std::string terminated(text);
    const std::unique_ptr<json_tokener, void (*)(json_tokener*)> tokener(
        json_tokener_new_ex(kJsonDeepest + 1), json_tokener_free);
    Json root(json_tokener_parse_ex(tokener.get(), terminated.c_str(), -1));
    if (json_tokener_get_error(tokener.get()) != json_tokener_success) return std::nullopt;
    return root;
}

template <typename Visit>
void for_each_member(json_object* object, Visit visit) {
    const json_object_iterator end = json_object_iter_end(object);
    for (json_object_iterator at = json_object_iter_begin(object); !json_object_iter_equal(&at, &end);
         json_object_iter_next(&at)) {
        visit(json_object_iter_peek_name(&at), json_object_iter_peek_value(&at));
    }
}

template <typename Visit>
void for_each_item(json_object* array, Visit visit) {
    for (size_t i = 0; i < json_object_array_length(array); ++i) visit(json_object_array_get_idx(array, i));
}

RValue string_or_token(const char* characters) {
    using Limits = std::numeric_limits<double>;
    const std::string_view text = characters;
    if (text == kNaN) return Limits::quiet_NaN();
    if (text == kInfinity) return Limits::infinity();
    if (text == kMinusInfinity) return -Limits::infinity();
    if (text.size() > kInt64Start.size() + kInt64End.size() && text.starts_with(kInt64Start) &&
        text.ends_with(kInt64End)) {
        return RValue::int64(
            static_cast<int64_t>(std::strtoull(characters + kInt64Start.size(), nullptr, 16)));
    }
    return text;
}

RValue scalar_value(json_object* node) {
    if (!node) return RValue::pointer(nullptr);
    if (json_object_is_type(node, json_type_string)) return string_or_token(json_object_get_string(node));
    return json_object_get_double(node);
}

RValue script_value(json_object* node) {
    if (json_object_is_type(node, json_type_object)) {
        ZVObjectBase* object = Struct_Create();
        object->class_name = "___struct___";
        for_each_member(node, [&](const char* name, json_object* member) {
            object->SetMember(name, script_value(member));
        });
        return object;
    }
    if (json_object_is_type(node, json_type_array)) {
        std::vector<RValue> items;
        for_each_item(node, [&](json_object* item) { items.push_back(script_value(item)); });
        return RValue_MakeArray(std::move(items));
    }
    if (json_object_is_type(node, json_type_int)) {
        const int64_t number = json_object_get_int64(node);
        if (number > INT32_MAX || number < -INT32_MAX) return RValue::int64(number);
    }
    return scalar_value(node);
}

void fill_map(json_object* object, CDS_Map& map);

RValue structure_value(json_object* node) {
    if (json_object_is_type(node, json_type_object)) {
        const int index = DS_Map_CreateWithPairs();
        fill_map(node, *DS_Map_Get(index));
        return DS_WithMarks(index, kMapMark);
    }
    if (json_object_is_type(node, json_type_array)) {
        const int index = DS_List_CreateIndex();
        CDS_List& list = *DS_List_Get(index);
        for_each_item(
            node, [&](json_object* item) { list.Add(item ? structure_value(item) : RValue::undefined()); });
        return DS_WithMarks(index, kListMark);
    }
    return scalar_value(node);
}

void fill_map(json_object* object, CDS_Map& map) {
    for_each_member(object, [&](const char* name, json_object* member) {
        if (!map.FindText(name)) map.Add(name, structure_value(member));
    });
}

std::string as_default_member(std::string_view json) { return "{ \"default\" : " + std::string(json) + " }"; }
std::string in_quotes(std::string_view text) { return "\"" + std::string(text) + "\""; }

}  // namespace

std::string Json_Stringify(const RValue& value, bool pretty) {
    return to_text(value, pretty ? JsonLayout::Pretty : JsonLayout::Compact);
}

std::optional<RValue> Json_ParseToValue(std::string_view text) {
    const std::optional<Json> root = parse(text);
    return root ? std::optional(script_value(root->get())) : std::nullopt;
}

std::optional<std::string> Json_EncodeMap(int map, JsonLayout layout) {
    return DS_Map_Get(map) ? std::optional(to_text(DS_WithMarks(map, kMapMark), layout)) : std::nullopt;
}

int Json_DecodeToMap(std::string_view text, int into_map) {
    const std::optional<Json> root = parse(text);
    if (!root || !json_object_is_type(root->get(), json_type_object)) return -1;
    if (into_map < 0) return RValue_ToInt32(structure_value(root->get()));
    if (CDS_Map* map = DS_Map_Get(into_map)) fill_map(root->get(), *map);
    return -1;
}

int Json_Decode(std::string_view text) {
    text = without_byte_order_mark(text);
    const std::string_view bare = trimmed(text);
    std::string object(text);
    if (!bare.starts_with('{') || !bare.ends_with('}')) {
        object = as_default_member(bare.starts_with('[') && bare.ends_with(']') ? object : in_quotes(text));
    }
    const int map = Json_DecodeToMap(object);
    return map >= 0 ? map : Json_DecodeToMap(as_default_member(in_quotes(object)));
}

}  // namespace skl

// The parts from which the property tables of this folder are made.
//
// A table is written with plain functions of the class, such as `RValue get_x(CTrack&)`; `reads` and `writes`
// turn one, or a field, into an accessor.
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/property.h"

namespace skl::accessors {

inline constexpr int kNone = -1;

inline RValue object_or_none(ZVObjectBase* object) { return object ? RValue(object) : RValue(kNone); }

template <typename Owner, typename Field>
Owner& owner_of(Field Owner::*);
template <typename Owner, typename Result, typename... Rest>
Owner& owner_of(Result (*)(Owner&, Rest...));

template <auto Accessor>
auto& self_for(ZVObjectBase& self) {
    return static_cast<decltype(owner_of(Accessor))>(self);
}

template <typename Field>
RValue to_value(const Field& field) {
    if constexpr (std::is_enum_v<Field>) {
        return static_cast<int>(field);
    } else if constexpr (std::is_pointer_v<Field>) {
        return object_or_none(field);
    } else {
        return field;
    }
}

template <typename Field>
Field from_value(const RValue& value) {
    if constexpr (std::is_same_v<Field, bool>) {
        return RValue_ToBool(value);
    } else if constexpr (std::is_same_v<Field, float>) {
        return static_cast<float>(RValue_ToReal(value));
    } else if constexpr (std::is_same_v<Field, std::string>) {
        return RValue_ToText(value);
    } else {
        return Field{RValue_ToInt32(value)};
    }
}

// For a property that takes no index.
template <auto Getter>
RValue reads(ZVObjectBase& self, int index) {
    if (!Property_HasNoIndex(index)) return RValue::undefined();
    return to_value(std::invoke(Getter, self_for<Getter>(self)));
}

template <auto Setter>
void writes(ZVObjectBase& self, const RValue& value, int index) {
    if (!Property_HasNoIndex(index)) return;
    if constexpr (std::is_member_pointer_v<decltype(Setter)>) {
        auto& field = self_for<Setter>(self).*Setter;
        field = from_value<std::remove_reference_t<decltype(field)>>(value);
    } else {
        Setter(self_for<Setter>(self), value);
    }
}

// For functions that deal with the index themselves.
template <auto Getter>
RValue reads_at(ZVObjectBase& self, int index) {
    return Getter(self_for<Getter>(self), index);
}

template <auto Setter>
void writes_at(ZVObjectBase& self, const RValue& value, int index) {
    Setter(self_for<Setter>(self), value, index);
}

template <auto Field>
constexpr PropertyRow field(const char* name) {
    return {name, reads<Field>, writes<Field>};
}

// A negative number is stored as 0.
template <auto Field>
constexpr PropertyRow field_from_zero(const char* name) {
    return {name, reads<Field>, [](ZVObjectBase& self, const RValue& value, int index) {
                if (Property_HasNoIndex(index))
                    self_for<Field>(self).*Field = std::max(0.0f, from_value<float>(value));
            }};
}

// Scripts get a colour as alpha, red, green and blue.
inline constexpr int kColourParts = 4;
inline std::array<float, kColourParts> alpha_first(const std::array<float, kColourParts>& rgba) {
    return {rgba[3], rgba[0], rgba[1], rgba[2]};
}

// The classes differ in how they word an index that is out of range.
inline constexpr const char* kWritingIndex = "Trying to access index %d from an array with %zu elements";
inline constexpr const char* kReadingEntry = "Trying to access entry %d in an array with %zu elements";

// A new array of the items, or the one at the index.
template <typename Items>
RValue list_or_item(const Items& items, int index, const char* wording = kReadingIndex) {
    if (index == kNoIndex) return RValue_MakeArray({items.begin(), items.end()});
    return Property_CheckIndex(index, items.size(), wording) ? RValue(items[index]) : RValue::undefined();
}

template <auto Field, const char* const& kWording = kReadingIndex>
RValue reads_list(ZVObjectBase& self, int index) {
    return list_or_item(self_for<Field>(self).*Field, index, kWording);
}

inline bool is_whole_list(int index, const char* property) {
    if (index != kNoIndex)
        Error_Raise("Can't currently set an individual element of the %s property", property);
    return index == kNoIndex;
}

// What is assigned to a list. Null, without an error, for a value that is no array.
inline const std::vector<RValue>* assigned_items(const RValue& value, int index, const char* property) {
    return is_whole_list(index, property) && value.is_array() ? &value.array()->items : nullptr;
}

inline void raise_bad_entry(size_t entry, const char* property, const char* expected) {
    Error_Raise("Entry %zu in array passed to %s property is not %s", entry, property, expected);
}

// Nothing unless every item is of the class.
template <typename Class>
std::optional<std::vector<Class*>> assigned_objects(const RValue& value, int index, const char* property,
                                                    const char* expected) {
    const std::vector<RValue>* items = assigned_items(value, index, property);
    if (!items) return std::nullopt;
    std::vector<Class*> objects;
    for (const RValue& item : *items) {
        if (!item.as<Class>()) {
            raise_bad_entry(objects.size(), property, expected);
            return std::nullopt;
        }
        objects.push_back(item.as<Class>());
    }
    return objects;
}

}  // namespace skl::accessors

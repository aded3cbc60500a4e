// The properties through which scripts read and change nine-slice settings.
#include "runtime/sprites/nine_slice.h"

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/property.h"

namespace skl {
namespace {

constexpr int kModeCount = std::tuple_size_v<decltype(NineSliceSettings::tilemode)>;

CNineSliceData& slices(ZVObjectBase& self) { return static_cast<CNineSliceData&>(self); }

template <auto field>
RValue get_field(ZVObjectBase& self, int index) {
    return Property_HasNoIndex(index) ? RValue(slices(self).*field) : RValue::undefined();
}

template <auto field>
void set_size(ZVObjectBase& self, const RValue& value, int index) {
    if (!Property_HasNoIndex(index)) return;
    slices(self).*field = RValue_ToInt32(value);
    slices(self).InvalidateCache();
}

void set_enabled(ZVObjectBase& self, const RValue& value, int index) {
    if (Property_HasNoIndex(index)) slices(self).enabled = RValue_ToBool(value);
}

RValue get_tilemode(ZVObjectBase& self, int index) {
    const auto& modes = slices(self).tilemode;
    if (index != kNoIndex)
        return Property_CheckIndex(index, kModeCount) ? static_cast<int>(modes[index]) : RValue::undefined();
    std::vector<RValue> numbers;
    for (const TileMode mode : modes) numbers.emplace_back(static_cast<int>(mode));
    return RValue_MakeArray(std::move(numbers));
}

TileMode checked_mode(int number) {
    const auto mode = static_cast<TileMode>(number);
    if (mode >= TileMode::Stretch && mode <= TileMode::Hide) return mode;
    g_DebugConsole.Output(
        "Invalid mode (%d) passed to tilemode property in nineslice, defaulting to stretch mode\n", number);
    return TileMode::Stretch;
}

void set_tilemode(ZVObjectBase& self, const RValue& value, int index) {
    auto& modes = slices(self).tilemode;
    slices(self).InvalidateCache();
    if (index != kNoIndex) {
        if (Property_CheckIndex(index, kModeCount))
            modes[index] = static_cast<TileMode>(RValue_ToInt32(value));
        return;
    }
    const RefDynamicArrayOfRValue* array = value.array();
    if (!array) return;
    if (array->GetLength() < kModeCount) {
        Error_Raise("Array passed to tilemode property is too small - should have %d elements", kModeCount);
        return;
    }
    const std::vector<RValue> items = array->items;  // converting one may change the array
    for (int part = 0; part < kModeCount; ++part) modes[part] = checked_mode(RValue_ToInt32(items[part]));
}

constexpr PropertyRow kProperties[] = {
    {"left", get_field<&NineSliceSettings::left>, set_size<&NineSliceSettings::left>},
    {"top", get_field<&NineSliceSettings::top>, set_size<&NineSliceSettings::top>},
    {"right", get_field<&NineSliceSettings::right>, set_size<&NineSliceSettings::right>},
    {"bottom", get_field<&NineSliceSettings::bottom>, set_size<&NineSliceSettings::bottom>},
    {"enabled", get_field<&NineSliceSettings::enabled>, set_enabled},
    {"tilemode", get_tilemode, set_tilemode},
};

constexpr NativeClass kClass = {"NineSlice", "NineSlicePrototype", kProperties};

}  // namespace

CNineSliceData::CNineSliceData(const NineSliceSettings& settings)
    : ZVObjectBase(kKind), NineSliceSettings(settings) {
    SetupPrototype(kClass);
}

}  // namespace skl

// A mapping's text form, and reading a pad through it.
#include "runtime/input/gamepad_mapping.h"

#include <algorithm>
#include <charconv>
#include <span>

#include "runtime/base/split.h"
#include "runtime/core/reports/console.h"

namespace skl {
namespace {

using Kind = MappingEntry::Kind;
using Half = MappingEntry::Half;

constexpr std::array<std::string_view, kTargetCount> kTargetNames = {"a",
                                                                     "b",
                                                                     "x",
                                                                     "y",
                                                                     "leftshoulder",
                                                                     "rightshoulder",
                                                                     "lefttrigger",
                                                                     "righttrigger",
                                                                     "guide",
                                                                     "start",
                                                                     "leftstick",
                                                                     "rightstick",
                                                                     "dpup",
                                                                     "dpdown",
                                                                     "dpleft",
                                                                     "dpright",
                                                                     "leftx",
                                                                     "+leftx",
                                                                     "-leftx",
                                                                     "lefty",
                                                                     "+lefty",
                                                                     "-lefty",
                                                                     "rightx",
                                                                     "+rightx",
                                                                     "-rightx",
                                                                     "righty",
                                                                     "+righty",
                                                                     "-righty",
                                                                     "back"};
constexpr std::array<std::string_view, 4> kPlatformNames = {"Windows", "Mac OS X", "linux", "android"};

// -1 when it is none of them.
int position_of(std::span<const std::string_view> names, std::string_view name) {
    const auto found =
        std::ranges::find_if(names, [&](auto each) { return equals_ignoring_case(each, name); });
    return found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

int leading_number(std::string_view text) {
    int number = 0;
    const std::errc error = std::from_chars(text.data(), text.data() + text.size(), number).ec;
    return error == std::errc::result_out_of_range ? -1 : number;
}

void parse_binding(MappingEntry& entry, std::string_view value) {
    entry.half = value.starts_with('+')   ? Half::Positive
                 : value.starts_with('-') ? Half::Negative
                                          : Half::Both;
    std::string_view input = value.substr(entry.half != Half::Both);
    const size_t letter = input.empty() ? input.npos : std::string_view("abh").find(input[0]);
    if (letter == input.npos) {
        g_ReleaseConsole.Output("Unable to parse gamepad mapping value - %s", std::string(value).c_str());
        return;
    }
    entry.kind = std::array{Kind::Axis, Kind::Button, Kind::Hat}[letter];
    entry.inverted = entry.kind == Kind::Axis && input.ends_with('~');
    entry.index = leading_number(take_field(input, ".").substr(1));
    if (entry.kind == Kind::Hat) entry.hat_mask = leading_number(input);
}

bool is_stick(int target) { return target >= kTargetLeftX && target < kTargetBack; }

// What a target's value spans: buttons and positive halves 0 to 1, negative halves -1 to 0.
Half half_of(int target) {
    constexpr Half kHalves[] = {Half::Both, Half::Positive, Half::Negative};
    return is_stick(target) ? kHalves[(target - kTargetLeftX) % 3] : Half::Positive;
}

// A share, from 0 to 1, of the target's span.
float spread(float share, Half output) {
    if (output == Half::Both) return 2 * share - 1;
    return output == Half::Positive ? share : share - 1;
}

std::optional<float> axis_value(const MappingEntry& entry, float axis, Half output) {
    if (entry.inverted) axis = -axis;
    if (entry.half == Half::Both) return output == Half::Both ? axis : spread((axis + 1) / 2, output);
    if (entry.half == Half::Positive) return axis >= 0 ? std::optional(spread(axis, output)) : std::nullopt;
    if (axis > 0) return std::nullopt;
    return output == Half::Positive ? 0 - axis : spread(axis + 1, output);
}

// Nothing when the entry has no say, so that the next one is asked.
std::optional<float> entry_value(const MappingEntry& entry, Half output, const PadValues& raw) {
    const size_t index = static_cast<size_t>(entry.index);
    if (entry.kind == Kind::Axis && index < raw.axes.size())
        return axis_value(entry, raw.axes[index], output);

    float pressed = 0;
    if (entry.kind == Kind::Button && index < raw.buttons.size()) {
        pressed = raw.buttons[index];
    } else if (entry.kind == Kind::Hat && index < raw.hats.size()) {
        pressed = (raw.hats[index] & entry.hat_mask) != 0;
    } else {
        return std::nullopt;
    }
    if (output == Half::Both) return spread(pressed, output);
    if (pressed == 0) return std::nullopt;
    return output == Half::Positive ? pressed : -pressed;
}

void append_unused(const GamepadMapping& mapping, Kind kind, const std::vector<float>& raw,
                   std::vector<float>& mapped) {
    for (int index = 0; index < std::ssize(raw); ++index) {
        const auto uses = [&](const MappingEntry& entry) {
            return entry.kind == kind && entry.index == index;
        };
        if (std::ranges::none_of(mapping.entries, uses)) mapped.push_back(raw[index]);
    }
}

}  // namespace

std::shared_ptr<const GamepadMapping> GamepadMapping_Parse(std::string_view text) {
    if (std::ranges::count(text, ',') < 2) return nullptr;
    auto mapping = std::make_shared<GamepadMapping>();
    mapping->guid = take_field(text, ",");
    mapping->name = take_field(text, ",");
    while (true) {
        std::string_view value = take_field(text, ",");
        if (value.find(':') == value.npos) return mapping;
        const std::string_view key = take_field(value, ":");
        if (equals_ignoring_case(key, "platform")) {
            mapping->platform = GamepadMapping::Platform{std::max(position_of(kPlatformNames, value), 0)};
            mapping->names_platform = true;
        } else if (const int target = position_of(kTargetNames, key); target >= 0 && !value.empty()) {
            parse_binding(mapping->entries[target], value);
        }
    }
}

std::string GamepadMapping_ToString(const GamepadMapping& mapping) {
    std::string text = mapping.guid + "," + mapping.name + ",platform:";
    text.append(kPlatformNames[static_cast<int>(mapping.platform)]).append(",");
    for (int target = 0; target < kTargetCount; ++target) {
        const MappingEntry& entry = mapping.entries[target];
        if (entry.kind == Kind::None) continue;
        text += kTargetNames[target];
        text += entry.kind == Kind::Hat ? format(":h%d.%d,", entry.index, entry.hat_mask)
                                        : format(":%c%d,", entry.kind == Kind::Axis ? 'a' : 'b', entry.index);
    }
    return text;
}

float getMappedPadValueForMappingInput(const GamepadMapping& mapping, int target, const PadValues& raw) {
    const auto value_of = [&](int each) { return entry_value(mapping.entries.at(each), half_of(each), raw); };
    if (half_of(target) == Half::Both) {
        for (const int half : {target + 1, target + 2}) {
            if (const std::optional<float> value = value_of(half)) return *value;
        }
    }
    return value_of(target).value_or(0);
}

void GamepadMapping_Apply(const GamepadMapping& mapping, const PadValues& raw, PadValues& mapped) {
    mapped.buttons.clear();
    mapped.axes.clear();
    for (int target = 0; target < kTargetCount; ++target) {
        if (is_stick(target) && half_of(target) != Half::Both) continue;
        (is_stick(target) ? mapped.axes : mapped.buttons)
            .push_back(getMappedPadValueForMappingInput(mapping, target, raw));
    }
    append_unused(mapping, Kind::Button, raw.buttons, mapped.buttons);
    append_unused(mapping, Kind::Axis, raw.axes, mapped.axes);
}

}  // namespace skl

#include "runtime/core/values/convert.h"

#include <charconv>
#include <cstdlib>

#include "runtime/base/number_text.h"
#include "runtime/base/numeric.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/reports/error.h"

namespace skl {
namespace {

// How one conversion words its errors.
struct Target {
    const char* tag;
    const char* noun;
};
constexpr Target kReal{"REAL", "number"};
constexpr Target kInt32{"I32", "integer"};
constexpr Target kInt64{"I64", "int64"};
constexpr Target kBool{"BOOL", "bool"};

int64_t address_of(const RValue& value) { return reinterpret_cast<intptr_t>(value.address()); }

// By value: the object's functions may change the array or list that the value lies in.
RValue primitive_of(RValue object) {
    const std::optional<RValue> own = RValue_ToPrimitive(object);
    return own ? *own : RValue_ToText(object);
}

double to_number(const RValue& value, const Target& target) {
    if (value.is_number()) return value.number();
    switch (value.kind()) {
        case Kind::Pointer: return static_cast<double>(address_of(value));
        case Kind::Object: return to_number(primitive_of(value), target);
        case Kind::String:
            if (const std::optional<double> number = Text_ParseNumber(value.text())) return *number;
            Error_Raise("unable to convert string \"%s\" to %s", value.text().c_str(), target.noun);
            return 0;
        default:
            Error_Raise("%s argument is %s", target.tag, value.is_unset() ? "unset" : RValue_KindName(value));
            return 0;
    }
}

struct ParsedNumber {
    std::optional<double> number;
    std::string_view rest;  // what follows it
};

ParsedNumber parse_number(std::string_view text) {
    text = Number_SkipWhiteSpace(text);
    // The process stays in the "C" locale, so the decimal mark is the point.
    const std::string terminated(text);
    const size_t first = terminated.find_first_not_of("+-.");
    if (first == std::string::npos || !is_digit(terminated[first])) return {};

    char* end = nullptr;
    const double number = std::strtod(terminated.c_str(), &end);
    return end == terminated.c_str() ? ParsedNumber{}
                                     : ParsedNumber{number, text.substr(end - terminated.c_str())};
}

}  // namespace

double RValue_ToRealSlow(const RValue& value) { return to_number(value, kReal); }

int32_t RValue_ToRounded(const RValue& value) { return round_to_int(RValue_ToReal(value)); }

int32_t RValue_ToInt32(const RValue& value) {
    if (value.is_integer()) return static_cast<int32_t>(value.integer());
    if (value.kind() == Kind::Pointer) return static_cast<int32_t>(address_of(value));
    const double number = value.is_real() ? value.real() : to_number(value, kInt32);
    return number < 2147483648.0 ? to_int(number) : INT32_MIN;
}

int64_t RValue_ToInt64(const RValue& value) {
    if (value.is_integer()) return value.integer();
    if (value.kind() == Kind::Pointer) return address_of(value);
    if (value.is_string()) {
        // A double would lose the low digits of a long whole number.
        const std::string_view digits = trimmed(value.text());
        int64_t whole = 0;
        const auto [end, error] = std::from_chars(digits.begin(), digits.end(), whole);
        if (error == std::errc{} && end == digits.end()) return whole;
    }
    return to_int<int64_t>(to_number(value, kInt64));
}

bool RValue_ToBool(const RValue& value) {
    if (value.is_number()) return value.number() > 0.5;
    switch (value.kind()) {
        case Kind::Undefined:
        case Kind::Null: return false;
        case Kind::Pointer:
        case Kind::Object: return value.address() != nullptr;
        case Kind::String:
            if (value.text() == "true") return true;
            if (value.text() == "false") return false;
            [[fallthrough]];
        default: return to_number(value, kBool) > 0.5;
    }
}

std::optional<RValue> RValue_ToPrimitive(const RValue& value) {
    ZVObjectBase* const object = value.object();
    if (!object) return std::nullopt;
    for (const char* name : {"valueOf", "toString"}) {
        RValue result;
        if (Method_TryCallOnSelf(object, result, object->GetMember(name)) && !result.is_object())
            return result;
    }
    return std::nullopt;
}

const void* RValue_ToPtr(const RValue& value) {
    if (value.kind() == Kind::Pointer || value.is_object()) return value.address();
    return reinterpret_cast<const void*>(RValue_ToInt64(value));
}

std::optional<double> Text_ParseNumber(std::string_view text) { return parse_number(text).number; }

std::optional<double> Text_ParseNumeric(std::string_view text) {
    const ParsedNumber parsed = parse_number(text);
    return Number_SkipWhiteSpace(parsed.rest).empty() ? parsed.number : std::nullopt;
}

std::string Value_ToScriptText(const RValue& value) {
    if (value.kind() == Kind::Bool) return RValue_ToBool(value) ? "true" : "false";
    if (!value.is_real()) return RValue_ToText(value);
    return value.real() == 0 ? "0" : Number_FormatShortest(value.real());
}

}  // namespace skl

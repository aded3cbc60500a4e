// Conversions of values. One that is not possible raises a script error, and gives zero if errors are quiet.
#pragma once

#include <optional>
#include <string>

#include "runtime/core/values/value.h"

namespace skl {

double RValue_ToRealSlow(const RValue& value);
inline double RValue_ToReal(const RValue& value) {
    return value.is_real() ? value.real() : RValue_ToRealSlow(value);
}

// Reals are truncated, and give INT32_MIN when they do not fit; integers give their low 32 bits.
int32_t RValue_ToInt32(const RValue& value);

// To the nearest whole number, and saturated.
int32_t RValue_ToRounded(const RValue& value);

// Reals are truncated and saturate; NaN gives 0.
int64_t RValue_ToInt64(const RValue& value);

// A real is true above 0.5, an integer or a reference above 0.
bool RValue_ToBool(const RValue& value);

// What a struct's valueOf or toString method gives. Nothing for a value without either.
std::optional<RValue> RValue_ToPrimitive(const RValue& value);

const void* RValue_ToPtr(const RValue& value);

// The number at the start of a text, after any blanks: decimal, or hexadecimal behind "0x".
std::optional<double> Text_ParseNumber(std::string_view text);
// Of a text that holds nothing besides the number and blanks around it.
std::optional<double> Text_ParseNumeric(std::string_view text);

// The printed form: whole reals without decimals, others with two, arrays and structs with their contents.
void RValue_AppendText(std::string& text, const RValue& value);
std::string RValue_ToText(const RValue& value);

// The same, but reals keep all their digits and bools are words.
std::string Value_ToScriptText(const RValue& value);

}  // namespace skl

#include "runtime/base/number_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "runtime/base/text.h"
#include "runtime/base/utf8.h"

namespace skl {
namespace {

constexpr int kMostLeadingZeros = 5;
constexpr int kMostTrailingZeros = 20;
constexpr int kMostDigits = 767;  // no double has more that are not zero

// The number 0.digits times ten to the power of `point`.
struct Decimal {
    std::string digits;
    int point;
};

Decimal Number_DigitsGenerate(double magnitude, int count) {
    constexpr auto kForm = std::chars_format::scientific;
    char buffer[kMostDigits + 16];
    char* const end =
        count > 0
            ? std::to_chars(buffer, std::end(buffer), magnitude, kForm, std::min(count, kMostDigits) - 1).ptr
            : std::to_chars(buffer, std::end(buffer), magnitude, kForm).ptr;
    char* const exponent = std::find(buffer, end, 'e');

    std::string digits(buffer, exponent);
    std::erase(digits, '.');
    digits.erase(digits.find_last_not_of('0') + 1);
    return {digits, std::stoi(std::string(exponent + 1, end)) + 1};
}

std::string Number_FormatDigits(Decimal decimal) {
    auto& [digits, point] = decimal;
    const int count = static_cast<int>(digits.size());
    if (point < -kMostLeadingZeros || point > count + kMostTrailingZeros) {
        if (count > 1) digits.insert(1, ".");
        return digits + format("e%+d", point - 1);
    }
    if (point <= 0) return "0." + std::string(-point, '0') + digits;
    return point < count ? digits.insert(point, ".") : digits.append(point - count, '0');
}

}  // namespace

std::string Number_FormatShortest(double number, int digits) {
    if (std::isnan(number)) return "NaN";
    const std::string sign = std::signbit(number) ? "-" : "";
    if (std::isinf(number)) return sign + "Infinity";
    if (number == 0) return sign + "0";
    return sign + Number_FormatDigits(Number_DigitsGenerate(std::fabs(number), digits));
}

bool Number_IsWhiteSpace(char32_t character) {
    static constexpr CharacterRange kRanges[] = {
        {0x09, 0x0D},       {0x20, 0x20},         {0xA0, 0xA0},     {0xAD, 0xAD},       {0x600, 0x605},
        {0x61C, 0x61C},     {0x6DD, 0x6DD},       {0x70F, 0x70F},   {0x1680, 0x1680},   {0x180E, 0x180E},
        {0x2000, 0x200F},   {0x2028, 0x202F},     {0x205F, 0x2064}, {0x2066, 0x206F},   {0x3000, 0x3000},
        {0xD800, 0xF8FF},   {0xFEFF, 0xFEFF},     {0xFFF9, 0xFFFB}, {0xE0001, 0xE0001}, {0xE0020, 0xE007F},
        {0xF0000, 0xFFFFD}, {0x100000, 0x10FFFD},
    };
    return in_ranges(character, kRanges);
}

std::string_view Number_SkipWhiteSpace(std::string_view text) {
    for (size_t next = 0; Number_IsWhiteSpace(utf8_next(text, next)); next = 0) text.remove_prefix(next);
    return text;
}

}  // namespace skl

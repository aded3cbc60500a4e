#include "runtime/base/number_text.h"

#include <gtest/gtest.h>

#include <cmath>

namespace skl {
namespace {

TEST(NumberText, UsesTheFewestDigitsAndTheExponentOnlyWhenFarFromThePoint) {
    const std::pair<double, const char*> cases[] = {
        {0.1, "0.1"},
        {1.0 / 3, "0.3333333333333333"},
        {100, "100"},
        {-2.5, "-2.5"},
        {1e20, "100000000000000000000"},
        {1e21, "1e+21"},
        {123e20, "12300000000000000000000"},
        {0.000001, "0.000001"},
        {1.5e-7, "1.5e-7"},
        {5e-324, "5e-324"},
        {-0.0, "-0"},
        {-INFINITY, "-Infinity"},
        {NAN, "NaN"},
    };
    for (const auto& [number, text] : cases) EXPECT_EQ(Number_FormatShortest(number), text);
    EXPECT_EQ(Number_FormatShortest(3.14159, 3), "3.14");
    EXPECT_EQ(Number_FormatShortest(9.99, 2), "10");
}

TEST(NumberText, SkipsUnicodeWhiteSpace) {
    EXPECT_EQ(Number_SkipWhiteSpace("\uFEFF\u3000 \t12 "), "12 ");
    for (const char32_t character : {0x85, 0x41, 0xB7}) EXPECT_FALSE(Number_IsWhiteSpace(character));
}

}  // namespace
}  // namespace skl

#include "runtime/base/colour.h"

#include <gtest/gtest.h>

namespace skl {
namespace {

TEST(Colour, SurvivesTheWayThroughHsv) {
    for (uint32_t colour = 0; colour <= kColourMask; colour += 997)
        ASSERT_EQ(Colour_FromHSV(Colour_ToHSV(colour)), colour);
    EXPECT_EQ(Colour_ToHSV(0xFF0000).hue, 170);
    EXPECT_EQ(Colour_ToHSV(0x808080).value, 128);
    EXPECT_EQ(Colour_FromHSV({255, 255, 255}), 0x0000FFu);
}

TEST(Colour, MergingRoundsAndWrapsWhileAlphaTruncates) {
    EXPECT_EQ(Colour_Merge(kColourBlack, kColourWhite, 0.5f), 0x808080u);
    EXPECT_EQ(Colour_Merge(kColourBlack, kColourWhite, 2), 0xFEFEFEu);
    EXPECT_EQ(Colour_WithAlpha(0x11223344, 0.5f), 0x7F223344u);
    EXPECT_EQ(Graphics_AlphaToByte(NAN), 0u);
}

}  // namespace
}  // namespace skl

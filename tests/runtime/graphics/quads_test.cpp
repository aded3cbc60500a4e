#include <numbers>

#include "runtime/graphics/textures/quads.h"
#include "runtime/graphics/view.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

constexpr int kPageSide = 64;

class Quads : public RecordingTest {
public:
    // Each vertex as "x,y@column,row" of the page.
    static std::string take_text() {
        std::string text;
        for (const TexturedVertex& v : take_vertices()) {
            text += format("%d,%d@%g,%g ", round_to_int(v.x), round_to_int(v.y), v.u * kPageSide,
                           v.v * kPageSide);
        }
        return text;
    }

    const int slot = GR_Texture_CreateFromBitmap(TBitmap(kPageSide, kPageSide));
    // 8 x 4 pixels, cropped out of a frame of 30 x 20.
    TexturePageEntry entry = {16, 32, 8, 4, 3, 5, 8, 4, 30, 20, static_cast<int16_t>(slot)};
};

TEST_F(Quads, AnEntryKeepsItsPlaceInTheFrame) {
    GR_TPE_Draw(&entry, 10, 20);
    EXPECT_EQ(take_text(), "13,25@16,32 21,25@24,32 21,29@24,36 21,29@24,36 13,29@16,36 13,25@16,32 ");
    GR_TPE_DrawExt(&entry, {3, 5}, {100, 100, 2, 1, std::numbers::pi_v<float> / 2}, kColourWhite, 1);
    EXPECT_THAT(take_text(), testing::StartsWith("100,100@16,32 100,84@24,32 104,84@24,36"));
}

TEST_F(Quads, APartIsClippedToTheStoredImage) {
    GR_TPE_DrawPart(&entry, {0, 6, 7, 100}, {10, 20, 2, 1}, kColourWhite, 1);
    EXPECT_EQ(take_text(), "16,20@16,33 24,20@20,33 16,23@16,36 24,20@20,33 24,23@20,36 16,23@16,36 ");
    EXPECT_TRUE(GR_TPE_DrawPart(&entry, {0, 0, 3, 20}, {}, kColourWhite, 1));
    EXPECT_EQ(take_text(), "");

    entry.source_width = 4;
    GR_TPE_DrawPart(&entry, {7, 5, 4, 4}, {}, kColourWhite, 1);
    EXPECT_THAT(take_text(), testing::StartsWith("0,0@18,32 4,0@20,32"));
}

TEST_F(Quads, OnlyTheGeneralFormOfAnEntryRoundsAlpha) {
    const QuadColours colours = {0x10, 0x20, 0x30, 0x40};
    GR_Texture_DrawGeneral(slot, {0, 0, 1, 1}, {}, colours, 0.5f);
    g_DrawState.corner_ids = true;
    GR_TPE_DrawGeneral(&entry, {3, 5, 8, 4}, {}, colours, 0.5f);
    const std::vector<TexturedVertex> vertices = take_vertices();
    EXPECT_EQ(vertices.at(4).colour, 0x7F000040);
    EXPECT_EQ(vertices.at(10).colour, 0x80010041);
}

TEST_F(Quads, TilesCoverTheViewOrTheArea) {
    g_View.bounds = {1000, 0, 1100, 50};
    GR_TPE_DrawTiled(&entry, {}, {5, 7}, {true, false, {}}, kColourWhite, 1);
    std::vector<TexturedVertex> vertices = take_vertices();
    ASSERT_EQ(vertices.size(), 6 * 6);
    EXPECT_EQ(vertices[1].x, 5 + 32 * 30 + 3);
    EXPECT_EQ(vertices[1].y, 7 + 5);

    GR_Texture_DrawTiled(slot, {}, {10, 0}, {true, true, {200, 0, 100, 64}}, kColourWhite, 1);
    vertices = take_vertices();
    ASSERT_EQ(vertices.size(), 3 * 6);
    EXPECT_EQ(vertices[0].x, 10 + 2 * kPageSide);

    EXPECT_FALSE(GR_Texture_DrawTiled(slot, {}, {0, 0, -1, 1}, {}, kColourWhite, 1));
    EXPECT_FALSE(GR_TPE_DrawTiled(&entry, {}, {0, 0, 0, 1}, {}, kColourWhite, 1));

    const QuadTiling vast = {true, true, {0, 0, 1e9, 1e9}};
    EXPECT_FALSE(GR_Texture_DrawTiled(slot, {}, {}, vast, kColourWhite, 1));
    EXPECT_FALSE(GR_TPE_DrawTiled(&entry, {}, {0, 0, 0.0002f, 0.0002f}, vast, kColourWhite, 1));
}

}  // namespace
}  // namespace skl::test

#include "runtime/data/game_data.h"
#include "runtime/sprites/nine_slice.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/sprite_data.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

class SpriteTable : public CoreTest {
public:
    ~SpriteTable() override { g_GameData = {}; }

    SpriteData data;
};

TEST_F(SpriteTable, ReadsASparseTable) {
    data.sprites.resize(2);
    pack::Sprite& record = data.add_strip(TBitmap(40, 6), 4);
    record.origin_x = 2;
    record.box = {1, 2, 8, 4};
    record.collision = pack::Sprite::kRotatedRectangle;
    record.speed = 0.5f;
    data.load();

    EXPECT_STREQ(Sprite_GetName(1), "<undefined>");
    EXPECT_EQ(Sprite_Find("sprite2"), 2);
    const CSprite& sprite = *Sprite_Get(2);
    EXPECT_EQ(sprite.bbox, (RectF{1, 2, 8, 4}));
    EXPECT_EQ(sprite.cull_radius, 10);
    EXPECT_TRUE(sprite.rotated_bounds && !sprite.use_mask);
    EXPECT_EQ(sprite.GetFrameTexture(-1)->source_x, 30);
    EXPECT_EQ(sprite.GetFrameTexture(9)->source_x, 10);
    EXPECT_EQ(call("sprite_get_speed", 2), 0.5);
    EXPECT_EQ(call("sprite_get_bbox_right", 2), 8);
    expect_results({{"sprite_get_width", {0}, -1},
                    {"sprite_get_name", {2}, "sprite2"},
                    {"sprite_get_number", {2}, 4},
                    {"sprite_get_height", {2}, 6},
                    {"sprite_get_bbox_left", {2}, 1},
                    {"sprite_get_bbox_top", {2}, 2},
                    {"sprite_get_bbox_bottom", {2}, 4},
                    {"sprite_set_bbox_mode", {2, 2}, kUndefined},
                    {"sprite_get_bbox_mode", {2}, 2},
                    {"sprite_set_offset", {2, 3, 5}, kUndefined},
                    {"sprite_get_xoffset", {2}, 3},
                    {"sprite_get_yoffset", {2}, 5},
                    {"sprite_set_speed", {2, 12, 1}, kUndefined},
                    {"sprite_get_speed", {2}, 12},
                    {"sprite_get_speed_type", {2}, 1}});

    EXPECT_TRUE(Sprite_Delete(2));
    EXPECT_FALSE(Sprite_Delete(2));
    EXPECT_EQ(Sprite_Find("sprite2"), -1);
    EXPECT_STREQ(Sprite_GetName(Sprite_AddBlank()), "__newsprite3");
    EXPECT_EQ(Sprite_Count(), 1);
}

TEST_F(SpriteTable, ReadsThePlainLayout) {
    for (const bool count_in_next_word : {false, true}) {
        ByteWriter out;
        for (const int field : {0, 8, 1, 0, 7, 0, 0, 1, 0, 1, 0, 1, 0, 0}) out.i32(field);
        if (count_in_next_word) out.i32(0);
        for (const int field : {2, 0, 0, 2, 0xF00F}) out.i32(field);
        CSprite sprite;
        sprite.LoadFromChunk(DataReader(out.data()));
        EXPECT_EQ(sprite.num_subimages, 2);
        EXPECT_EQ(*sprite.GetMask(-1), 0xF0);
    }
}

TEST_F(SpriteTable, ScalesTheBoundingBox) {
    data.sprites = {{.name = "plain", .origin_x = 4, .origin_y = 8},
                    {.name = "sliced",
                     .width = 30,
                     .height = 30,
                     .box = {{5, 15, 24, 29}},
                     .nine_slice = {{10, 10, 10, 10}}}};
    data.load();
    EXPECT_EQ(Sprite_Get(0)->GetScaledBBox(-2, 1), (RectF{-24, -8, 8, 8}));
    EXPECT_EQ(Sprite_Get(1)->GetScaledBBox(2, 2), (RectF{5, 30, 55, 60}));
    EXPECT_EQ(Sprite_Get(1)->GetScaledBBox(0.5f, 0.25f), (RectF{5, 7.5f, 15, 7.5f}));
    g_GameData.options.integer_bounding_boxes = true;
    EXPECT_EQ(Sprite_Get(0)->GetScaledBBox(-2, 1), (RectF{-24, -8, 7, 7}));
}

TEST_F(SpriteTable, FindsTheBoxFromThePageOnlyWhenAsked) {
    data.add_strip(picture({"........", ".r......", "......g.", "........"}), 2).box_mode =
        pack::Sprite::kManual;
    data.load();
    call("sprite_set_bbox", 0, 0, 1, 1, 1);
    EXPECT_EQ(Sprite_Get(0)->bbox, (RectF{0, 1, 1, 1}));
    call("sprite_set_bbox_mode", 0, 0);
    call("sprite_set_bbox", 0, 0, 0, 0, 0);
    EXPECT_EQ(Sprite_Get(0)->bbox, (RectF{1, 1, 2, 2}));
    EXPECT_TRUE(Sprite_Get(0)->bitmaps.empty());
}

TEST_F(SpriteTable, NineSliceSettingsAreAStructThatTheSpriteKeepsAlive) {
    const int sprite = Sprite_AddBlank();
    call("variable_struct_set", call("sprite_get_nineslice", sprite), "left", 3.7);
    GC_CollectAll();
    const RValue slices = call("sprite_get_nineslice", sprite);
    EXPECT_EQ(call("variable_struct_get", slices, "left"), 3);

    const auto set_modes = [&](const RValue& modes) {
        call("variable_struct_set", slices, "tilemode", modes);
    };
    set_modes(array_of(1, 2, 9, 0, 4));
    EXPECT_THAT(take_console(), HasSubstr("Invalid mode (9)"));
    set_modes(3);
    EXPECT_THAT(error_of([&] { set_modes(array_of(0, 0, 0, 0)); }), HasSubstr("should have 5 elements"));
    EXPECT_EQ(call("variable_struct_get", slices, "tilemode"), array_of(1, 2, 0, 0, 4));
    EXPECT_THAT(error_of([&] { call("sprite_set_nineslice", sprite, Struct_Create()); }),
                HasSubstr("not valid"));
    const RValue fresh = call("sprite_nineslice_create");
    call("sprite_set_nineslice", sprite, fresh);
    EXPECT_EQ(call("sprite_get_nineslice", sprite), fresh);
    EXPECT_EQ(call("variable_struct_get", fresh, "left"), 0);
}

}  // namespace
}  // namespace skl::test

#include <gmock/gmock.h>

#include "tools/pack/assets/game_assets.h"
#include "tools/pack/sound/score.h"

namespace pack {
namespace {

using testing::HasSubstr;

constexpr char kBase[] = R"(
ramp grey abc 000000 808080 ffffff
table objects
  0 o_wall
  1 o_thing
table rooms
  0 r_one
sprite s_wall mask=0,0,8,8
sprite s_thing
  frame
    rect a 0,0 2,2
terrain plain
  material # object=o_wall
  material = object=o_wall one_way
)";

struct Packed {
    explicit Packed(const std::string& text)
        : content([&] {
              std::vector<Node> nodes = parse_source("base.txt", kBase);
              std::ranges::move(parse_source("test.txt", text), std::back_inserter(nodes));
              return nodes;
          }()),
          assets(content, {"skl_RoomCC_r_one_0_Create", "skl_Object_o_thing_Collision_o_wall"}) {
        for (const auto& [name, sound] : content.sounds.all()) samples = render_sound(content, *sound, 1);
    }

    Content content;
    GameAssets assets;
    Samples samples;
};

TEST(Content, IsRefusedWithFileLineAndReason) {
    const std::pair<const char*, const char*> cases[] = {
        {"table objects\n  1 o_twin", "test.txt:2: duplicate index 1"},
        {"table objects\n  2 o_a parent=o_nobody", "test.txt:2: unknown object 'o_nobody'"},
        {"table objects\n  2 o_a parent=o_b\n  3 o_b parent=o_a",
         "test.txt:2: the parents of 'o_a' form a cycle"},
        {"sprite s_a canvas=0,0,4,4 mask=0,0,5,4", "test.txt:1: the mask reaches outside"},
        {"sprite s_a\n  frame\n    grid 0,0\n      |aa\n      |aq", "test.txt:5: unknown colour 'q'"},
        {"sprite s_a\n  frame\n    rect a+cab_a 0,0 2,2", "test.txt:3: unknown ramp in 'cab_a'"},
        {"ramp sand 100000 20000", "test.txt:1: '20000' is not RRGGBB"},
        {"sprite s_a\n  frame\n    rect a 0,0 2,2 flopx", "test.txt:3: unexpected 'flopx'"},
        {"sprite s_a\n  frame\n    rect a 0,0 {w},2", "test.txt:3: unknown name 'w'"},
        {"image loop\n  put loop\nsprite s_a\n  frame loop", "test.txt:2: the image 'loop' contains itself"},
        {"sprite s_a\n  if 1\n    like s_a", "test.txt:3: 's_a' is itself like another sprite"},
        {"sprite s_a\n  frame\n    rect a 0,0 20000,2", "test.txt:3: the picture is too large"},
        {"table sounds\n  0 bgm_a musik", "test.txt:2: unexpected 'musik'"},
        {"room r_one like=r_two\nroom r_two like=r_one", "test.txt:1: 'r_two' is itself like another room"},
        {"room r_one\n  place o_thing 0,0 frame=1", "test.txt:2: the frame is out of range"},
        {"room r_one\n  place o_thing 0,0 code=1", "test.txt:2: this room has no creation code 1"},
        {"room r_one\n  place o_thing 0,0 code=0\n  place o_thing 8,0 code=0",
         "test.txt:3: creation code 0 is bound twice"},
        {"room r_one terrain=plain\n  fill # 0,232 8,16", "test.txt:2: the terrain reaches outside"},
        {"sound s\n  pattern p c4:3 | d4", "test.txt:2: a bar ends after 3 steps"},
    };
    for (const auto& [text, message] : cases) {
        EXPECT_THAT([&text = text] { Packed packed(text); },
                    testing::ThrowsMessage<ContentError>(HasSubstr(message)));
    }
}

TEST(Content, PartsTakeParametersAndAreComposedAroundTheOrigin) {
    const Packed packed(R"(
image flag length=1
  grid 0,-2
    |c
    |b
  rect a 1,-2 {length},1
sprite s_flag
  frame flag length=2 flipx swap=c>b
    outline a
    rect _ -5,-5 10,3
    rect _ -5,0 10,1
)");
    const DrawnSprite& sprite = packed.assets.sprites.all().at(packed.assets.sprites.find("s_flag"));
    EXPECT_EQ(sprite.frame, (Box{-4, -2, 5, 2}));
    EXPECT_EQ(sprite.frames[0].cropped(sprite.frame).pixels(),
              u"aaaba"
              ".aaba");
}

TEST(Content, RampsWithoutCharactersWorkWhereverAColourDoes) {
    const Packed packed(R"(
ramp sand 100000 200000 300000
ramp mist 40000080
sprite s_row
  frame
    gradient sand.20+c+mist 0,0 4,1 sideways blend=0
    rect sand.0 4,0 1,1 light=1
    grid 5,0 swap=ab>sand.12
      |abc
    outline sand.0
)");
    const Canvas& frame = packed.assets.sprites.all().at(packed.assets.sprites.find("s_row")).frames[0];
    const Palette palette(packed.content.colours);
    std::vector<int> reds;
    for (int x = 0; x < 9; ++x) reds.push_back(palette.rgba(frame.at(x, 0))[0]);
    EXPECT_EQ(reds, (std::vector{0x30, 0x10, 0xff, 0x40, 0x20, 0x20, 0x30, 0xff, 0x10}));
    EXPECT_EQ(palette.rgba(frame.at(3, 0))[3], 0x80);
}

TEST(Content, TerrainBecomesFewRectanglesAndOneWayGroundOnlyItsTop) {
    const Packed packed(R"(
room r_one terrain=plain
  grid 0,0
    |==..
    |==##
    |####
)");
    std::vector<Box> boxes;
    for (const InstanceRecord& piece : packed.assets.rooms[0].record.instances) {
        boxes.push_back(
            {piece.x, piece.y, static_cast<int>(piece.xscale * 8), static_cast<int>(piece.yscale * 8)});
    }
    EXPECT_EQ(boxes, (std::vector<Box>{{0, 0, 32, 8}, {32, 16, 32, 32}, {0, 32, 32, 16}}));
}

TEST(Content, ATuneRepeatsExactlyAtItsLoopPoints) {
    const Packed packed(R"(
instrument pip
  tone sine length=0.05
sound tune loop=0.5,2.5
  pattern p a4:4 r c5:8
  track pip
    play p p+7
)");
    const auto second_from = [&](double time) {
        const auto start = packed.samples.begin() + static_cast<int>(time * kSampleRate);
        return Samples(start, start + kSampleRate);
    };
    ASSERT_GT(packed.samples.size(), 3.5 * kSampleRate);
    EXPECT_GT(std::ranges::max(second_from(0.5)), 0.2);
    EXPECT_EQ(second_from(0.5), second_from(2.5));
    EXPECT_NE(second_from(0.5), second_from(1.5));
}

}  // namespace
}  // namespace pack

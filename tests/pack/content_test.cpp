#include <gmock/gmock.h>

#include "runtime/base/text.h"
#include "runtime/graphics/images/codecs.h"
#include "tools/pack/assets/completeness.h"
#include "tools/pack/sound/score.h"

namespace pack {
namespace {

using testing::HasSubstr;
using testing::Not;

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
    using Files = std::map<std::string, std::string>;

    explicit Packed(const std::string& text, const Files& more = {}, const std::string& filter = "")
        : content([&] {
              std::vector<Node> nodes = parse_source("base.txt", kBase);
              std::ranges::move(parse_source("test.txt", text), std::back_inserter(nodes));
              for (const auto& [name, source] : more)
                  std::ranges::move(parse_source(name, source), std::back_inserter(nodes));
              return nodes;
          }()),
          assets(content, {"skl_RoomCC_r_one_0_Create", "skl_Object_o_thing_Collision_o_wall"}, filter) {
        for (const auto& [name, sound] : content.sounds.all()) samples = render_sound(content, *sound, 1);
    }

    Content content;
    GameAssets assets;
    Samples samples;
};

TEST(Content, IsRefusedWithFileLineAndReason) {
    const std::pair<const char*, const char*> cases[] = {
        {"table objects\n  1 o_twin", "test.txt:2: duplicate index 1"},
        {"sprite s_a\n\tframe", "test.txt:2: lines are indented by blanks, not by tabs"},
        {"table objects\n  2 o_a parent=o_nobody", "test.txt:2: unknown object 'o_nobody'"},
        {"table objects\n  2 o_a as=imp\n  3 o_b as=imp", "test.txt:3: duplicate name 'imp'"},
        {"table objects\n  2 o_a as=imp\nroom r_one\n  place o_a 0,0",
         "test.txt:4: the object 'o_a' is called 'imp'"},
        {"table objects\n  2 o_a as=2nd_imp", "test.txt:2: '2nd_imp' cannot be a name in the code"},
        {"table objects\n  2 o_a parent=o_b\n  3 o_b parent=o_a",
         "test.txt:2: the parents of 'o_a' form a cycle"},
        {"table objects\n  2 o_a own_sprites\n  3 o_b parent=o_a",
         "test.txt:3: 'o_b' needs a sprite of its own, 's_b'"},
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
        {"room r_one\n  place o_thing 0,0 frame=1", "test.txt:2: the frame is out of range"},
        {"room r_one\n  place o_thing 0,0 code=1", "test.txt:2: this room has no creation code 1"},
        {"room r_one\n  place o_thing 0,0 code=0\n  place o_thing 8,0 code=0",
         "test.txt:3: creation code 0 is bound twice"},
        {"room r_one\n  borrow cave", "test.txt:2: no sprite is drawn in stages/cave"},
        {"room r_one terrain=plain\n  fill # 0,232 8,16", "test.txt:2: the terrain reaches outside"},
        {"sound s\n  pattern p c4:3 | d4", "test.txt:2: a bar ends after 3 steps"},
    };
    for (const auto& [text, message] : cases) {
        EXPECT_THAT([&text = text] { Packed packed(text); },
                    testing::ThrowsMessage<ContentError>(HasSubstr(message)));
    }
}

TEST(Content, NothingThatIsNamedMayBeMissing) {
    const std::string whole = "room r_one\n  place o_thing 0,0 code=0\n";
    EXPECT_NO_THROW(require_completeness(Packed(whole).assets));
    const std::pair<std::string, const char*> cases[] = {
        {whole + "table sprites\n  0 s_lost", "test.txt:4: 's_lost' is not drawn"},
        {whole + "table sounds\n  0 snd_lost", "test.txt:4: 'snd_lost' has no recipe"},
        {"", "base.txt:7: 'r_one' is not laid out"},
        {"room r_one", "no instance is placed with the code skl_RoomCC_r_one_0_Create"},
    };
    for (const auto& [text, message] : cases) {
        const Packed packed(text);
        EXPECT_THAT([&] { require_completeness(packed.assets); },
                    testing::ThrowsMessage<ContentError>(HasSubstr(message)));
    }
}

TEST(Content, TheCodeKnowsObjectsByTheirShortNamesAndTunesByTheirLoops) {
    const Packed packed(R"(
table objects
  2 o_enemy76 as=spore_gland
table sounds
  0 bgm_cave
instrument bell
  tone sine
sound bgm_cave loop=0.5,2.5
  pattern call a4:16
  track bell
    play call
)");
    const std::string header = asset_header(packed.content);
    EXPECT_THAT(header, HasSubstr("int spore_gland = 2;"));
    EXPECT_THAT(header, Not(HasSubstr("o_enemy76")));
    EXPECT_THAT(header, HasSubstr("{0, 0.5, 2.5},"));
    EXPECT_TRUE(is_tune(*packed.content.sounds.find("bgm_cave")));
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
    const DrawnSprite& sprite = packed.assets.sprites.at(packed.assets.sprites.find("s_flag"));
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
    const Canvas& frame = packed.assets.sprites.at(packed.assets.sprites.find("s_row")).frames[0];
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

TEST(Content, AFilterDrawsOnlyWhatItNames) {
    const Packed packed("sprite s_broken\n  frame missing\nroom r_one\n  place o_thing 0,0", {}, "r_one");
    EXPECT_EQ(packed.assets.rooms[0].record.instances.size(), 1u);
    EXPECT_TRUE(packed.assets.chosen_sprites.empty());
}

TEST(Content, ARoomsGroupHoldsThePagesOfWhatItShows) {
    const Packed packed(R"(
table rooms
  1 r_cave
  2 r_borrows
  3 r_places
  4 r_backdrop
table objects
  2 o_boss
room r_one
  place o_thing 0,0
room r_borrows
  borrow cave
room r_places
  place o_boss 0,0
room r_backdrop
  backdrop far s_bg_cave
)",
                        {{"stages/cave/all.txt", R"(
sprite s_boss
  like s_thing
sprite s_bg_cave
  like s_thing
room r_cave
  scenery rocks
    rect b 0,0 4,4
)"}});
    const GameFile file = packed.assets.file();
    const auto page_of = [&](const char* sprite) {
        return file.textures.entries[file.sprites[packed.assets.sprites.find(sprite)].frames[0]].page;
    };
    const int boss = page_of("s_boss");
    const int backdrop = page_of("s_bg_cave");
    const int tiles = file.textures.entries[file.tilesets[0].entry].page;
    EXPECT_THAT((std::set{page_of("s_thing"), boss, backdrop, tiles}), testing::SizeIs(4));

    std::map<std::string, std::set<int>> groups;
    for (const TextureGroup& group : file.textures.groups)
        groups[group.name] = {group.pages.begin(), group.pages.end()};
    EXPECT_EQ(groups, (decltype(groups){{"r_one", {}},
                                        {"r_cave", {boss, tiles}},
                                        {"r_borrows", {boss}},
                                        {"r_places", {boss}},
                                        {"r_backdrop", {backdrop}},
                                        {"transient", {boss, backdrop, tiles}}}));
}

TEST(Content, PagesKeepTheirColoursHoweverManyThereAre) {
    for (const int count : {256, 257}) {
        std::string ramp = "ramp many";
        for (int i = 0; i < count; ++i) ramp += skl::format(" %06x80", i);
        const Packed packed(
            ramp + skl::format("\nsprite s_all\n  frame\n    gradient many 0,0 1,%d blend=0", count));
        const DrawnSprite& sprite = packed.assets.sprites.at(packed.assets.sprites.find("s_all"));
        const skl::Bytes png = packed.assets.painter.palette().png(sprite.frames[0]);
        const skl::TBitmap image = skl::Image_Decode(png, false).value();
        for (int i = 0; i < count; ++i) {
            const Rgba expected{0, uint8_t(i >> 8), uint8_t(i), 0x80};
            ASSERT_EQ(std::bit_cast<Rgba>(image.pixels[i]), expected) << i << " of " << count;
        }
    }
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

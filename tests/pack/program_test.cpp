// The packer as the build runs it, and the runtime on what it wrote.
#include <cstdlib>
#include <fstream>

#include "runtime/core/values/variables.h"
#include "tests/support/engine_test.h"

namespace skl::test {
namespace {

constexpr char kContent[] = R"(
game Sample
file font /usr/share/fonts/truetype/dejavu/DejaVuSans.ttf shipped
ramp grey abc 000000 808080 ffffff
table objects
  0 o_wall hidden
  3 o_thing managed
table sprites
  2 s_thing
table sounds
  0 bgm_tune
  2 snd_pip
table rooms
  0 r_one
table shaders
  0 sh_white
sprite s_wall mask=0,0,8,8
sprite s_thing precise
  frame
    poly grey -8,0 8,0 8,-16
image rock
  rect grey 0,0 16,16
terrain plain
  material # object=o_wall fill=rock
room r_one terrain=plain
  fill # 32,64 32,16
  place o_thing 100,100
instrument pip
  tone sine length=0.05
sound snd_pip
  tone sine hz=440 length=0.25
sound bgm_tune loop=0,1
  pattern p a4:4 c5
  track pip
    play p
)";

class Packer : public EngineTest {
protected:
    void pack(const std::string& text) {
        source.write("content/all.txt", text);
        source.write("content/sh_white.frag",
                     "#version 330 core\nout vec4 p;\nvoid main() { p = vec4(1); }\n");
        source.write("functions", "");
        const std::string command =
            format("'%s' data '%s' '%s' '%s' '%s' '%s'", PACK_PROGRAM, (source / "content").c_str(),
                   (source / "functions").c_str(), game_folder.path().c_str(), (source / "cache").c_str(),
                   (source / "list").c_str());
        ASSERT_EQ(std::system(command.c_str()), 0);
    }

    TempFolder source;
};

TEST_F(Packer, WritesWhatTheRuntimeLoads) {
    pack(kContent);
    const std::string file = game_folder.read("data.win");
    setup.image = Bytes(file.begin(), file.end());
    boot();
    step();

    EXPECT_EQ(call("sprite_get_yoffset", 2), RValue(16));
    EXPECT_TRUE(RValue_ToBool(call("position_meeting", 106, 98, 3)));
    EXPECT_FALSE(RValue_ToBool(call("position_meeting", 94, 86, 3))) << "inside the box, outside the mask";
    EXPECT_TRUE(RValue_ToBool(call("position_meeting", 63, 79, 0)));
    EXPECT_FALSE(RValue_ToBool(call("position_meeting", 64, 79, 0)));

    const RValue tiles = call("layer_tilemap_get_id", call("layer_get_id", "terrain"));
    EXPECT_EQ(RValue_ToInt32(call("tilemap_get", tiles, 3, 4)), 1);
    EXPECT_EQ(RValue_ToInt32(call("tilemap_get", tiles, 4, 4)), 0);

    EXPECT_EQ(source.read("list"), "data.win\nbgm_tune.ogg\nfont\n");
    EXPECT_GE(RValue_ToReal(call("font_add", "font", 8, 0, 0, 0, 0)), 0);
    EXPECT_TRUE(RValue_ToBool(call("shader_is_compiled", 0)));
    EXPECT_NEAR(RValue_ToReal(call("audio_sound_length", 2)), 0.26, 0.01);
    const RValue music = call("audio_play_sound", 0, 1, 0);
    step(60);
    EXPECT_NEAR(RValue_ToReal(call("audio_sound_get_track_position", music)), 1, 0.1);
}

TEST_F(Packer, GivesTheSameBytesAndEncodesMusicOnlyWhenItChanged) {
    pack(kContent);
    const std::string first = game_folder.read("data.win");
    std::filesystem::remove(game_folder / "data.win");
    std::ofstream(std::filesystem::directory_iterator(source / "cache")->path()) << "cached";
    pack(kContent + std::string("    play p+2\n"));
    EXPECT_THAT(game_folder.read("bgm_tune.ogg"), testing::StartsWith("OggS"));

    pack(kContent);
    EXPECT_EQ(game_folder.read("data.win"), first);
    EXPECT_EQ(game_folder.read("bgm_tune.ogg"), "cached") << "another version of the tune took its place";
}

}  // namespace
}  // namespace skl::test

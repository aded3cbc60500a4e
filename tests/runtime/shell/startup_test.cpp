#include "runtime/core/calls/builtin.h"
#include "runtime/data/container.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/vertex_format.h"
#include "runtime/platform/events.h"
#include "runtime/shell/command_line.h"
#include "runtime/shell/flattened_files.h"
#include "runtime/shell/splash.h"
#include "tests/runtime/shell/shell_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using Startup = ShellTest;

TEST_F(Startup, GlobalScriptsPrecedeTheRoomAndClosingTheWindowEndsTheGame) {
    for (const std::string name : {"second", "first"}) {
        game.global_scripts.push_back(function(name, [=, this] { log.push_back(name); }));
    }
    log_events(kEventOther, {kOtherGameStart, kOtherRoomEnd, kOtherGameEnd});
    for (int run = 0; run < 2; ++run) {
        boot();
        EXPECT_TRUE(step(2));
        Events_InjectQuit();
        EXPECT_FALSE(step());
        EXPECT_THAT(take_log(), ElementsAre("second", "first", "7,2", "7,5", "7,3"));
        shut_down();
        EXPECT_LE(GC_ObjectCount(), 1u);
    }
}

TEST_F(Startup, TheHeaderIsReadInEveryVersionOfTheFormat) {
    game = {};
    game.header = {
        .major_version = 1, .game_id = 9, .display_name = "Shown", .feature_flags = 6, .room_order = {}};
    game.header.room_order = {4, 2};
    for (const auto& [version, order_at] :
         {std::pair{7, 44}, {8, 100}, {10, 104}, {11, 112}, {12, 120}, {13, 124}, {17, 128}}) {
        game.header.format_version = version;
        const Bytes image = pack::write_game_file(game);
        const Container file(image);
        EXPECT_EQ(ByteReader(image, file.find("GEN8")->body.position() + order_at).i32(), 2) << version;
        Data_ReadHeader(file);
        EXPECT_THAT(g_GameData.header.room_order, ElementsAre(4, 2));
        EXPECT_EQ(g_GameData.header.display_name, version >= 10 ? "Shown" : "Made with Skelvane");
        EXPECT_EQ(g_GameData.header.feature_flags == 6, version >= 12);
    }
}

TEST_F(Startup, NoDamagedWordCrashesTheLoader) {
    game.extensions = {
        {.name = "Sample", .files = {{.library = "none", .functions = {{"f"}}}}, .options = {{"o", ""}}}};
    game.options.constants["@@DrawColour"] = "1";
    log_events(kEventStep, {kStepNormal});
    const Bytes good = pack::write_game_file(game);
    size_t refused = 0;
    for (size_t word = 0; word + 4 <= good.size(); word += 4) {
        setup.image = good;
        std::memcpy(&(*setup.image)[word], "\xF0\xFF\xFF\x7F", 4);
        try {
            load();
        } catch (const StartupError&) {
            ++refused;
        }
    }
    EXPECT_GT(refused, 30u);
}

TEST_F(Startup, OptionsComeFromTheDataFileTheIniFileAndTheCommandLine) {
    game.header.flags |= kHeaderFullscreen | kHeaderLockedCaption;
    game.options.constants["@@DrawColour"] = "0xFF0000FF";
    game_folder.write("options.ini", "[Linux]\nSleepMargin=3\nDebug=True\n");
    boot();
    EXPECT_TRUE(Window_IsFullscreen());
    EXPECT_EQ(Timing_GetSleepMargin(), 3);
    EXPECT_EQ(g_Launch.debug_overlay_flags, 2u);
    EXPECT_EQ(g_DrawState.default_colour, 0xFF0000FF);
    Window_SetCaption("Other", false);
    EXPECT_EQ(Window_GetCaption(), "Game");

    setup.launch = CommandLine_Parse(
        {"x", "-InAWindow", "mine", "-sleepmargin", "8", "-steam", "-game", game_folder / "a b"});
    boot();
    EXPECT_FALSE(Window_IsFullscreen());
    EXPECT_EQ(Timing_GetSleepMargin(), 8);
    EXPECT_EQ(Builtin_Find("external_call"), -1);
    EXPECT_EQ(CommandLine_Split(g_Launch.command_line), g_Launch.parameters);
}

TEST_F(Startup, TheSplashIsFittedToTheWindow) {
    draws_kept = 1;
    load();
    game_folder.write("splash.png", as_text(PNG_Encode(TBitmap(4, 4, 0xFFFFFFFF))));
    Splash_Show(game_folder / "splash.png");
    EXPECT_EQ(gpu().counts.presents, 1);
    const TexturedVertex corner = gpu().take_draws().at(0).vertices<TexturedVertex>().at(0);
    EXPECT_EQ(std::pair(corner.x, corner.y), std::pair(80.0f, 0.0f));
}

TEST_F(Startup, FlattenedFilesNeverEscapeOrOverwrite) {
    const std::string escapes[] = {"..@out", "@tmp@out", "link@out", "taken@file"};
    for (const std::string& name : escapes) game_folder.write("game/" + name, "stays");
    game_folder.write("game/a@b@c.txt", "moved");
    game_folder.write("game/taken/file", "old");
    std::filesystem::create_directory_symlink(save_folder.path(), game_folder / "game/link");

    Shell_RestoreFlattenedFiles(game_folder / "game");
    EXPECT_EQ(game_folder.read("game/a/b/c.txt"), "moved");
    EXPECT_EQ(game_folder.read("game/taken/file"), "old");
    for (const std::string& name : escapes) EXPECT_EQ(game_folder.read("game/" + name), "stays") << name;
}

}  // namespace
}  // namespace skl::test

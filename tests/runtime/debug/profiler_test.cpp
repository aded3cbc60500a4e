#include "runtime/debug/profiler/profiler.h"

#include "runtime/core/calls/builtin.h"
#include "runtime/core/reports/profile.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"
#include "tests/support/event_test.h"

namespace skl::test {
namespace {

using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

// Each step takes 1 ms itself, and calls a script that takes 2 ms and then calls itself once.
struct Profiling : EventTest {
    Profiling() {
        game.rooms.push_back({.name = "room"});
        game.header.room_order = {0};
        setup.launch.command_line = "game -profiledump";
        on(worker, kEventStep, kStepNormal, [this](CInstance& self) {
            clock.advance(1000);
            Code_Execute(script, &self, &self);
            if (stop_in_step) Profiler_SetEnabled(false);
        });
    }

    void start(const std::string& path, int seconds) {
        setup.launch.profile_dump_file = path;
        setup.launch.profile_dump_seconds = seconds;
        boot();
        g_World.room->CreateInstance(0, 0, worker);
    }

    const int worker = add_object({});
    bool stop_in_step = false;
    const CCode& script =
        define("skl_Script_work", [this](ZVObjectBase* self, ZVObjectBase*, const Args& args) {
            clock.advance(2000);
            const RValue inner[] = {1};
            return args.has(0) ? VM_CallFunction(self, self, Builtin_Find("sqr"), inner)
                               : Code_Execute(script, self, self, inner);
        });
};

TEST_F(Profiling, TheDumpMergesAFunctionsNodesAndPutsTheCostliestFirst) {
    start("profile.txt", 0);
    step(400);
    EXPECT_EQ(save_folder.read("profile.txt"), "");
    shut_down();
    const std::string dump = save_folder.read("profile.txt");
    EXPECT_THAT(
        dump, testing::StartsWith(
                  "game -profiledump (Win32)\n\n"
                  "Frame Count:                   400\n"
                  "Frame total ms:                2000\n"
                  "Average frame time(ms):        5.00\n"
                  "Average step time(ms):         5.00\n\n"
                  "CALL                                               MS/FRAME     MS/CALL      CALLS/FRAME\n"
                  "skl_Script_work                                    6.000        3.000        2.000\n"
                  "[DoAStep]                                          5.000        5.000        1.000\n"));
    EXPECT_THAT(dump, ContainsRegex("\nskl_Object_0_3_0 +5.000 "));
    EXPECT_THAT(dump, ContainsRegex("\nsqr +0.000 +0.000 +1.000\n"));
    EXPECT_THAT(dump, HasSubstr("[HandleMouse]"));
}

TEST_F(Profiling, TheDumpIsRewrittenAtItsIntervalAndAFailureIsOnlyReported) {
    start(game_folder / "later/profile.txt", 1);
    step(50);
    EXPECT_THAT(take_console(), HasSubstr("later/profile.txt\n...FAILED to open file\n"));
    std::filesystem::create_directory(game_folder / "later");
    step(50);
    EXPECT_THAT(game_folder.read("later/profile.txt"), ContainsRegex("Frame Count: +95\n"));
}

TEST_F(Profiling, ADataFileThatForbidsDebuggingIsNeverMeasured) {
    game.header.debugger_disabled = true;
    start("profile.txt", 0);
    Profiler_SetEnabled(true);
    step();
    EXPECT_EQ(g_ProfileListener, nullptr);
    shut_down();
    EXPECT_THAT(take_console(), Not(HasSubstr("Dumping")));
}

TEST_F(Profiling, AFrameInWhichItIsDisabledClosesItsMarksAndIsNotCounted) {
    start("profile.txt", 0);
    stop_in_step = true;
    step(3);
    shut_down();
    EXPECT_THAT(save_folder.read("profile.txt"), ContainsRegex("Frame Count: +0\n.*\\[DoAStep\\] +5.000 "));
}

TEST_F(Profiling, OlderGamesAlsoSendEachFrameApart) {
    game.header.major_version = 1;
    load();
    Profiler_Init("", 0);
    Profiler_SetEnabled(true);
    for (const int time : {100, 300}) {
        Profiler_BeginFrame();
        {
            const ProfileScope step(ProfileRegion::DoAStep);
            clock.advance(time);
        }
        clock.advance(50);
        Profiler_EndFrame();
    }
    ByteWriter block, expected;
    Profiler_WriteToDebugger(block);
    expected.i32(2);
    expected.write(std::array{0.5f, 0.4f, 0.15f});
    expected.write(std::array{2, 0, 0, 0, 1, -1, 600021, 2, 400, -1, -1, 1});
    for (const int time : {100, 300})
        expected.write(std::array{time + 50, time, 2, 0, 0, ~0xFFFE, 600021, time, -1});
    EXPECT_EQ(block.data(), expected.data());
}

}  // namespace
}  // namespace skl::test

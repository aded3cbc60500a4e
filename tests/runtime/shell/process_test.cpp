// The whole process, from Engine_Main to the exit code.
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "runtime/platform/events.h"
#include "runtime/shell/process_main.h"
#include "tests/runtime/shell/shell_test.h"
#include "tests/support/x_server.h"

namespace skl::test {
namespace {

using testing::ExitedWithCode;

class ProcessDeathTest : public ShellTest {
protected:
    void write_game(const std::string& name = "data.win") {
        game_folder.write(name, as_text(pack::write_game_file(game)));
    }

    [[noreturn]] void run(std::vector<const char*> switches = {"-headless"}) {
        const std::string file = game_folder / "data.win";
        switches.insert(switches.begin(), {"skelvane", "-game", file.c_str()});
        std::_Exit(Engine_Main(static_cast<int>(switches.size()), switches.data()));
    }
};

TEST_F(ProcessDeathTest, ABadDataFileIsOneLineAndExitCode1) {
    const auto line = [](const std::string& reason) {
        return "^Unable to load /[^\n]*/data.win: " + reason + "[^\n]*\n$";
    };
    EXPECT_EXIT(run(), ExitedWithCode(1), line("the file is missing"));

    const std::string good(as_text(pack::write_game_file(game)));
    std::string wild_offset = good;
    wild_offset.replace(good.find("ROOM") + 12, 4, "\xF0\xFF\xFF\x7F");
    game.header.room_order = {0x10000000};
    const std::string wild_room(as_text(pack::write_game_file(game)));
    game.global_scripts = {"skl_GlobalScript_nowhere"};
    const std::pair<std::string, const char*> cases[] = {
        {"", "the file is empty"},
        {"This is no game at all.", "it is not a game data file"},
        {good.substr(0, good.size() / 2), "it is cut off"},
        {wild_offset, "chunk ROOM"},
        {wild_room, "chunk ROOM: the room order"},
        {std::string(as_text(pack::write_game_file(game))), "chunk CODE: .*skl_GlobalScript_nowhere"},
    };
    for (const auto& [contents, reason] : cases) {
        game_folder.write("data.win", contents);
        EXPECT_EXIT(run(), ExitedWithCode(1), line(reason));
    }
}

TEST_F(ProcessDeathTest, EachConsoleHasItsFile) {
    write_game();
    game_folder.write("options.ini", "[Linux]\nPreGraphicsInit=absent.so:start\n");
    const std::string release = game_folder / "release.txt", debug = game_folder / "debug.txt";
    EXPECT_EXIT(run({"-headless", "-exit", "-outputdebugstring", "-output", release.c_str(), "-debugoutput",
                     debug.c_str()}),
                ExitedWithCode(0), "Init Graphics\nGraphics: ");
    EXPECT_THAT(game_folder.read("release.txt"),
                testing::ContainsRegex(
                    "Create Window\nUnable to load library absent.so: [^\n]*\nInit Graphics\nInit Input\n"));
    EXPECT_THAT(game_folder.read("debug.txt"), testing::StartsWith("Graphics: "));
}

TEST_F(ProcessDeathTest, AFileThatCannotBeWrittenOrReadIsNamedOnce) {
    on(kEventStep, kStepNormal, [] { call("game_end"); });
    write_game();
    for (const char* name : {"-output", "-debugoutput", "-record"}) {
        EXPECT_EXIT(run({"-headless", "-exit", name, "/absent/file"}), ExitedWithCode(0),
                    "^Unable to write /absent/file: No such file or directory\n$");
    }
    const char* full = "^Unable to write /dev/full: No space left on device\n$";
    EXPECT_EXIT(run({"-headless", "-record", "/dev/full"}), ExitedWithCode(0), full);
    EXPECT_EXIT(run({"-headless", "-profiledump", "/dev/full", "0"}), ExitedWithCode(0), full);
    EXPECT_EXIT(run({"-headless", "-playback", "/absent/file"}), ExitedWithCode(0),
                "^Unable to read /absent/file: No such file or directory\n$");
}

TEST_F(ProcessDeathTest, AScriptErrorNamesObjectEventAndCallStack) {
    const CCode& script =
        define("skl_Script_fail", [](auto*, auto*, auto&) { return call("show_error", "100%s", false); });
    on(kEventStep, kStepNormal,
       [&] { VM_CallFunction(&GlobalObject(), &GlobalObject(), script.script_id()); });
    write_game();
    EXPECT_EXIT(run(), ExitedWithCode(1),
                "Step Event.*for object o_only:.*100%s.*skl_Script_fail.*skl_Object_0_3_0");
}

TEST_F(ProcessDeathTest, TheGamesHandlerChoosesTheExitCode) {
    const CCode& handler = define("skl_Script_handler", [](auto*, auto*, const Args& args) {
        return args.object(0)->GetMember("message") == RValue("oops") ? 7 : 8;
    });
    on(kEventCreate, 0, [&] {
        call("exception_unhandled_handler", handler.script_id());
        call("show_error", "oops", true);
    });
    write_game();
    EXPECT_EXIT(run(), ExitedWithCode(7), "^$");
}

TEST_F(ProcessDeathTest, ClosingTheWindowEndsTheGameWithExitCode0) {
    on(kEventStep, kStepNormal, [] { Events_InjectQuit(); });
    on(kEventOther, kOtherGameEnd, [] { std::fputs("game end", stderr); });
    write_game();
    EXPECT_EXIT(run(), ExitedWithCode(0), "^game end$");
}

TEST_F(ProcessDeathTest, SignalsNeverSkipTheShutdown) {
    int quit = 0;
    on(kEventStep, kStepNormal, [&] {
        for (const int signal : {SIGPIPE, SIGXFSZ, quit, quit}) std::raise(signal);
    });
    on(kEventOther, kOtherGameEnd, [] { std::fputs("game end", stderr); });
    write_game();
    for (const int signal : {SIGINT, SIGTERM}) {
        quit = signal;
        EXPECT_EXIT(run(), ExitedWithCode(0), "^game end$");
    }
}

TEST_F(ProcessDeathTest, FilesAreFoundFromADeletedFolder) {
    on(kEventStep, kStepNormal,
       [] { call("game_end", call("file_exists", "data.win") == RValue::boolean(true) ? 5 : 6); });
    write_game();
    const auto delete_folder = [&] {
        std::filesystem::create_directory(game_folder / "gone");
        std::filesystem::current_path(game_folder / "gone");
        std::filesystem::remove(game_folder / "gone");
    };
    EXPECT_EXIT((delete_folder(), run()), ExitedWithCode(5), "");
}

TEST_F(ProcessDeathTest, RunningOutOfMemoryIsSaidInWords) {
    on(kEventStep, kStepNormal, [] { throw std::bad_alloc(); });
    write_game();
    EXPECT_EXIT(run(), ExitedWithCode(1), "^The game ran out of memory.\n$");
}

TEST_F(ProcessDeathTest, AGameCanHandOverToAnother) {
    on(kEventStep, kStepNormal, [] {
        if (g_Launch.parameters.back() == "second game") call("game_end", 5);
        if (g_Launch.parameters.back() == "-headless")
            call("game_change", "next", "-game other.win \"second game\"");
    });
    write_game();
    write_game("next/other.win");
    EXPECT_EXIT(run(), ExitedWithCode(5), "");
}

TEST_F(ProcessDeathTest, NoDisplayAndBadSwitchesAreClearErrors) {
    write_game();
    for (const char* name : {"DISPLAY", "WAYLAND_DISPLAY", "XDG_RUNTIME_DIR", "SDL_VIDEODRIVER"})
        unsetenv(name);
    EXPECT_EXIT(run({}), ExitedWithCode(1), "Unable to open a window");
    EXPECT_EXIT(run({"-monitor", "left"}), ExitedWithCode(1), "-monitor needs a number");
    EXPECT_EXIT(run({"-record"}), ExitedWithCode(1), "-record needs a value");
    EXPECT_EXIT(run({"-headless", "-exit"}), ExitedWithCode(0), "^$");
}

// With an X server of its own.
class DisplayDeathTest : public ProcessDeathTest {
protected:
    // In the background, for as long as the server lives.
    void repeat_on_display(const std::string& command) const {
        std::ignore = std::system(format("(export DISPLAY=%s; while xdotool getmouselocation; do %s; sleep "
                                         "0.1; done) >/dev/null 2>&1 &",
                                         server.display().c_str(), command.c_str())
                                      .c_str());
    }

    // For the dying process, which is given a minute.
    void use_display() const {
        alarm(60);
        server.use();
        setenv("LC_ALL", "C", true);  // in some locales xdotool cannot read the name of SDL's box
    }

    const XServer server;
};

TEST_F(DisplayDeathTest, LosingTheDisplayIsOneLineAndExitCode1) {
    on(kEventCreate, 0, [&] { server.stop(); });
    write_game();
    EXPECT_EXIT((use_display(), run({"-noaudio"})), ExitedWithCode(1), "(^|\n)The [^\n]*display[^\n]*\n$");
}

TEST_F(DisplayDeathTest, LosingOnlyTheWindowEndsTheGameAsClosingItDoes) {
    on(kEventCreate, 0, [] {
        const auto window = reinterpret_cast<uintptr_t>(Window_Handle());
        std::ignore = std::system(format("xdotool windowclose %zu", window).c_str());
    });
    on(kEventOther, kOtherGameEnd, [] { std::fputs("game end", stderr); });
    write_game();
    const std::string console = game_folder / "console.txt";
    EXPECT_EXIT((use_display(), run({"-noaudio", "-debugoutput", console.c_str()})), ExitedWithCode(0),
                "game end$");
    EXPECT_THAT(game_folder.read("console.txt"), testing::HasSubstr("The display refused request"));
}

TEST_F(DisplayDeathTest, AFailedStartShowsABoxAndWaitsForIt) {
    // The box is visible before it listens, and a search fails when a window goes while it is looked at.
    repeat_on_display("xdotool search --onlyvisible --name Skelvane windowfocus && touch " +
                      game_folder / "seen" + " && xdotool key Return");
    EXPECT_EXIT((use_display(), Dialogs_Set(nullptr), run({})), ExitedWithCode(1), "Unable to load");
    EXPECT_TRUE(std::filesystem::exists(game_folder / "seen"));
}

TEST_F(DisplayDeathTest, OneRequestToQuitIsEnoughForABox) {
    const auto request_quit = [&] {
        repeat_on_display(
            format("xdotool search --onlyvisible --name Skelvane && kill -TERM %d && break", getpid()));
    };
    EXPECT_EXIT((use_display(), Dialogs_Set(nullptr), request_quit(), run({})), ExitedWithCode(1),
                "Unable to load");

    on(kEventCreate, 0, [] {
        std::raise(SIGTERM);
        call("show_message", "Text");
    });
    write_game();
    EXPECT_EXIT((use_display(), Dialogs_Set(nullptr), run({"-noaudio"})), ExitedWithCode(0), "");
}

}  // namespace
}  // namespace skl::test

#include "runtime/shell/process_main.h"

#include <cstdio>
#include <filesystem>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/platform/crash_report.h"
#include "runtime/platform/dialogs.h"
#include "runtime/platform/display_errors.h"
#include "runtime/platform/signals.h"
#include "runtime/platform/system.h"
#include "runtime/shell/command_line.h"
#include "runtime/shell/engine.h"
#include "runtime/shell/flattened_files.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

namespace fs = std::filesystem;

constexpr char kDefaultGameFile[] = "data.win";
constexpr int kFailure = 1;

fs::path program_folder() { return fs::path(Win32_GetExecutablePath()).parent_path(); }

void set_process_up(const LaunchOptions& launch) {
    Dialogs_SetHeadless(launch.headless);
    if (launch.headless) {
        Signals_TakeAsQuit();
    } else {
        Display_HandleErrors(
            [](const std::string& refusal) { g_DebugConsole.Output("%s", refusal.c_str()); });
    }
    Console_SetStandardOutput(!launch.headless);
    Console_SetDebuggerOutput(launch.output_debug_string);
    g_ReleaseConsole.SetOutputFile(launch.output_file);
    g_DebugConsole.SetOutputFile(launch.debug_output_file);
    if (!launch.crash_report_file.empty()) Crash_InstallReport(launch.crash_report_file);
}

EngineSetup setup_for(const LaunchOptions& launch) {
    EngineSetup setup;
    setup.launch = launch;
    setup.window = launch.headless ? WindowKind::None : WindowKind::Desktop;
    setup.audio = launch.headless ? AudioOutput::Clocked : AudioOutput::System;
    setup.system_pads = !launch.headless;
    return setup;
}

int run_game(const LaunchOptions& launch) {
    set_process_up(launch);
    const ScopeExit shut_down(Engine_Shutdown);
    Engine_StartUp(setup_for(launch));
    if (launch.exit_after_loading) return 0;
    Engine_StartGame();
    while (Engine_Frame()) {
    }
    Engine_EndGame();
    return g_World.exit_code;
}

// The new game's switches are its own, but a run without a display stays one.
LaunchOptions launch_of(const GameChange& change, const LaunchOptions& before) {
    std::vector<std::string> words = CommandLine_Split(change.parameters);
    words.insert(words.begin(), Win32_GetExecutablePath());
    LaunchOptions launch = CommandLine_Parse(std::move(words));
    launch.headless |= before.headless;
    launch.no_external_calls |= before.no_external_calls;
    launch.game_file = fs::path(before.game_file).parent_path() / change.folder /
                       (launch.game_file.empty() ? kDefaultGameFile : launch.game_file);
    return launch;
}

int run_games(std::vector<std::string> words) {
    LaunchOptions launch = CommandLine_Parse(std::move(words));
    if (launch.game_file.empty()) launch.game_file = program_folder() / kDefaultGameFile;
    while (true) {
        const int exit_code = run_game(launch);
        if (!Game_ChangePending) return exit_code;
        launch = launch_of(*Game_ChangePending, launch);
    }
}

int fail(const char* reason) {
    std::fprintf(stderr, "%s\n", reason);
    Dialogs_Get().ask({DialogRequest::Kind::Error, "Skelvane", reason});
    return kFailure;
}

}  // namespace

int Engine_Main(int argc, const char* const* argv) {
    Signals_SurviveFailedWrites();
    Shell_RestoreFlattenedFiles(program_folder());
    // Whoever mistypes a switch is at a terminal.
    Dialogs_SetHeadless(true);
    try {
        return run_games({argv, argv + argc});
    } catch (const FatalExit& exit) {
        return exit.exit_code;
    } catch (const std::bad_alloc&) {
        return fail("The game ran out of memory.");
    } catch (const std::exception& error) {
        return fail(error.what());
    }
}

}  // namespace skl

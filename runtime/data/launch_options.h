// How this run was asked to behave: the command line and "options.ini". The shell fills it in before anything
// else starts.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace skl {

struct LaunchOptions {
    std::vector<std::string> parameters;  // the whole command line, from the program's name on
    std::string command_line;             // the same as one text

    std::string game_file;
    bool exit_after_loading = false;
    bool headless = false;
    bool in_a_window = false;
    bool wallpaper = false;
    int monitor = 0;
    bool no_audio = false;
    bool no_direct_input = false;  // neither raw pads nor joystick events
    bool no_external_calls = false;
    std::optional<int> sleep_margin;
    bool alternate_sync = false;  // frames are timed by sleep, not by the display
    std::optional<int> seed;      // fixes the random generator, for a run that can be repeated

    std::string record_file;
    std::string playback_file;

    std::string output_file;
    std::string debug_output_file;
    bool output_debug_string = false;
    std::string crash_report_file;

    static constexpr uint32_t kOverlayShown = 0x2;
    static constexpr uint32_t kOverlayAudio = 0x10;
    static constexpr uint32_t kOverlaySyncGroup = 0x20;
    uint32_t debug_overlay_flags = 0;
    bool wait_for_debugger = false;  // no switch sets it: the start-up makes no server to wait on
    bool vm_trace = false;
    bool network_debug = false;
    std::string profile_dump_file;
    int profile_dump_seconds = 0;

    // "library:function", called once before the graphics start.
    std::string pre_graphics_call;
};

inline LaunchOptions g_Launch;

// A game that takes this one's place: the frame loop quits while one is pending, and the shell starts it.
struct GameChange {
    std::string folder;  // absolute, or from the folder of the running game's data file
    std::string parameters;
};

inline std::optional<GameChange> Game_ChangePending;

}  // namespace skl

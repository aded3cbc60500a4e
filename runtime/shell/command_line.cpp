#include "runtime/shell/command_line.h"

#include <algorithm>
#include <charconv>
#include <span>

#include "runtime/base/text.h"
#include "runtime/shell/engine.h"

namespace skl {
namespace {

// The words behind a switch.
struct SwitchValues {
    std::string text() {
        if (rest.empty()) throw StartupError("The switch " + name + " needs a value");
        return std::exchange(rest, rest.subspan(1)).front();
    }

    int number() {
        const std::string word = text();
        int value = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
        if (error != std::errc{} || *end)
            throw StartupError("The switch " + name + " needs a number, not " + word);
        return value;
    }

    std::string name;
    std::span<const std::string> rest;
};

template <auto Field>
void flag(LaunchOptions& options, SwitchValues&) {
    options.*Field = true;
}

template <auto Field>
void text(LaunchOptions& options, SwitchValues& values) {
    options.*Field = values.text();
}

template <auto Field>
void number(LaunchOptions& options, SwitchValues& values) {
    options.*Field = values.number();
}

void debug(LaunchOptions& options, SwitchValues&) {
    options.debug_overlay_flags |= LaunchOptions::kOverlayShown;
}

void audio_debug(LaunchOptions& options, SwitchValues&) {
    options.debug_overlay_flags |= LaunchOptions::kOverlayAudio;
}

void profile_dump(LaunchOptions& options, SwitchValues& values) {
    options.profile_dump_file = values.text();
    options.profile_dump_seconds = values.number();
}

struct SwitchRow {
    std::string_view name;
    void (*apply)(LaunchOptions&, SwitchValues&);
};

constexpr SwitchRow kSwitches[] = {
    {"-audiodebug", audio_debug},
    {"-crashdump", text<&LaunchOptions::crash_report_file>},
    {"-debug", debug},
    {"-debugoutput", text<&LaunchOptions::debug_output_file>},
    {"-exit", flag<&LaunchOptions::exit_after_loading>},
    {"-game", text<&LaunchOptions::game_file>},
    {"-headless", flag<&LaunchOptions::headless>},
    {"-inawindow", flag<&LaunchOptions::in_a_window>},
    {"-monitor", number<&LaunchOptions::monitor>},
    {"-networkdebug", flag<&LaunchOptions::network_debug>},
    {"-noaudio", flag<&LaunchOptions::no_audio>},
    {"-nodirectinput", flag<&LaunchOptions::no_direct_input>},
    {"-output", text<&LaunchOptions::output_file>},
    {"-outputdebugstring", flag<&LaunchOptions::output_debug_string>},
    {"-playback", text<&LaunchOptions::playback_file>},
    {"-profiledump", profile_dump},
    {"-record", text<&LaunchOptions::record_file>},
    {"-seed", number<&LaunchOptions::seed>},
    {"-sleepmargin", number<&LaunchOptions::sleep_margin>},
    {"-steam", flag<&LaunchOptions::no_external_calls>},
    {"-vmtrace", flag<&LaunchOptions::vm_trace>},
    {"-wallpaper", flag<&LaunchOptions::wallpaper>},
};

std::string joined(const std::vector<std::string>& words) {
    std::string line;
    for (const std::string& word : words) {
        if (!line.empty()) line += ' ';
        line += word.find(' ') == word.npos ? word : '"' + word + '"';
    }
    return line;
}

}  // namespace

LaunchOptions CommandLine_Parse(std::vector<std::string> words) {
    LaunchOptions options;
    SwitchValues values{"", std::span(words).subspan(!words.empty())};
    while (!values.rest.empty()) {
        values.name = ascii_lower(values.text());
        const auto* row = std::ranges::find(kSwitches, values.name, &SwitchRow::name);
        if (row != std::end(kSwitches)) row->apply(options, values);
    }
    options.command_line = joined(words);
    options.parameters = std::move(words);
    return options;
}

std::vector<std::string> CommandLine_Split(std::string_view text) {
    std::vector<std::string> words;
    bool in_word = false;
    bool in_quotes = false;
    for (const char c : text) {
        if ((c == ' ' || c == '\t') && !in_quotes) {
            in_word = false;
            continue;
        }
        if (!std::exchange(in_word, true)) words.emplace_back();
        if (c == '"') {
            in_quotes = !in_quotes;
        } else {
            words.back() += c;
        }
    }
    return words;
}

}  // namespace skl

#include "runtime/input/raw_stream.h"

#include <fstream>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/file_errors.h"
#include "runtime/input/frame_codec.h"

namespace skl {
namespace {

struct State {
    bool playing = false;
    std::ifstream playback;
    std::string record_file;
    std::ofstream record;
} g_stream;

void give_up_recording() {
    Report_UnwrittenFile(g_stream.record_file);
    g_stream.record.close();
}

template <typename Field>
void transfer(InputFrame& frame, Field field) {
    constexpr bool Switch::*kFlags[] = {&Switch::down, &Switch::released, &Switch::pressed};
    KeyboardState& keyboard = frame.keyboard;

    field(keyboard.last_char);
    keyboard.text.resize(kLongestTypedText + 1);
    for (char32_t& character : keyboard.text) field(character);
    keyboard.text.resize(std::min(keyboard.text.find(U'\0'), kLongestTypedText));
    field(keyboard.last_key);
    field(keyboard.current_key);
    for (const auto flag : kFlags) {
        for (Switch& key : keyboard.keys) field(key.*flag);
    }

    for (MouseState& mouse : frame.mice) field(mouse.last_button);
    for (MouseState& mouse : frame.mice) field(mouse.current_button);
    for (const auto flag : kFlags) {
        for (MouseState& mouse : frame.mice) {
            for (Switch& button : mouse.buttons) field(button.*flag);
        }
    }
    for (MouseState& mouse : frame.mice) field(mouse.wheel_up);
    for (MouseState& mouse : frame.mice) field(mouse.wheel_down);
    for (ScreenPoint* point : {&frame.cursor_on_screen, &frame.mice[0].position}) {
        field(point->x);
        field(point->y);
    }
}

}  // namespace

void RawStream_Open(const std::string& record_file, const std::string& playback_file) {
    RawStream_Close();
    g_stream.playing = !playback_file.empty();
    if (g_stream.playing) {
        g_stream.playback.open(playback_file, std::ios::binary);
        if (!g_stream.playback.is_open()) {
            Report_UnreadFile(playback_file);
            g_ReleaseConsole.Output("Unable to open input file %s\n", playback_file.c_str());
        }
    } else if (!record_file.empty()) {
        g_stream.record_file = record_file;
        g_stream.record.open(record_file, std::ios::binary);
        if (!g_stream.record.is_open()) give_up_recording();
    }
}

void RawStream_Close() { g_stream = {}; }

bool RawStream_PlayFrame(InputFrame& frame) {
    if (!g_stream.playing) return false;
    std::array<char, kRawFrameSize> block;
    if (g_stream.playback.read(block.data(), block.size())) {
        ByteReader in(as_bytes({block.data(), block.size()}));
        transfer(frame, FieldReader<uint8_t>{in});
    }
    return true;
}

void RawStream_RecordFrame(const InputFrame& frame) {
    if (!g_stream.record.is_open()) return;
    ByteWriter out;
    InputFrame copy = frame;
    transfer(copy, FieldWriter<uint8_t>{out});
    if (!(g_stream.record << as_text(out.data()) << std::flush)) give_up_recording();
}

}  // namespace skl

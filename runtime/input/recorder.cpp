#include "runtime/input/recorder.h"

#include <optional>

#include "runtime/core/library/random.h"
#include "runtime/core/reports/console.h"
#include "runtime/input/frame_codec.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/storage/async.h"
#include "runtime/storage/compression.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

constexpr int32_t kVersion = 20817;
constexpr size_t kFrameCountOffset = 80;
constexpr size_t kEndSlack = 16;
constexpr char kNoText[] = "\x04";

struct State {
    std::string text = kNoText;
    int flags = 0;
    bool recording = false;
    bool playing = false;
    std::optional<ByteWriter> record;  // kept until it is saved
    uint32_t frame_count = 0;
    std::optional<Bytes> playback;
    size_t position = 0;
} g_recorder;

template <typename Field>
void transfer(Switch& state, Field field) {
    field(state.down);
    field(state.released);
    field(state.pressed);
}

template <typename Field>
void transfer(InputFrame& frame, Field field) {
    const int devices = g_recorder.flags & kRecordAllMice ? kMouseDevices
                        : g_recorder.flags & kRecordMouse ? 1
                                                          : 0;
    for (MouseState& mouse : std::span(frame.mice).first(devices)) {
        field(mouse.position.x);
        field(mouse.position.y);
        field(mouse.last_button);
        field(mouse.current_button);
        for (Switch& button : mouse.buttons) transfer(button, field);
        field(mouse.wheel_up);
        field(mouse.wheel_down);
    }
    if (!(g_recorder.flags & kRecordKeyboard)) return;
    KeyboardState& keyboard = frame.keyboard;
    field(keyboard.last_key);
    field(keyboard.current_key);
    for (Switch& key : keyboard.keys) transfer(key, field);
    field(keyboard.any_key.pressed);
    field(keyboard.any_key.released);
    field(keyboard.any_key.down);
}

void InputRecorder_RecordFrame() {
    ++g_recorder.frame_count;
    transfer(IO_Frame(), FieldWriter<int32_t>{*g_recorder.record});
}

// False at the end, which a frame that is cut short also is.
bool read_frame(InputFrame& frame) {
    ByteReader in(*g_recorder.playback, g_recorder.position);
    if (in.remaining() <= kEndSlack) return false;
    InputFrame played = frame;
    try {
        transfer(played, FieldReader<int32_t>{in});
    } catch (const ReadError&) {
        return false;
    }
    frame = std::move(played);
    return std::exchange(g_recorder.position, in.position()) != in.position();
}

void InputRecorder_PlayFrame() {
    if (!g_recorder.playback)
        return g_DebugConsole.Output("Unable to find PlayBuffer, can't playback frame\n");
    if (read_frame(IO_Frame())) return;
    g_DebugConsole.Output("Ending playback as we have reached the end of the buffer %zu\n",
                          g_recorder.playback->size());
    g_recorder.playing = false;
    Async_PostEvent(DS_Map_CreateWithPairs({{"type", "ReplayPlaybackStopped"}}), kAsyncSystem);
}

// Throws ReadError before it changes anything.
bool adopt(Bytes recording) {
    ByteReader in(recording);
    if (const int32_t version = in.i32(); version != kVersion) {
        g_DebugConsole.Output("Version mismatch in input playback %d to %d \n", version, kVersion);
        return false;
    }
    RandomState random;
    random.seed = in.u32();
    random.index = in.u32();
    random.words = in.read<decltype(random.words)>();
    if (random.index >= random.words.size()) throw ReadError("the generator's index is out of range");
    in.skip(4);
    const int32_t frame_count = in.i32();
    const int32_t flags = in.i32();
    g_recorder.text = in.c_string();

    Random_RestoreState(random);
    g_recorder.flags = flags;
    g_recorder.position = in.position();
    g_recorder.playback = std::move(recording);
    g_DebugConsole.Output("Found input playback of %d frames \n", frame_count);
    return true;
}

}  // namespace

void InputRecorder_StartRecording(int flags) {
    if (g_recorder.playing) return g_DebugConsole.Output("Input already playing back, can't record\n");
    if (g_recorder.recording) return g_DebugConsole.Output("Input already recording, can't record\n");
    if (g_recorder.record) return g_DebugConsole.Output("Record buffer already set, can't record\n");
    g_recorder.recording = true;
    g_recorder.flags = flags;
    g_recorder.frame_count = 0;

    const RandomState random = Random_SaveState();
    ByteWriter& out = g_recorder.record.emplace();
    out.i32(kVersion);
    out.u32(random.seed);
    out.u32(random.index);
    out.write(random.words);
    out.zeros(8);  // an unused word, and the frame count
    out.i32(flags);
    out.c_string(g_recorder.text);
}

void InputRecorder_Save(const std::string& name) {
    g_recorder.recording = false;
    if (!g_recorder.record)
        return g_DebugConsole.Output("Unable to find RecordBuffer, can't save recording\n");
    g_recorder.record->patch_u32(kFrameCountOffset, g_recorder.frame_count);
    const std::optional<Bytes> compressed = Zlib_Deflate(g_recorder.record->data());
    if (!compressed) return g_DebugConsole.Output("Unable to Compress buffer\n");
    if (!LoadSave_WriteSaveFile(name, *compressed)) {
        return g_DebugConsole.Output("Unable to save recording %s\n", name.c_str());
    }
    g_recorder.record.reset();
}

bool InputRecorder_Load(const std::string& name) {
    if (g_recorder.recording) {
        g_DebugConsole.Output("Input already recording, can't playback\n");
        return false;
    }
    std::optional<Bytes> file = LoadSave_ReadBundleFile(name);
    if (!file) file = LoadSave_ReadSaveFile(name);
    Inflated inflated = file ? Zlib_Inflate(*file) : Inflated{};
    try {
        if (inflated.bytes) return adopt(std::move(*inflated.bytes));
    } catch (const ReadError& error) {
        inflated.error = format("Bad input playback: %s\n", error.what());
    }
    g_DebugConsole.Output("%sUnable to load file unable to playback input %s\n", inflated.error.c_str(),
                          name.c_str());
    return false;
}

void InputRecorder_StartPlayback() {
    if (g_recorder.playing) return g_DebugConsole.Output("Input already playing back\n");
    if (g_recorder.recording) return g_DebugConsole.Output("Input already recording, can't playback\n");
    g_recorder.playing = true;
}

void InputRecorder_Step() {
    if (g_recorder.recording) {
        InputRecorder_RecordFrame();
    } else if (g_recorder.playing) {
        InputRecorder_PlayFrame();
    }
}

void InputRecorder_Reset() { g_recorder = {}; }

}  // namespace skl

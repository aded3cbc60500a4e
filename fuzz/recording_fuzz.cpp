// Plays the input back: compressed, as a script's recording, and as it is, as the stream of -playback.
#include "fuzz/fuzz.h"
#include "runtime/core/values/variables.h"
#include "runtime/input/raw_stream.h"
#include "runtime/input/recorder.h"
#include "runtime/storage/compression.h"

using namespace skl;

void fuzz::prepare() {
    engine().game = test::sample_game();
    engine().boot();
    RawStream_Open(engine().save_folder / "raw", "");
    InputRecorder_StartRecording(kRecordMouse | kRecordAllMice | kRecordKeyboard);
    engine().tap('A');
    InputRecorder_Save("input");
    RawStream_Close();
    write_seed("raw", engine().save_folder.read("raw"));
    write_seed("recording",
               as_text(Zlib_Inflate(as_bytes(engine().save_folder.read("input"))).bytes.value()));
}

void fuzz::try_input(ByteView input) {
    const auto play = [] {
        engine().step(3);
        for (const char* variable : {"keyboard_string", "keyboard_lastchar", "mouse_x"})
            BuiltinVar_Read(nullptr, BuiltinVar_FindByName(variable), kNoIndex);
    };
    engine().save_folder.write("input", as_text(Zlib_Deflate(input).value_or(Bytes{})));
    if (InputRecorder_Load("input")) {
        InputRecorder_StartPlayback();
        play();
        InputRecorder_Reset();
    }
    engine().save_folder.write("raw", as_text(input));
    RawStream_Open("", engine().save_folder / "raw");
    play();
    RawStream_Close();
}

// Loads the input as a sound of the data file, and mixes some of it.
#include "fuzz/fuzz.h"

void fuzz::prepare() {
    engine().setup.audio = skl::AudioOutput::Offline;
    write_seed("stereo", skl::as_text(pack::wav_image(std::vector<int16_t>(16, 1000), 2, 22050)));
}

void fuzz::try_input(skl::ByteView input) {
    engine().game.sounds = {{.name = "snd_input", .data = {input.begin(), input.end()}}};
    engine().load();
    skl::test::call("audio_sound_length", 0);
    skl::test::call("audio_play_sound", 0, 1, true);
    skl::Audio_MixOffline(256);
}

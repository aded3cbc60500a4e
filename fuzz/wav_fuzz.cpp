// Loads the input as a WAV image, and mixes some of it.
#include "fuzz/fuzz.h"
#include "runtime/audio/al/al.h"

using namespace skl::al;

void fuzz::prepare() {
    engine().setup.audio = skl::AudioOutput::Offline;
    engine().load();
    write_seed("stereo", skl::as_text(pack::wav_image(std::vector<int16_t>(16, 1000), 2, 22050)));
}

void fuzz::try_input(skl::ByteView input) {
    const int buffer = ZVOpenAL_LoadWavFromMemory(input);
    if (buffer == 0) return;
    const int source = alGenSource();
    alSourcei(source, AL_BUFFER, buffer);
    alSourcei(source, AL_LOOPING, true);
    ZVOpenAL_PlayWithListenerMask(source, 1);
    skl::Audio_MixOffline(64);
    alDeleteSource(source);
    alDeleteBuffer(buffer);
}

// Streams the input as an Ogg sound, with a loop and a seek. The checksums of its pages are mended first, or
// the container would drop every page that was changed.
#include "fuzz/fuzz.h"
#include "runtime/audio/al/al.h"
#include "runtime/audio/ogg/channel.h"
#include "runtime/storage/files/areas.h"
#include "tests/support/ogg_pages.h"

// When a damaged file holds several streams in a row, the decoder loses what it has allocated for the later
// ones.
extern "C" const char* __lsan_default_suppressions() { return "leak:libvorbisidec\n"; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }

void fuzz::prepare() {
    engine().setup.audio = skl::AudioOutput::Offline;
    engine().load();
    for (const std::string name : {"mono.ogg", "stereo.ogg"})
        write_seed(name, skl::as_text(skl::LoadSave_ReadWholeFile(TEST_STREAMS_FOLDER + name).value()));
}

void fuzz::try_input(skl::ByteView input) {
    skl::Bytes image(input.begin(), input.end());
    skl::test::mend_checksums(image);
    static const int source = skl::al::alGenSource();
    skl::StreamErrors errors;
    skl::SOggChannel channel(source, errors);
    channel.Play({"input", "", image, nullptr}, 0, {true, 0.1, 0.4}, 1);
    for (const float seconds : {0.3f, 0.05f, 1.9f}) {
        channel.Tick();
        skl::Audio_MixOffline(256);
        channel.Seek(seconds);
    }
    channel.Tick();
    channel.Stop();
    channel.Tick();
}

// Streams the input as an Ogg sound, with a loop and a seek. The checksums of its pages are mended first, or
// the container would drop every page that was changed.
#include <ogg/ogg.h>

#include <numeric>

#include "fuzz/fuzz.h"
#include "runtime/audio/al/al.h"
#include "runtime/audio/ogg/channel.h"
#include "runtime/storage/files/areas.h"

namespace {

void mend_checksums(skl::Bytes& image) {
    constexpr long kFixedHeader = 27;  // its last byte counts the segments, whose sizes follow
    for (std::span<uint8_t> rest = image; std::ssize(rest) >= kFixedHeader;) {
        const long header = kFixedHeader + rest[kFixedHeader - 1];
        if (header > std::ssize(rest)) return;
        const long body = std::accumulate(rest.begin() + kFixedHeader, rest.begin() + header, 0L);
        if (header + body > std::ssize(rest)) return;
        ogg_page page{rest.data(), header, rest.data() + header, body};
        ogg_page_checksum_set(&page);
        rest = rest.subspan(header + body);
    }
}

}  // namespace

void fuzz::prepare() {
    engine().setup.audio = skl::AudioOutput::Offline;
    engine().load();
    for (const std::string name : {"mono.ogg", "stereo.ogg"})
        write_seed(name, skl::as_text(skl::LoadSave_ReadWholeFile(TEST_STREAMS_FOLDER + name).value()));
}

void fuzz::try_input(skl::ByteView input) {
    skl::Bytes image(input.begin(), input.end());
    mend_checksums(image);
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

// Reads the headers of Ogg Vorbis streams before the decoder does, and keeps unsafe ones from it.
#pragma once

#include <ogg/ogg.h>

#include <map>

#include "runtime/base/bytes.h"

namespace skl {

class OggHeaderGuard {
public:
    OggHeaderGuard() { ogg_sync_init(&sync_); }
    ~OggHeaderGuard() { ogg_sync_clear(&sync_); }
    OggHeaderGuard(const OggHeaderGuard&) = delete;
    OggHeaderGuard& operator=(const OggHeaderGuard&) = delete;

    // To be asked about all that the decoder reads, in the same order. After the first refusal nothing
    // passes.
    bool Admit(ByteView bytes);
    bool refused() const { return refused_; }
    // What the decoder reads next lies elsewhere.
    void Restart();

private:
    struct Stream {
        explicit Stream(int serial) { ogg_stream_init(&state, serial); }
        ~Stream() { ogg_stream_clear(&state); }
        Stream(const Stream&) = delete;
        Stream& operator=(const Stream&) = delete;

        ogg_stream_state state;
        int channels = 1;
    };

    void TakePage(ogg_page& page);

    ogg_sync_state sync_;
    std::map<int, Stream> streams_;  // by serial number, until their headers are over
    bool refused_ = false;
};

}  // namespace skl

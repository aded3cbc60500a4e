#include "runtime/audio/ogg/header_guard.h"

#include <algorithm>
#include <string_view>

#include "runtime/audio/ogg/setup_header.h"

namespace skl {
namespace {

constexpr size_t kMostStreams = 16;  // that begin side by side

// A byte for its kind, and the name.
bool is_header(const ogg_packet& packet) {
    constexpr std::string_view kName = "vorbis";
    return packet.bytes > std::ssize(kName) && std::equal(kName.begin(), kName.end(), packet.packet + 1);
}

}  // namespace

bool OggHeaderGuard::Admit(ByteView bytes) {
    char* buffer = ogg_sync_buffer(&sync_, std::ssize(bytes));
    std::copy(bytes.begin(), bytes.end(), buffer);
    ogg_sync_wrote(&sync_, std::ssize(bytes));
    ogg_page page;
    // Below 0 it has skipped what is not a page.
    for (long size; !refused_ && (size = ogg_sync_pageseek(&sync_, &page)) != 0;)
        if (size > 0) TakePage(page);
    return !refused_;
}

void OggHeaderGuard::Restart() {
    ogg_sync_reset(&sync_);
    streams_.clear();
}

void OggHeaderGuard::TakePage(ogg_page& page) {
    const int serial = ogg_page_serialno(&page);
    if (ogg_page_bos(&page)) {
        streams_.erase(serial);
        streams_.try_emplace(serial, serial);
    }
    const auto found = streams_.find(serial);
    if (found == streams_.end()) return;

    Stream& stream = found->second;
    ogg_stream_pagein(&stream.state, &page);
    ogg_packet packet;
    for (int result; (result = ogg_stream_packetout(&stream.state, &packet)) != 0;) {
        if (result < 0) continue;  // a gap
        if (!is_header(packet)) return static_cast<void>(streams_.erase(found));
        constexpr int kIdentification = 1, kSetup = 5, kChannels = 11;
        const int kind = packet.packet[0];
        if (kind == kIdentification && packet.bytes > kChannels) stream.channels = packet.packet[kChannels];
        if (kind == kSetup && !Vorbis_IsSetupSafe(packet, stream.channels)) refused_ = true;
    }
    if (streams_.size() > kMostStreams) refused_ = true;
}

}  // namespace skl

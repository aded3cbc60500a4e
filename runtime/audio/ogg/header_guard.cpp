#include "runtime/audio/ogg/header_guard.h"

#include <algorithm>
#include <string_view>

namespace skl {
namespace {

constexpr int kSetupHeader = 5;
constexpr size_t kMostStreams = 16;  // that begin side by side

// Far above what encoders write. The decoder's own sums overflow from 32 dimensions on, it lays a book's
// entries out on the stack, and a few bytes can ask for millions of them.
constexpr long kMostDimensions = 31;
constexpr long kMostEntries = 1 << 14;
constexpr long kMostValues = 1 << 20;  // of all books together

// A byte for its kind, and the name.
bool is_header(const ogg_packet& packet) {
    constexpr std::string_view kName = "vorbis";
    return packet.bytes > std::ssize(kName) && std::equal(kName.begin(), kName.end(), packet.packet + 1);
}

int bits_of(long number) {
    int bits = 0;
    for (; number > 0; number >>= 1) ++bits;
    return bits;
}

// Reads the lengths of a book's code words. They must make up a whole tree, or the decoder leaves the book
// half made.
bool are_words_sound(oggpack_buffer& bits, long entries) {
    constexpr int kLongest = 32;
    uint64_t covered = 0;  // of 2^32
    long used = 0;
    const auto add = [&](long count, long length) {
        covered += static_cast<uint64_t>(count) << (kLongest - length);
        used += count;
    };
    if (oggpack_read(&bits, 1) != 0) {
        long length = oggpack_read(&bits, 5) + 1;
        for (long entry = 0; entry < entries; ++length) {
            const long count = oggpack_read(&bits, bits_of(entries - entry));
            if (count < 0 || count > entries - entry || length > kLongest) return false;
            add(count, length);
            entry += count;
        }
    } else {
        const bool sparse = oggpack_read(&bits, 1) != 0;
        for (long entry = 0; entry < entries; ++entry) {
            if (sparse && oggpack_read(&bits, 1) == 0) continue;
            const long length = oggpack_read(&bits, 5) + 1;
            if (length == 0) return false;
            add(1, length);
        }
    }
    return used <= 1 || covered == uint64_t{1} << kLongest;
}

// How many different values a dimension has when the entries are all their combinations.
long values_per_dimension(long entries, long dimensions) {
    const auto combinations = [&](long values) {
        long count = 1;
        for (long i = 0; i < dimensions && count <= entries; ++i) count *= values;
        return count;
    };
    long values = 0;
    while (combinations(values + 1) <= entries) ++values;
    return values;
}

bool is_codebook_sound(oggpack_buffer& bits, long& values_left) {
    constexpr long kMark = 0x564342;
    if (oggpack_read(&bits, 24) != kMark) return false;
    const long dimensions = oggpack_read(&bits, 16);
    const long entries = oggpack_read(&bits, 24);
    if (dimensions < 1 || dimensions > kMostDimensions || entries < 0 || entries > kMostEntries) return false;
    values_left -= entries * dimensions;
    if (values_left < 0 || !are_words_sound(bits, entries)) return false;

    const long lookup = oggpack_read(&bits, 4);
    if (lookup == 0) return true;
    if (lookup != 1 && lookup != 2) return false;
    oggpack_adv(&bits, 32 + 32);  // the lowest value and the step
    const long value_bits = oggpack_read(&bits, 4) + 1;
    oggpack_adv(&bits, 1);
    const long values = lookup == 1 ? values_per_dimension(entries, dimensions) : entries * dimensions;
    oggpack_adv(&bits, static_cast<int>(values * value_bits));
    return true;
}

bool is_setup_sound(const ogg_packet& packet) {
    oggpack_buffer bits;
    oggpack_readinit(&bits, packet.packet, static_cast<int>(packet.bytes));
    oggpack_adv(&bits, 7 * 8);  // kind and name
    long values_left = kMostValues;
    for (long books = oggpack_read(&bits, 8) + 1; books > 0; --books)
        if (!is_codebook_sound(bits, values_left)) return false;
    return true;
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

    ogg_stream_state& stream = found->second.state;
    ogg_stream_pagein(&stream, &page);
    ogg_packet packet;
    for (int result; (result = ogg_stream_packetout(&stream, &packet)) != 0;) {
        if (result < 0) continue;  // a gap
        if (!is_header(packet)) return static_cast<void>(streams_.erase(found));
        if (packet.packet[0] == kSetupHeader && !is_setup_sound(packet)) refused_ = true;
    }
    if (streams_.size() > kMostStreams) refused_ = true;
}

}  // namespace skl

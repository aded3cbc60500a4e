// Bytes that wait their turn: for the rest of a packet or a frame, or for room in the system's send buffer.
#pragma once

#include "runtime/platform/sockets.h"

namespace skl {

// The most that one packet, message or send queue may hold. A peer that needs more is disconnected.
inline constexpr size_t kMostPendingBytes = 64 << 20;

// Views stay valid until the next Keep or Trim.
class PendingBytes {
public:
    size_t size() const { return bytes_.size() - start_; }
    bool empty() const { return size() == 0; }
    ByteView bytes() const { return ByteView(bytes_).subspan(start_); }

    // Appends.
    void Keep(ByteView bytes) {
        if (start_ >= size()) bytes_.erase(bytes_.begin(), bytes_.begin() + std::exchange(start_, 0));
        bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
    }

    // Removes that many from the front, where they must be.
    std::span<uint8_t> Take(size_t count) {
        return std::span(bytes_).subspan(std::exchange(start_, start_ + count), count);
    }

    void Clear() { start_ = bytes_.size(); }

    // Gives back the room that a much larger content has left.
    void Trim() {
        constexpr size_t kSmallRoom = 4096;
        if (bytes_.capacity() <= std::max(3 * size(), kSmallRoom)) return;
        bytes_ = Bytes(bytes().begin(), bytes().end());
        start_ = 0;
    }

    // Removes what the stream takes. False when that has ended.
    bool WriteTo(ByteStream& stream) {
        const int written = empty() ? 0 : stream.write(bytes());
        Take(written == ByteStream::kEnded ? size() : written);
        return written != ByteStream::kEnded;
    }

private:
    Bytes bytes_;
    size_t start_ = 0;
};

}  // namespace skl

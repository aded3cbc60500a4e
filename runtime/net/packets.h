// Packets: the header that a framed send puts before its payload, and where a packet ends in a stream.
#pragma once

#include <optional>

#include "runtime/base/bytes.h"

namespace skl {

// Three words: the magic, this size and the payload's length.
inline constexpr uint32_t kPacketMagic = 0xDEADC0DE, kPacketHeaderSize = 12;
// A debugger's request begins with these two words and its whole length.
inline constexpr uint32_t kDebuggerMagic = 0xBE11C0DE, kDebuggerTag = 44;

Bytes Packet_Frame(ByteView payload);

// Without its header, if it has one. Nothing when the header declares more than follows.
std::optional<ByteView> Packet_Payload(ByteView packet);

bool Packet_IsForDebugger(ByteView packet);

struct PacketExtent {
    enum { Whole, Incomplete, Illegal } status;
    size_t size = 0;  // of a whole one
};

// The first packet of the bytes. Those that begin with no header are all one packet, except that from a peer
// that is known to frame its packets the mere start of a header waits for the rest.
PacketExtent Packet_Measure(ByteView bytes, bool peer_frames);

}  // namespace skl

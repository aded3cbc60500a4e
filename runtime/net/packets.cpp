#include "runtime/net/packets.h"

#include <algorithm>
#include <array>

#include "runtime/net/pending_bytes.h"

namespace skl {
namespace {

using Signature = std::array<uint32_t, 2>;
constexpr Signature kPacketSignature{kPacketMagic, kPacketHeaderSize};
constexpr Signature kDebuggerSignature{kDebuggerMagic, kDebuggerTag};

// As far as the bytes go. There must be some.
bool agrees_with(ByteView bytes, const Signature& signature) {
    return std::memcmp(bytes.data(), &signature, std::min(bytes.size(), sizeof signature)) == 0;
}

bool has_header(ByteView bytes, const Signature& signature) {
    return bytes.size() >= kPacketHeaderSize && agrees_with(bytes, signature);
}

size_t length_word(ByteView header) { return ByteReader(header, sizeof(Signature)).u32(); }

}  // namespace

Bytes Packet_Frame(ByteView payload) {
    ByteWriter packet;
    packet.write(kPacketSignature);
    packet.u32(static_cast<uint32_t>(payload.size()));
    packet.bytes(payload);
    return packet.take();
}

std::optional<ByteView> Packet_Payload(ByteView packet) {
    if (!has_header(packet, kPacketSignature)) return packet;
    if (length_word(packet) > packet.size() - kPacketHeaderSize) return std::nullopt;
    return packet.subspan(kPacketHeaderSize, length_word(packet));
}

bool Packet_IsForDebugger(ByteView packet) { return has_header(packet, kDebuggerSignature); }

PacketExtent Packet_Measure(ByteView bytes, bool peer_frames) {
    if (bytes.empty()) return {PacketExtent::Incomplete};
    const bool framed = agrees_with(bytes, kPacketSignature);
    if (!framed && !agrees_with(bytes, kDebuggerSignature)) return {PacketExtent::Whole, bytes.size()};
    if (bytes.size() < kPacketHeaderSize)
        return {peer_frames ? PacketExtent::Incomplete : PacketExtent::Whole, bytes.size()};

    const size_t size = length_word(bytes) + (framed ? kPacketHeaderSize : 0);
    if (size < kPacketHeaderSize || size > kMostPendingBytes) return {PacketExtent::Illegal};
    return {size <= bytes.size() ? PacketExtent::Whole : PacketExtent::Incomplete, size};
}

}  // namespace skl

#include "runtime/net/websocket/frames.h"

#include <array>

#include "runtime/net/random_word.h"

namespace skl {
namespace {

constexpr uint8_t kFinal = 0x80, kOpcodeBits = 0x0F;
constexpr uint8_t kMasked = 0x80, kLengthBits = 0x7F;
constexpr uint8_t kTwoByteLength = 126, kEightByteLength = 127;
constexpr size_t kFixedHeaderSize = 2;

using MaskKey = std::array<uint8_t, 4>;

struct FrameHeader {
    size_t size;
    uint64_t payload_size;
    std::optional<MaskKey> key{};
};

size_t length_bytes(uint8_t code) { return code == kEightByteLength ? 8 : code == kTwoByteLength ? 2 : 0; }

void apply_mask(std::span<uint8_t> payload, MaskKey key) {
    for (size_t i = 0; i < payload.size(); ++i) payload[i] ^= key[i % key.size()];
}

// Nothing while some of it is missing.
std::optional<FrameHeader> read_header(ByteView bytes) {
    if (bytes.size() < kFixedHeaderSize) return std::nullopt;
    const bool masked = bytes[1] & kMasked;
    const uint8_t code = bytes[1] & kLengthBits;
    FrameHeader header{.size = kFixedHeaderSize + length_bytes(code) + (masked ? sizeof(MaskKey) : 0),
                       .payload_size = code < kTwoByteLength ? code : 0u};
    if (bytes.size() < header.size) return std::nullopt;
    ByteReader reader(bytes, kFixedHeaderSize);
    for (const uint8_t byte : reader.bytes(length_bytes(code)))
        header.payload_size = header.payload_size << 8 | byte;
    if (masked) header.key = reader.read<MaskKey>();
    return header;
}

bool is_data(WebSocketOpcode opcode) { return opcode <= WebSocketOpcode::Binary; }
bool is_control(WebSocketOpcode opcode) {
    return opcode >= WebSocketOpcode::Close && opcode <= WebSocketOpcode::Pong;
}

}  // namespace

Bytes WebSocket_WriteFrame(WebSocketOpcode opcode, ByteView payload, bool masked) {
    const size_t size = payload.size();
    const uint8_t code = size < kTwoByteLength ? size
                         : size <= UINT16_MAX  ? kTwoByteLength
                                               : kEightByteLength;
    const auto key = std::bit_cast<MaskKey>(masked ? Network_RandomWord() : 0);
    ByteWriter writer;
    writer.u8(kFinal | static_cast<uint8_t>(opcode));
    writer.u8(code | (masked ? kMasked : 0));
    for (size_t i = length_bytes(code); i-- > 0;) writer.u8(static_cast<uint8_t>(size >> 8 * i));
    if (masked) writer.write(key);
    writer.bytes(payload);
    Bytes frame = writer.take();
    if (masked) apply_mask(std::span(frame).last(size), key);
    return frame;
}

std::optional<WebSocketMessage> WebSocketReader::next(PendingBytes& stash) {
    while (!stash.empty()) {
        const uint8_t first = stash.bytes()[0];
        const auto opcode = static_cast<WebSocketOpcode>(first & kOpcodeBits);
        if (!is_data(opcode) && !is_control(opcode))
            return WebSocketMessage{opcode, stash.Take(stash.size())};

        const std::optional<FrameHeader> header = read_header(stash.bytes());
        if (!header) break;
        const bool continues = opcode == WebSocketOpcode::Continuation;
        if (header->payload_size > kMostPendingBytes - (continues ? fragments_.size() : 0))
            return WebSocketMessage{WebSocketOpcode::TooLarge};
        if (stash.size() < header->size + header->payload_size) break;

        const std::span payload = stash.Take(header->size + header->payload_size).subspan(header->size);
        if (header->key) apply_mask(payload, *header->key);
        if (is_control(opcode)) return WebSocketMessage{opcode, payload};
        if (!continues) {
            type_ = opcode;
            fragments_.Clear();
            if (first & kFinal) return WebSocketMessage{type_, payload};
        }
        fragments_.Keep(payload);
        if (first & kFinal) return WebSocketMessage{type_, fragments_.Take(fragments_.size())};
    }
    return std::nullopt;
}

}  // namespace skl

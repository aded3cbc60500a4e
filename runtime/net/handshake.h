// What the two ends of a connection that is not raw say before any packet: the server greets, the client
// answers, and the server replies.
#pragma once

#include <array>

#include "runtime/base/bytes.h"

namespace skl {

inline constexpr std::string_view kGreeting{"SK:Rirere-Connect", 18};  // with its NUL
inline constexpr std::string_view kRefusal = "SK:BYE";

// Two words that name the sender's role, and the message's length.
using HandshakeWords = std::array<uint32_t, 3>;
inline constexpr size_t kAnswerSize = 16, kReplySize = 12;
inline constexpr HandshakeWords kAnswerWords{0x6C656B53, 0x746E6C43, kAnswerSize};
inline constexpr HandshakeWords kReplyWords{0x6C656B53, 0x72767253, kReplySize};

inline Bytes Handshake_Message(const HandshakeWords& words) {
    ByteWriter message;
    message.write(words);
    message.zeros(words.back() - sizeof words);
    return message.take();
}

}  // namespace skl

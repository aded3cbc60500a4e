// WebSocket frames (RFC 6455, section 5), for both ends.
#pragma once

#include "runtime/net/pending_bytes.h"

namespace skl {

// A peer may send any number up to 15.
enum class WebSocketOpcode {
    Continuation = 0,
    Text = 1,
    Binary = 2,
    Close = 8,
    Ping = 9,
    Pong = 10,
    TooLarge = 16,  // the reader's own: the connection cannot go on
};

// One final frame. A client masks its frames.
Bytes WebSocket_WriteFrame(WebSocketOpcode opcode, ByteView payload, bool masked);

struct WebSocketMessage {
    WebSocketOpcode opcode;
    ByteView payload{};  // of an unknown opcode, all that was in the stash
};

class WebSocketReader {
public:
    // Takes the next whole message or control frame out of the stash. It is valid until either changes.
    std::optional<WebSocketMessage> next(PendingBytes& stash);

    // Of the fragments that wait for the rest of their message.
    size_t size() const { return fragments_.size(); }
    void Trim() { fragments_.Trim(); }

private:
    WebSocketOpcode type_ = WebSocketOpcode::Binary;  // of the message that is being put together
    PendingBytes fragments_;
};

}  // namespace skl

// The opening exchange and the frames. However the bytes are cut, the messages must be the same.
#include "fuzz/fuzz.h"
#include "runtime/net/websocket/frames.h"
#include "runtime/net/websocket/upgrade.h"
#include "tests/support/plain_socket.h"

using namespace skl;

namespace {

// Written out again, up to the first that ends the reading.
Bytes messages_of(ByteView input, size_t piece) {
    ByteWriter messages;
    WebSocketReader reader;
    PendingBytes stash;
    for (size_t start = 0; start < input.size(); start += piece) {
        stash.Keep(input.subspan(start, std::min(piece, input.size() - start)));
        while (const std::optional<WebSocketMessage> message = reader.next(stash)) {
            const WebSocketOpcode opcode = message->opcode;
            if (opcode > WebSocketOpcode::Binary && opcode != WebSocketOpcode::Ping) return messages.take();
            messages.bytes(WebSocket_WriteFrame(opcode, message->payload, false));
        }
    }
    return messages.take();
}

}  // namespace

void fuzz::prepare() {
    write_seed("request", test::kPlainUpgrade);
    write_seed("response", WebSocket_AnswerUpgrade(test::kPlainUpgrade).response);
    write_seed("url", "wss://host:81/path?query");
    write_seed("fragments", "\x01\x02he\x89\x01p\x80\x03llo");
    write_seed("masked", as_text(WebSocket_WriteFrame(WebSocketOpcode::Binary, Bytes(200), true)));
}

void fuzz::try_input(ByteView input) {
    PendingBytes stash;
    stash.Keep(input);
    size_t searched = 0;
    if (const std::optional<ByteView> head = WebSocket_TakeHead(stash, "", searched)) {
        WebSocket_AnswerUpgrade(as_text(*head));
        WebSocket_IsUpgraded(as_text(*head), "dGhlIHNhbXBsZSBub25jZQ==");
    }
    if (const std::optional<WebSocketUrl> url = WebSocketUrl_Parse(as_text(input), false))
        WebSocket_UpgradeRequest(*url, "key", url->path);

    const Bytes whole = messages_of(input, input.size());
    if (messages_of(input, 1) != whole || messages_of(whole, 7) != whole) std::abort();
}

// The client's way to an open WebSocket. From then on its socket reads and writes frames on the stream, as a
// server's connection does.
#pragma once

#include "runtime/net/pending_bytes.h"
#include "runtime/net/websocket/url.h"
#include "runtime/platform/web_stream.h"

namespace skl {

class WebSocketClient {
public:
    // Starts to connect. The id is for the console.
    WebSocketClient(int id, const WebSocketUrl& url, const std::optional<std::string>& sub_protocol);

    // Carries the connect on, without waiting. To be called until it is no longer pending.
    Progress GetConnectionState();

    ByteStream& stream() { return *stream_; }
    std::unique_ptr<ByteStream> TakeStream() { return std::move(stream_); }
    // What came after the server's response in the same read.
    ByteView Surplus() const { return response_.bytes(); }

private:
    Progress Fail(const char* reason) const;

    const int id_;
    const std::string key_;
    std::unique_ptr<WebStream> stream_;
    std::optional<PendingBytes> request_;
    PendingBytes response_;
    size_t searched_ = 0;
};

}  // namespace skl

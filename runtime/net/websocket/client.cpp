#include "runtime/net/websocket/client.h"

#include <array>

#include "runtime/core/reports/console.h"
#include "runtime/net/websocket/upgrade.h"

namespace skl {

WebSocketClient::WebSocketClient(int id, const WebSocketUrl& url,
                                 const std::optional<std::string>& sub_protocol)
    : id_(id), key_(WebSocket_NewKey()), stream_(WebStream_Open(url.host, url.port, url.secure)) {
    if (const std::optional<std::string> request = WebSocket_UpgradeRequest(url, key_, sub_protocol))
        request_.emplace().Keep(as_bytes(*request));
}

Progress WebSocketClient::GetConnectionState() {
    if (!request_) return Fail("the sub-protocol holds a control character");
    const Progress transport = stream_->connect_progress();
    if (transport != Progress::Done)
        return transport == Progress::Failed ? Fail(stream_->failure()) : transport;

    std::array<uint8_t, kLongestHead> room;
    const int count = request_->WriteTo(*stream_) ? stream_->read(room) : ByteStream::kEnded;
    if (count == ByteStream::kEnded) return Fail("the server closed the connection");
    response_.Keep(ByteView(room).first(count));

    const std::optional<ByteView> head = WebSocket_TakeHead(response_, "HTTP/", searched_);
    if (!head) return Progress::Pending;
    if (!WebSocket_IsUpgraded(as_text(*head), key_)) return Fail("the server did not accept the upgrade");
    g_DebugConsole.Output("Socket(%d): WebSocket connection established\n", id_);
    return Progress::Done;
}

Progress WebSocketClient::Fail(const char* reason) const {
    g_DebugConsole.Output("Socket(%d): WebSocket connection failed\n", id_);
    g_DebugConsole.Output("Socket(%d): %s\n", id_, reason);
    return Progress::Failed;
}

}  // namespace skl

// From the bytes that arrive to events: WebSocket frames are undone first, then packets are cut out.
#include <algorithm>

#include "runtime/net/diagnostics.h"
#include "runtime/net/handshake.h"
#include "runtime/net/reliable.h"
#include "runtime/net/server.h"
#include "runtime/net/websocket/upgrade.h"

namespace skl {
namespace {

// Shared under the socket mutex; nothing stays in it.
std::array<uint8_t, 1 << 20> g_read_room;

}  // namespace

bool zvSocket::Receive(int64_t& allowance) {
    const auto most = std::clamp<int64_t>(allowance, kCostOfPacket, g_read_room.size());
    const std::span room = std::span(g_read_room).first(most);
    const int count = Read(room);
    if (count == ByteStream::kEnded) return false;
    if (!MayHoldMore(count)) {
        g_DebugConsole.Output("Socket(%d): Too much is waiting for its rest, closing.\n", id);
        Close();
        return false;
    }
    (IsWebSocket() ? frame_stash_ : packet_stash_).Keep(room.first(count));
    allowance -= count;
    backlog_ = count > 0;
    return true;
}

// Reads, unless earlier bytes still wait, and repeats the step for as long as that finds something to do.
template <typename Step>
bool zvSocket::Pump(int64_t& allowance, Step step) {
    if (allowance > 0 && !backlog_ && !Receive(allowance)) return false;
    while (backlog_ && allowance > 0) {
        backlog_ = step() && IsOpen();
        if (backlog_) allowance -= kCostOfPacket;
    }
    return IsOpen();
}

Progress zvSocket::ReadExactly(std::span<uint8_t> message) {
    int64_t allowance = kStepAllowance;
    const bool alive =
        Pump(allowance, [&] { return IsWebSocket() && packet_stash_.empty() && NextWebSocketMessage(); });
    if (IsWebSocket() && !packet_stash_.empty() && packet_stash_.size() != message.size())
        return Progress::Failed;
    if (packet_stash_.size() < message.size()) return alive ? Progress::Pending : Progress::Failed;
    std::ranges::copy(packet_stash_.Take(message.size()), message.begin());
    backlog_ = !packet_stash_.empty() || !frame_stash_.empty();
    return Progress::Done;
}

bool zvSocket::ProcessStream(int64_t& allowance) {
    const bool is_web_client = client_ != nullptr;
    const bool alive = Pump(allowance, [&] {
        std::optional<ByteView> packet = NextPacket();
        if (!packet) {
            if (!IsWebSocket() || state == SocketState::AwaitingUpgrade || !NextWebSocketMessage())
                return false;
            packet = NextPacket();  // the two cost no more than one
        }
        if (!packet) return true;
        if (owner_)
            owner_->Deliver(*this, *packet, message_type_);
        else
            Deliver(*packet, message_type_);
        return true;
    });
    frame_stash_.Trim();
    packet_stash_.Trim();
    frames_.Trim();
    if (!alive && is_web_client) {
        g_DebugConsole.Output("Socket(%d) - Lost connection to %s\n", id, remote.ip.c_str());
        state = SocketState::Closed;
        Close();
    }
    return alive;
}

// A stream may be cut anywhere, even within a header. A WebSocket message comes whole.
PacketExtent zvSocket::MeasurePacket() const {
    return Packet_Measure(packet_stash_.bytes(), made_handshake && !IsWebSocket());
}

// The upgrade request and the handshake's answer count as packets.
std::optional<ByteView> zvSocket::NextPacket() {
    if (state == SocketState::AwaitingUpgrade)
        return WebSocket_TakeHead(frame_stash_, kUpgradeMethod, head_searched_);
    if (state == SocketState::AwaitingAnswer) {
        if (packet_stash_.size() < kAnswerSize) return std::nullopt;
        return packet_stash_.Take(kAnswerSize);
    }
    const PacketExtent extent = MeasurePacket();
    if (extent.status == PacketExtent::Whole) return packet_stash_.Take(extent.size);
    if (extent.status == PacketExtent::Illegal) {
        g_DebugConsole.Output("Socket(%d): Illegal packet length, closing.\n", id);
        Close();
    }
    return std::nullopt;
}

// Moves a message to the packet stash, or deals with a control frame. False when there was neither.
bool zvSocket::NextWebSocketMessage() {
    const std::optional<WebSocketMessage> message = frames_.next(frame_stash_);
    if (!message) return false;
    switch (message->opcode) {
        case WebSocketOpcode::Text:
        case WebSocketOpcode::Binary: KeepMessage(*message); return true;
        case WebSocketOpcode::Ping: SendFrame(WebSocketOpcode::Pong, message->payload); return true;
        case WebSocketOpcode::Pong: return true;
        case WebSocketOpcode::Close: AnswerClose(message->payload); return false;
        case WebSocketOpcode::TooLarge:
            g_DebugConsole.Output("Socket(%d): WebSocket message is too large, closing.\n", id);
            Close();
            return false;
        default:
            g_DebugConsole.Output("Socket(%d): Unknown WebSocket opcode %d (header is 0x%x, length is %zu)\n",
                                  id, static_cast<int>(message->opcode), message->payload[0],
                                  message->payload.size());
            return false;
    }
}

void zvSocket::KeepMessage(const WebSocketMessage& message) {
    message_type_ = message.opcode == WebSocketOpcode::Text ? MessageType::Text : MessageType::Binary;
    packet_stash_.Keep(message.payload);
    if (client_ && MeasurePacket().status == PacketExtent::Incomplete)
        g_DebugConsole.Output("Got a WebSocket message, but UnpackSKS() didn't like it, dropping!\n");
}

void zvSocket::AnswerClose(ByteView payload) {
    const ByteView code = payload.first(payload.size() < 2 ? 0 : 2);
    if (owner_ && code.empty()) g_DebugConsole.Output("Socket(%d): Connection closed, no error.\n", id);
    if (owner_ && !code.empty())
        g_DebugConsole.Output("Socket(%d): Connection closed, error code %d.\n", id, code[0] << 8 | code[1]);
    SendFrame(WebSocketOpcode::Close, code);
    Leave();
}

void zvSocket::ProcessDatagrams(int64_t& allowance) {
    SocketAddress sender;
    while (allowance > 0) {
        const int count = handle_.read_from(g_read_room, sender);
        if (count < 0) return;
        allowance -= count + kCostOfPacket;
        if (count == 0) continue;
        remote = {sender.ip_text(), sender.port, sender.port};
        std::optional<ByteView> packet = ByteView(g_read_room).first(count);
        if (reliable) packet = Rely_Unpack(id, *packet, remote.ip, remote.port);
        if (packet) Deliver(*packet);
    }
}

void zvSocket::Deliver(ByteView packet, MessageType type) {
    Socket_Trace("RCV : ", packet);
    if (const std::optional<ByteView> payload = Packet_Payload(packet))
        Network_PostDataEvent(id, remote, *payload, type);
}

}  // namespace skl

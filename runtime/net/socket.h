// zvSocket: a client's socket, a server's listening socket, or the server's end of a connection.
//
// Handles never block. What the system does not take at once is queued, and goes out with later polls. While
// a client's queue is full its sends are refused, after a wait if its connect waited too.
#pragma once

#include <memory>

#include "runtime/net/events.h"
#include "runtime/net/packets.h"
#include "runtime/net/websocket/client.h"
#include "runtime/net/websocket/frames.h"

namespace skl {

class zvServer;

// So that a flood can neither hold up a frame nor fill the memory with events, all sockets together take in
// only so much in one step: about a thousand packets, whose events take some 10 ms. Each byte costs one, too.
// The rest waits.
inline constexpr int64_t kCostOfPacket = 4096, kStepAllowance = 1024 * kCostOfPacket;

// Scripts may pass any number.
enum SocketKind : uint32_t {
    eSocketType_tcp = 0,
    eSocketType_udp = 1,
    eSocketType_bluetooth = 2,
    eSocketType_ws = 6,
    eSocketType_wss = 7,
};

constexpr bool Socket_IsWebKind(SocketKind kind) { return kind == eSocketType_ws || kind == eSocketType_wss; }
constexpr bool Socket_IsUsableKind(SocketKind kind) {
    return kind == eSocketType_tcp || kind == eSocketType_udp || Socket_IsWebKind(kind);
}

enum class SocketState { New, AwaitingAnswer, Connected, Closed, AwaitingUpgrade };

// Why a send failed.
enum : int { kSocketError = -1, kSendFailed = -2, kSendShort = -3 };

std::optional<SocketAddress> Socket_ResolveAddress(const std::string& host, int port = 0);
std::optional<std::string> Socket_ResolveToText(const std::string& host);

class zvSocket {
public:
    explicit zvSocket(SocketKind kind) : kind_(kind) {}
    // A connection that the server has accepted.
    zvSocket(OsSocket handle, SocketKind kind, zvServer& owner)
        : kind_(kind), owner_(&owner), handle_(std::move(handle)) {}

    SocketKind kind() const { return kind_; }
    zvServer* owner() const { return owner_; }
    const OsSocket& handle() const { return handle_; }
    bool IsWebSocket() const { return Socket_IsWebKind(kind_); }
    bool IsDatagram() const { return kind_ == eSocketType_udp; }
    bool IsOpen() const { return handle_ || client_; }

    // Of a server's connection: it owes the upgrade or the answer to the greeting, in the time that a connect
    // has.
    void Await(SocketState debt);
    bool IsOpening() const {
        return state == SocketState::AwaitingUpgrade || state == SocketState::AwaitingAnswer;
    }
    bool HasTimedOut() const;

    // Setting up. The results are 0 or kSocketError.
    void CreateOSSocket();
    // The same with the options of a listening socket.
    int Open(bool reset_on_close = false);
    int Bind(SocketAddress address, bool to_listen = false);
    int Listen(int backlog);
    OsSocket Accept(SocketAddress& peer);
    int SetTimeouts(uint32_t read_milliseconds, uint32_t write_milliseconds);
    int SetLinger();
    // Also forgets all that was waiting to be sent or delivered.
    void Close();
    // The same for this socket, but the peer still gets what was sent.
    void Leave();

    // Connecting. With g_network_async_connect these only begin, and ProcessConnecting posts the outcome.
    int ConnectTCP(const std::string& host, int port);
    int ConnectWrap(const std::string& url_or_host, int port, bool handshake);
    bool IsConnecting() const { return phase_ != Phase::Idle; }
    Progress CheckConnected() { return handle_.connect_progress(); }
    void ProcessConnecting();

    // Sending. Each gives the bytes sent or queued, or a negative number if there are none of either. Only
    // SendWebSocket does not count the packet header.
    int Write(ByteView bytes);
    int SendPacket(ByteView payload);
    int SendWebSocket(ByteView payload, bool framed, bool is_text);
    int SendDatagram(const std::string& host, int port, ByteView payload, bool framed);
    int Broadcast(int port, ByteView bytes);
    // A message of the handshake, on either kind of stream.
    bool SendHandshake(ByteView message);

    // Once a step.
    void SendWaiting();

    // Receiving. Read is for a socket that is not polled, and answers like a ByteStream.
    int Read(std::span<uint8_t> room) { return Stream().read(room); }
    // These pass what has arrived to Deliver, or to the owner's, as far as the allowance goes, and reduce it.
    // False once the connection has ended.
    bool ProcessStream(int64_t& allowance);
    void ProcessDatagrams(int64_t& allowance);
    // Whether bytes that were read in an earlier step are still to be delivered.
    bool HasBacklog() const { return backlog_; }
    // What waits for the rest of a packet, or to be sent.
    size_t HeldBytes() const;
    void Deliver(ByteView packet, MessageType type = MessageType::None);

    int id = -1;  // the index in the socket table
    SocketState state = SocketState::New;
    Remote remote;
    bool made_handshake = false;
    bool reliable = false;
    std::optional<std::string> sub_protocol;

private:
    enum class Phase { Idle, Tcp, WebSocket, Greeting, Reply };

    ByteStream& Stream() { return client_ ? client_->stream() : static_cast<ByteStream&>(handle_); }
    bool MaySend() const;
    bool PeerTakesPacketOf(size_t count) const;
    bool HasRoomFor(size_t count) const;
    bool WaitForRoom(size_t count);
    int Transmit(ByteView bytes);
    bool SendFrame(WebSocketOpcode opcode, ByteView payload);

    void EnterPhase(Phase phase);
    bool StartWebSocketClient(const std::string& text, int port);
    Progress AdvanceTransport();
    void StartHandshake();
    Progress ProcessSKSHandshake();
    Progress AwaitGreeting();
    Progress AwaitReply();
    Progress WaitFor(Progress (zvSocket::*advance)());

    template <typename Step>
    bool Pump(int64_t& allowance, Step step);
    bool Receive(int64_t& allowance);
    bool MayHoldMore(size_t count);
    Progress ReadExactly(std::span<uint8_t> message);
    PacketExtent MeasurePacket() const;
    std::optional<ByteView> NextPacket();
    bool NextWebSocketMessage();
    void KeepMessage(const WebSocketMessage& message);
    void AnswerClose(ByteView payload);

    const SocketKind kind_;
    zvServer* const owner_ = nullptr;
    OsSocket handle_;
    OsSocket broadcast_handle_;
    std::unique_ptr<WebSocketClient> client_;

    Phase phase_ = Phase::Idle;
    int64_t phase_start_ = 0;
    bool handshake_wanted_ = false;

    PendingBytes unsent_;
    bool sends_wait_ = false;     // the connect did, so the script expects it
    uint32_t write_timeout_ = 0;  // milliseconds; 0 for that of connects
    size_t refused_size_ = 0;     // of a message for which the wait was too short
    PendingBytes frame_stash_;
    size_t head_searched_ = 0;
    PendingBytes packet_stash_;
    WebSocketReader frames_;
    MessageType message_type_ = MessageType::None;  // of the bytes in the packet stash
    bool backlog_ = false;
};

}  // namespace skl

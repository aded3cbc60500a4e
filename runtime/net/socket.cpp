// Setting a socket up, and sending.
#include "runtime/net/socket.h"

#include "runtime/net/departures.h"
#include "runtime/net/diagnostics.h"
#include "runtime/net/network.h"
#include "runtime/net/server.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr uint32_t kDefaultTimeoutMilliseconds = 120;

int send_to(OsSocket& handle, SocketAddress address, ByteView bytes) {
    const int sent = handle.write_to(address, bytes);
    if (sent >= 0) return sent == std::ssize(bytes) ? sent : kSendShort;
    Socket_PrintWSAError();
    return kSendFailed;
}

int complain(const char* pattern) {
    g_DebugConsole.Output(pattern, Socket_LastError());
    return kSocketError;
}

}  // namespace

std::optional<SocketAddress> Socket_ResolveAddress(const std::string& host, int port) {
    const std::optional<uint32_t> ip = host == "localhost" ? SocketAddress::kLoopback : Socket_Lookup(host);
    if (!ip) return std::nullopt;
    return SocketAddress{*ip, port};
}

std::optional<std::string> Socket_ResolveToText(const std::string& host) {
    const std::optional<SocketAddress> address = Socket_ResolveAddress(host);
    if (!address) return std::nullopt;
    return address->ip_text();
}

void zvSocket::CreateOSSocket() {
    handle_ = OsSocket(IsDatagram() ? OsSocket::Protocol::Udp : OsSocket::Protocol::Tcp);
}

int zvSocket::Open(bool reset_on_close) {
    if (!Socket_IsUsableKind(kind_)) return kSocketError;
    CreateOSSocket();
    if (!handle_) return complain("Error: Can't create socket\n");
    if (!IsDatagram()) {
        if (!handle_.set_no_delay()) return complain("Error (0x%8x): Could not set socket option\n");
        if (!handle_.set_reset_on_close(reset_on_close))
            return complain("Error (0x%08x): Could not set socket option\n");
    }
    return SetTimeouts(kDefaultTimeoutMilliseconds, kDefaultTimeoutMilliseconds);
}

// Only a TCP listener may reuse an address: any other socket would share its port with a stranger.
int zvSocket::Bind(SocketAddress address, bool to_listen) {
    const bool bound = handle_.bind(address);
    if (!bound) complain("Error (0x%8x): Can't bind port\n");
    if (!to_listen) return bound ? 0 : kSocketError;
    // Also after a success, since the next listener can take over only from connections that had the option.
    handle_.set_reuse_address();
    if (bound) return 0;
    g_DebugConsole.Output("Setting SO_REUSEADDR and retrying...");
    return handle_.bind(address) ? 0 : complain("Error (0x%8x): Can't bind port even with SO_REUSEADDR\n");
}

int zvSocket::Listen(int backlog) {
    return handle_.listen(backlog) ? 0 : complain("Error: Can't listen to socket\n");
}

OsSocket zvSocket::Accept(SocketAddress& peer) {
    OsSocket connection = handle_.accept(peer);
    if (!connection && !Socket_HadToWait()) Socket_PrintWSAError();
    return connection;
}

int zvSocket::SetTimeouts(uint32_t read_milliseconds, uint32_t write_milliseconds) {
    write_timeout_ = write_milliseconds;
    return handle_.set_timeouts(read_milliseconds, write_milliseconds) ? 0 : kSocketError;
}

int zvSocket::SetLinger() {
    return handle_.set_reset_on_close(true) ? 0 : complain("Error (0x%08x): Could not set socket option\n");
}

void zvSocket::Close() {
    handle_ = {};
    client_.reset();
    unsent_ = frame_stash_ = packet_stash_ = {};
    frames_ = {};
    backlog_ = made_handshake = sends_wait_ = false;
    refused_size_ = 0;
}

void zvSocket::Leave() {
    if (client_)
        Departures_Add(client_->TakeStream(), std::exchange(unsent_, {}));
    else if (handle_ && !IsDatagram())
        Departures_Add(std::make_unique<OsSocket>(std::move(handle_)), std::exchange(unsent_, {}));
    Close();
}

// Until then the peer would take the bytes for a part of the upgrade or the handshake.
bool zvSocket::MaySend() const {
    return phase_ == Phase::Idle || (phase_ == Phase::Tcp && !handshake_wanted_);
}

int zvSocket::Write(ByteView bytes) {
    return MaySend() && (owner_ || WaitForRoom(bytes.size())) ? Transmit(bytes) : kSocketError;
}

// A message may be larger than the whole queue. It then goes alone.
bool zvSocket::HasRoomFor(size_t count) const {
    return unsent_.empty() || unsent_.size() + count <= kMostPendingBytes;
}

// A peer that once was too slow holds the game up again only after it has caught up.
bool zvSocket::WaitForRoom(size_t count) {
    constexpr int64_t kRetryMicroseconds = 1000;
    const int64_t limit = 1000 * int64_t{write_timeout_ ? write_timeout_ : g_network_connect_timeout};
    const int64_t start = Timing_GetMicroseconds();
    if (refused_size_ > 0 && HasRoomFor(refused_size_)) refused_size_ = 0;
    while (!HasRoomFor(count) && unsent_.WriteTo(Stream()) && !HasRoomFor(count)) {
        const bool may_wait = sends_wait_ && refused_size_ == 0;
        if (!may_wait || Timing_GetMicroseconds() - start > limit) {
            if (may_wait) refused_size_ = count;
            g_DebugConsole.Output("Socket(%d): Too much is waiting to be sent.\n", id);
            return false;
        }
        Timing_Sleep(kRetryMicroseconds, false);
        Network_ServeDuringSend(*this);
    }
    return IsOpen();
}

int zvSocket::Transmit(ByteView bytes) {
    if (IsDatagram()) return handle_.write(bytes);
    if (!owner_ && !HasRoomFor(bytes.size())) return kSocketError;
    const int written = unsent_.empty() ? Stream().write(bytes) : 0;
    if (written == ByteStream::kEnded) return kSocketError;
    const ByteView rest = bytes.subspan(written);
    if (owner_ && (unsent_.size() + rest.size() > kMostPendingBytes || !MayHoldMore(rest.size()))) {
        g_DebugConsole.Output("Socket(%d): Too much is waiting to be sent, closing.\n", id);
        Close();
        return kSocketError;
    }
    unsent_.Keep(rest);
    return static_cast<int>(bytes.size());
}

void zvSocket::SendWaiting() {
    unsent_.WriteTo(Stream());
    unsent_.Trim();
}

size_t zvSocket::HeldBytes() const {
    return unsent_.size() + frame_stash_.size() + packet_stash_.size() + frames_.size();
}

bool zvSocket::MayHoldMore(size_t count) { return !owner_ || owner_->MayHoldMore(*this, count); }

// It would close the connection, and with that lose what was sent before.
bool zvSocket::PeerTakesPacketOf(size_t count) const {
    return owner_ || count <= kMostPendingBytes - kPacketHeaderSize;
}

int zvSocket::SendPacket(ByteView payload) {
    Socket_Trace("WRI : ", payload);
    return PeerTakesPacketOf(payload.size()) ? Write(Packet_Frame(payload)) : kSocketError;
}

bool zvSocket::SendFrame(WebSocketOpcode opcode, ByteView payload) {
    return Transmit(WebSocket_WriteFrame(opcode, payload, client_ != nullptr)) >= 0;
}

int zvSocket::SendWebSocket(ByteView payload, bool framed, bool is_text) {
    if ((!owner_ && !client_) || !MaySend()) {
        if (state == SocketState::Closed)
            g_DebugConsole.Output("Attempted to send packet on closed WebSocket\n");
        return kSocketError;
    }
    if (framed && !PeerTakesPacketOf(payload.size())) return kSocketError;
    const WebSocketOpcode opcode = is_text ? WebSocketOpcode::Text : WebSocketOpcode::Binary;
    const Bytes packet = framed ? Packet_Frame(payload) : Bytes();
    const Bytes frame = WebSocket_WriteFrame(opcode, framed ? packet : payload, client_ != nullptr);
    return Write(frame) >= 0 ? static_cast<int>(payload.size()) : kSocketError;
}

bool zvSocket::SendHandshake(ByteView message) {
    return IsWebSocket() ? SendFrame(WebSocketOpcode::Binary, message) : Transmit(message) >= 0;
}

int zvSocket::SendDatagram(const std::string& host, int port, ByteView payload, bool framed) {
    const std::optional<SocketAddress> address = Socket_ResolveAddress(host, port);
    if (!address) return kSocketError;
    return framed ? send_to(handle_, *address, Packet_Frame(payload)) : send_to(handle_, *address, payload);
}

int zvSocket::Broadcast(int port, ByteView bytes) {
    if (!broadcast_handle_) {
        OsSocket handle(OsSocket::Protocol::Udp);
        if (!handle.set_broadcast()) return kSocketError;
        broadcast_handle_ = std::move(handle);
    }
    return send_to(broadcast_handle_, {SocketAddress::kBroadcast, port}, bytes);
}

}  // namespace skl

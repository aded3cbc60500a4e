#include "runtime/net/server.h"

#include <algorithm>
#include <climits>

#include "runtime/base/slots.h"
#include "runtime/net/diagnostics.h"
#include "runtime/net/handshake.h"
#include "runtime/net/network.h"
#include "runtime/net/packets.h"
#include "runtime/net/websocket/upgrade.h"

namespace skl {
namespace {

constexpr int kBacklog = INT_MAX;        // the system lowers it to the longest that it allows
constexpr int kMostAcceptsPerPoll = 64;  // so that a rush cannot hold up the frame

// Of all connections together. One that goes beyond is closed, unless it holds no more than its equal part:
// that the others cannot take from it.
constexpr size_t kMostHeldBytes = 4 * kMostPendingBytes;
constexpr size_t kFairPart = kMostHeldBytes / kMostClients;

void refuse(zvSocket& connection) {
    g_DebugConsole.Output("Client Refused: %s\n", connection.remote.ip.c_str());
    if (connection.Write(as_bytes(kRefusal)) < 0) g_DebugConsole.Output("send error");
}

// The poll then drops it without an event.
void reject(zvSocket& connection) {
    connection.state = SocketState::Closed;
    connection.Close();
}

void print_request(std::string_view request) {
    std::string text = "Request data:";
    for (const uint8_t byte : request) text += format(byte >= 32 && byte <= 127 ? " %c" : " %02x", byte);
    constexpr size_t kPiece = 4000;  // the console cuts longer texts
    for (size_t start = 0; start < text.size(); start += kPiece)
        g_DebugConsole.Output("%s", text.substr(start, kPiece).c_str());
    g_DebugConsole.Output("\n");
}

}  // namespace

int zvServer::Start(SocketKind kind, int port, int most_clients, bool debugger) {
    if (kind == eSocketType_bluetooth || kind > eSocketType_wss) return kSocketError;
    Close();
    const auto fail = [](const char* text) {
        g_DebugConsole.Output("%s", text);
        return kSocketError;
    };
    auto listener = std::make_unique<zvSocket>(kind);
    listener->Open(debugger);
    if (!listener->IsOpen()) return fail("Error: Can't open main server socket\n");
    const bool streams = !listener->IsDatagram();
    const SocketAddress address{debugger ? SocketAddress::kLoopback : SocketAddress::kAny, port};
    if (listener->Bind(address, streams) != 0) return fail("cannot bind port ");
    if (streams && listener->Listen(kBacklog) != 0) return fail("cannot listen on selected port");

    listener_ = std::move(listener);
    port_ = listener_->remote.port = listener_->handle().local_port();
    most_clients_ = most_clients;
    debugger_ = debugger;
    return 0;
}

void zvServer::Close() {
    const std::scoped_lock lock(g_SocketMutex);
    for (const std::shared_ptr<zvSocket>& connection : std::exchange(clients_, {}))
        if (connection) FreeSocket(connection.get());
    client_count_ = 0;
    listener_.reset();
}

bool zvServer::RemoveClient(const zvSocket* connection) {
    const auto found = std::ranges::find(clients_, connection, &std::shared_ptr<zvSocket>::get);
    if (found == clients_.end()) return false;
    found->reset();
    --client_count_;
    return true;
}

bool zvServer::MayHoldMore(const zvSocket& connection, size_t count) {
    const size_t held = connection.HeldBytes();
    if (held_bytes_ + count > kMostHeldBytes && held + count > kFairPart) {
        held_bytes_ -= std::min(held, held_bytes_);
        return false;
    }
    held_bytes_ += count;
    return true;
}

void zvServer::Process(int64_t& allowance) {
    const std::scoped_lock lock(g_SocketMutex);
    if (!listener_) return;
    if (listener_->IsDatagram()) return listener_->ProcessDatagrams(allowance);
    held_bytes_ = 0;
    for (const std::shared_ptr<zvSocket>& connection : clients_) {
        if (!connection) continue;
        connection->SendWaiting();
        held_bytes_ += connection->HeldBytes();
    }
    ProcessStreams(allowance);
}

void zvServer::ProcessStreams(int64_t& allowance) {
    std::vector<int> handles;
    handles.reserve(clients_.size() + 1);
    for (const std::shared_ptr<zvSocket>& connection : clients_)
        handles.push_back(connection ? connection->handle().handle() : -1);
    handles.push_back(listener_->handle().handle());
    const std::optional<std::vector<bool>> readable = Socket_FindReadable(handles);
    if (!readable) return Socket_PrintWSAError();

    std::vector<size_t> busy;
    for (size_t slot = 0; slot < clients_.size(); ++slot) {
        const zvSocket* client = clients_[slot].get();
        if (client && ((*readable)[slot] || client->HasBacklog() || !client->IsOpen())) busy.push_back(slot);
    }
    if (readable->back())
        for (int most = kMostAcceptsPerPoll; most > 0 && Accept(); --most) continue;
    // What the others leave of their shares goes to those who have said more.
    const auto is_done = [&](size_t slot) {
        const zvSocket* client = slot_at(clients_, slot);
        return !client || !client->HasBacklog();
    };
    for (; !busy.empty(); std::erase_if(busy, is_done)) {
        Receive(busy, allowance);
        if (allowance <= 0) break;
    }

    // Only now, lest a pause of the game is held against those who have answered.
    for (const std::shared_ptr<zvSocket>& client : clients_) {
        if (!client || !client->IsOpening() || !client->HasTimedOut()) continue;
        const std::shared_ptr<zvSocket> connection = client;  // outlives its removal
        g_DebugConsole.Output("Client(%d) Timed Out: %s\n", connection->id, connection->remote.ip.c_str());
        reject(*connection);
        Drop(*connection);
    }
}

// In equal shares. Those that get nothing are the first next time.
void zvServer::Receive(std::span<size_t> slots, int64_t& allowance) {
    const int64_t share = std::max(allowance / std::ssize(slots), kCostOfPacket);
    std::rotate(slots.begin(), std::ranges::lower_bound(slots, next_client_), slots.end());
    std::optional<size_t> first_left_out;
    for (const size_t slot : slots) {
        if (!slot_at(clients_, slot)) continue;
        const std::shared_ptr<zvSocket> connection = clients_[slot];  // outlives its removal
        if (allowance <= 0 && connection->IsOpen() && !connection->IsOpening()) {
            if (!first_left_out) first_left_out = slot;
            continue;
        }
        const int64_t granted = std::clamp(allowance, kCostOfPacket, share);
        int64_t left = granted;
        if (!connection->ProcessStream(left)) Drop(*connection);
        allowance -= granted - left;
    }
    next_client_ = first_left_out.value_or(0);
}

bool zvServer::Accept() {
    SocketAddress peer;
    OsSocket handle = listener_->Accept(peer);
    if (!handle) return false;
    const auto connection = std::make_shared<zvSocket>(std::move(handle), listener_->kind(), *this);
    connection->remote = {peer.ip_text(), port_, peer.port};
    if (client_count_ >= most_clients_ || (!debugger_ && Socket_Add(connection) < 0)) {
        refuse(*connection);
        return true;
    }

    ++client_count_;
    put_in_free_slot(clients_, connection);
    g_DebugConsole.Output("Client(%d) Connected: %s\n", connection->id, connection->remote.ip.c_str());
    if (connection->IsWebSocket())
        connection->Await(SocketState::AwaitingUpgrade);
    else
        Greet(*connection);
    return true;
}

void zvServer::Greet(zvSocket& connection) {
    if (raw_) return Admit(connection);
    connection.Await(SocketState::AwaitingAnswer);
    if (connection.SendHandshake(as_bytes(kGreeting))) return;
    g_DebugConsole.Output("send error");
    reject(connection);
}

void zvServer::Admit(zvSocket& connection) {
    connection.state = SocketState::Connected;
    if (debugger_)
        g_DebuggerConnectionHooks.connected();
    else
        Network_PostConnectEvent(listener_->id, connection.id, connection.remote, true);
}

void zvServer::Drop(zvSocket& connection) {
    const SocketState state = std::exchange(connection.state, SocketState::Closed);
    if (state != SocketState::Closed)
        g_DebugConsole.Output("Client(%d) Disconnected: %s\n", connection.id, connection.remote.ip.c_str());
    RemoveClient(&connection);
    FreeSocket(&connection);
    if (state != SocketState::Connected) return;
    if (debugger_)
        g_DebuggerConnectionHooks.disconnected();
    else
        Network_PostConnectEvent(listener_->id, connection.id, connection.remote, false);
}

void zvServer::Deliver(zvSocket& connection, ByteView packet, MessageType type) {
    if (connection.state == SocketState::AwaitingUpgrade)
        return WebSocketHandshake(connection, as_text(packet));
    if (connection.state == SocketState::AwaitingAnswer) return CheckAnswer(connection, packet);
    if (!debugger_) return connection.Deliver(packet, type);
    // As events they would pile up for as long as the game is paused.
    if (!Packet_IsForDebugger(packet)) return;
    if (const Bytes reply = g_DebuggerConnectionHooks.request(packet); !reply.empty())
        connection.Write(reply);
}

void zvServer::WebSocketHandshake(zvSocket& connection, std::string_view request) {
    const UpgradeAnswer answer = WebSocket_AnswerUpgrade(request);
    if (answer.failure) {
        g_DebugConsole.Output("Socket(%d): WS handshake failed (%s).\n", connection.id, answer.failure);
        if (!request.starts_with(kUpgradeMethod)) print_request(request);
        return reject(connection);
    }
    connection.Write(as_bytes(answer.response));
    g_DebugConsole.Output("Socket(%d): WebSocket handshake completed, switching to WS protocol.\n",
                          connection.id);
    Greet(connection);
}

void zvServer::CheckAnswer(zvSocket& connection, ByteView answer) {
    if (ByteReader(answer).read<HandshakeWords>() != kAnswerWords) {
        g_DebugConsole.Output("ERROR: login failed\n");
        return reject(connection);
    }
    connection.SendHandshake(Handshake_Message(kReplyWords));
    connection.made_handshake = true;
    Admit(connection);
}

}  // namespace skl

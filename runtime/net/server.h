// zvServer: a listening socket and the connections that it has accepted.
#pragma once

#include "runtime/base/hook.h"
#include "runtime/net/socket.h"

namespace skl {

inline constexpr int kMostClients = 1014;

// What a server that was started for the debugger reports in place of events.
struct DebuggerConnectionHooks {
    Hook<void()> connected;
    // The request is whole and at least 12 bytes long. Gives the reply, if there is one.
    Hook<Bytes(ByteView request)> request;
    Hook<void()> disconnected;
};
inline DebuggerConnectionHooks g_DebuggerConnectionHooks;

class zvServer {
public:
    // A raw server makes no handshake.
    explicit zvServer(bool raw) : raw_(raw) {}
    ~zvServer() { Close(); }
    zvServer(const zvServer&) = delete;
    zvServer& operator=(const zvServer&) = delete;

    // 0 or negative. With port 0 the system picks one. A debugger's server listens on the loopback address
    // only, and its connections stay out of the socket table.
    int Start(SocketKind kind, int port, int most_clients, bool debugger = false);
    // Ends all connections too, without events.
    void Close();
    void SetId(int id) { listener_->id = id; }

    // Null unless it was started.
    zvSocket* listener() const { return listener_.get(); }
    int port() const { return port_; }

    // Sends, accepts and receives, under the socket mutex. Connections share the allowance, which is reduced
    // by what they take; only those that are still opening need none.
    void Process(int64_t& allowance);
    // With an allowance of its own.
    void Process() {
        int64_t allowance = kStepAllowance;
        Process(allowance);
    }

    // Whether that many more bytes of the connection may wait. Else it is to be closed.
    bool MayHoldMore(const zvSocket& connection, size_t count);

    void Deliver(zvSocket& connection, ByteView packet, MessageType type);
    bool RemoveClient(const zvSocket* connection);

private:
    void ProcessStreams(int64_t& allowance);
    // False when nobody was waiting.
    bool Accept();
    void Receive(std::span<size_t> slots, int64_t& allowance);
    void Admit(zvSocket& connection);
    void Greet(zvSocket& connection);
    void WebSocketHandshake(zvSocket& connection, std::string_view request);
    void CheckAnswer(zvSocket& connection, ByteView answer);
    void Drop(zvSocket& connection);

    const bool raw_;
    bool debugger_ = false;
    int port_ = 0;
    int most_clients_ = kMostClients;
    int client_count_ = 0;
    std::unique_ptr<zvSocket> listener_;
    std::vector<std::shared_ptr<zvSocket>> clients_;  // served in this order; a new one takes the first gap
    size_t next_client_ = 0;                          // with whom the next poll begins
    size_t held_bytes_ = 0;  // of all connections; between two polls perhaps too much
};

}  // namespace skl

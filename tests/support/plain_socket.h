// The far end of a connection on the loopback address. It knows nothing of packets, and never waits.
#pragma once

#include <array>
#include <string>

#include "runtime/net/pending_bytes.h"

namespace skl::test {

class PlainSocket {
public:
    // It has a port, but refuses connections until it listens.
    static PlainSocket refusing() { return bound(OsSocket::Protocol::Tcp); }

    static PlainSocket listening() {
        PlainSocket socket = refusing();
        socket.handle.listen(8);
        return socket;
    }

    static PlainSocket datagram() { return bound(OsSocket::Protocol::Udp); }

    static PlainSocket connected(int port) {
        PlainSocket socket(OsSocket{OsSocket::Protocol::Tcp});
        socket.handle.start_connect({SocketAddress::kLoopback, port});
        return socket;
    }

    explicit PlainSocket(OsSocket opened = {}) : handle(std::move(opened)) { handle.set_no_delay(); }

    int port() const { return handle.local_port(); }

    // Without a handle when nobody is waiting.
    PlainSocket accept() {
        SocketAddress peer;
        return PlainSocket(handle.accept(peer));
    }

    // What does not go at once goes with later calls of this or of exchange().
    void send(std::string_view bytes) {
        unsent_.Keep(as_bytes(bytes));
        unsent_.WriteTo(handle);
    }

    // Adds what has arrived to `received`.
    void exchange() {
        send("");
        int count = 0;
        while ((count = handle.read(room_)) > 0) received += as_text(room_).substr(0, count);
        ended = count == ByteStream::kEnded;
    }

    void send_to(int port, std::string_view bytes) {
        handle.write_to({SocketAddress::kLoopback, port}, as_bytes(bytes));
    }

    std::optional<std::string> next_datagram() {
        const int count = handle.read_from(room_, sender);
        if (count < 0) return std::nullopt;
        return std::string(as_text(room_).substr(0, count));
    }

    OsSocket handle;
    std::string received;
    bool ended = false;
    SocketAddress sender;  // of the last datagram

private:
    static PlainSocket bound(OsSocket::Protocol protocol) {
        PlainSocket socket(OsSocket{protocol});
        socket.handle.bind({SocketAddress::kLoopback});
        return socket;
    }

    static inline std::array<uint8_t, 65536> room_;
    PendingBytes unsent_;
};

// Little-endian, as on the wire.
inline std::string words(std::initializer_list<uint32_t> values) {
    return {reinterpret_cast<const char*>(values.begin()), values.size() * sizeof(uint32_t)};
}

inline std::string framed(std::string_view payload) {
    return words({0xDEADC0DE, 12, static_cast<uint32_t>(payload.size())}) + std::string(payload);
}

inline const std::string kPlainGreeting("SK:Rirere-Connect", 18);
inline const std::string kPlainAnswer = std::string("SkelClnt") + words({16, 0});
inline const std::string kPlainReply = std::string("SkelSrvr") + words({12});

inline const std::string kPlainUpgrade =
    "GET /chat HTTP/1.1\r\nHost: here\r\nUpgrade: websocket\r\nConnection: keep-alive, Upgrade\r\n"
    "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n";

}  // namespace skl::test

// The asynchronous Networking events, which are how scripts learn of all that arrives.
#pragma once

#include <string>

#include "runtime/base/bytes.h"

namespace skl {

// Only WebSocket messages have one.
enum class MessageType { None, Binary, Text };

// The far end of a socket, as events name it.
struct Remote {
    std::string ip;
    int port = 0;        // of a server's connection, the server's own
    int other_port = 0;  // and then the peer's
};

void Network_PostConnectEvent(int server, int socket, const Remote& remote, bool connected);
void Network_PostDataEvent(int socket, const Remote& remote, ByteView payload, MessageType type);
void Network_PostNonBlockingConnectEvent(int socket, const Remote& remote, bool succeeded);

}  // namespace skl

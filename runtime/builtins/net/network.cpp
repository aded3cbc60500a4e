// The network_ built-ins. What arrives is not returned by any of them: it comes as Networking events.
//
// The conversion of an argument may run a script that destroys a socket or a buffer, so all are converted
// before any is looked up.
#include "runtime/net/network.h"

#include "runtime/builtins/builtins.h"
#include "runtime/storage/buffer/buffer_table.h"

namespace skl {
namespace {

enum SendOption : uint32_t { kSendBinary = 1, kSendText = 2 };

enum ConfigKey { kConnectTimeout, kAsyncConnect, kReliableOn, kReliableOff, kAvoidLinger, kSubProtocol };

SocketKind kind_of(const Args& args) { return static_cast<SocketKind>(args.uint32(0)); }

// From a buffer and a size, side by side. Nothing unless the buffer exists and holds that much.
std::optional<ByteView> bytes_to_send(const Args& args, int first) {
    const int index = args.int32(first);
    const int64_t size = args.int64(first + 1);
    const IBuffer* buffer = Buffer_Get(index);
    if (!buffer || size < 0 || size > buffer->size()) return std::nullopt;
    return buffer->bytes().first(size);
}

int fail(const char* message) {
    Error_Raise("%s", message);
    return -1;
}

// A server's connection cannot be pointed elsewhere.
zvSocket* socket_to_connect(int index) {
    zvSocket* socket = Socket_Get(index);
    if (socket && !socket->owner()) return socket;
    Error_Raise("Illegal socket index");
    return nullptr;
}

struct ConnectMode {
    bool handshake = false;
    bool async = false;
};

int connect(const Args& args, ConnectMode mode) {
    const auto [handshake, async] = mode;
    const std::scoped_lock lock(g_SocketMutex);
    if (handshake && args.count() != 3) return fail("Illegal argument count");
    const int index = args.int32(0);
    const std::string where = args.string(1);
    const int port = args.int32(2);
    zvSocket* socket = socket_to_connect(index);
    if (!socket) return -1;
    if (async) {
        const ScopedValue at_once(g_network_async_connect, true);
        return socket->ConnectWrap(where, port, handshake) < 0 ? -1 : index;
    }
    if (!handshake && !socket->IsWebSocket()) return socket->ConnectTCP(where, port);
    return socket->ConnectWrap(where, port, handshake);
}

int send_raw(const Args& args) {
    const uint32_t options = args.int32_or(3, 0);
    if (options & kSendBinary && options & kSendText)
        return fail("network_send_raw() - Invalid combined use of network_send_binary and network_send_text");
    if (options > kSendText) return fail("network_send_raw() - Invalid 'options' parameter");

    const std::scoped_lock lock(g_SocketMutex);
    const int index = args.int32(0);
    const std::optional<ByteView> bytes = bytes_to_send(args, 1);
    zvSocket* socket = Socket_GetOrListener(index);
    if (!socket || !bytes) return -1;
    if (socket->IsWebSocket()) return socket->SendWebSocket(*bytes, false, options == kSendText);
    if (options == 0) return socket->Write(*bytes);
    Error_Raise("network_send_raw() - Invalid use of %s option with non-WebSocket socket",
                options == kSendText ? "network_send_text" : "network_send_binary");
    return -1;
}

int send_udp(const Args& args, bool framed) {
    const int index = args.int32(0);
    const std::string host = args.string(1);
    const int port = args.int32(2);
    const std::optional<ByteView> bytes = bytes_to_send(args, 3);
    return bytes ? Network_SendUDP(index, host, port, *bytes, framed) : -1;
}

zvSocket* socket_to_configure(const Args& args, const char* action) {
    const int index = args.int32(1);
    if (Socket_GetServer(index)) Error_Raise("unable to %s on a server it must be a socket", action);
    return Socket_Get(index);
}

int set_config(const Args& args) {
    const std::scoped_lock lock(g_SocketMutex);
    switch (args.int32(0)) {
        case kConnectTimeout: g_network_connect_timeout = args.int32(1); return 0;
        case kAsyncConnect: g_network_async_connect = args.boolean(1); return 0;
        case kReliableOn:
            if (zvSocket* socket = socket_to_configure(args, "enable reliable UDP")) socket->reliable = true;
            return 0;
        case kReliableOff:
            if (zvSocket* socket = socket_to_configure(args, "disable reliable UDP"))
                socket->reliable = false;
            return 0;
        case kAvoidLinger:
            if (zvSocket* socket = Socket_GetOrListener(args.int32(1))) return socket->SetLinger();
            return 0;
        case kSubProtocol: {
            const std::string protocol = args.string(2);
            if (zvSocket* socket = socket_to_configure(args, "set WS Protocol"))
                socket->sub_protocol = protocol;
            return 0;
        }
        default: return fail("network_set_config : unknown parameter");
    }
}

}  // namespace

SKL_BUILTIN(network_create_socket, 1) { result = Network_CreateSocket(kind_of(args)); }
SKL_BUILTIN(network_create_socket_ext, 2) { result = Network_CreateSocket(kind_of(args), args.int32(1)); }

SKL_BUILTIN(network_create_server, 3) {
    result = Network_CreateServer(kind_of(args), args.int32(1), args.int32(2), false);
}
SKL_BUILTIN(network_create_server_raw, 3) {
    result = Network_CreateServer(kind_of(args), args.int32(1), args.int32(2), true);
}

SKL_BUILTIN(network_destroy, 1) { Socket_DestroyIndex(args.int32(0)); }

SKL_BUILTIN(network_connect, 3) { result = connect(args, {.handshake = true}); }
SKL_BUILTIN(network_connect_raw, 3) { result = connect(args, {}); }
SKL_BUILTIN(network_connect_async, 3) { result = connect(args, {.handshake = true, .async = true}); }
SKL_BUILTIN(network_connect_raw_async, 3) { result = connect(args, {.async = true}); }

SKL_BUILTIN(network_send_packet, 3) {
    const std::scoped_lock lock(g_SocketMutex);
    const int index = args.int32(0);
    const std::optional<ByteView> bytes = bytes_to_send(args, 1);
    zvSocket* socket = Socket_GetOrListener(index);
    if (!socket || !bytes)
        result = -1;
    else
        result =
            socket->IsWebSocket() ? socket->SendWebSocket(*bytes, true, false) : socket->SendPacket(*bytes);
}

SKL_BUILTIN(network_send_raw, 3) { result = send_raw(args); }
SKL_BUILTIN(network_send_udp, 5) { result = send_udp(args, true); }
SKL_BUILTIN(network_send_udp_raw, 5) { result = send_udp(args, false); }

SKL_BUILTIN(network_send_broadcast, 3) {
    result = -1;
    if (!Buffer_Get(args.int32(2))) return Error_Raise("Illegal Buffer ID");
    const std::scoped_lock lock(g_SocketMutex);
    const int index = args.int32(0), port = args.int32(1);
    const std::optional<ByteView> bytes = bytes_to_send(args, 2);
    zvSocket* socket = Socket_GetOrListener(index);
    if (socket && bytes) result = socket->Broadcast(port, *bytes);
}

SKL_BUILTIN(network_resolve, 1) { result = Socket_ResolveToText(args.string(0)).value_or(""); }

SKL_BUILTIN(network_set_timeout, 3) {
    const std::scoped_lock lock(g_SocketMutex);
    const int index = args.int32(0);
    const uint32_t read = args.uint32(1), write = args.uint32(2);
    zvSocket* socket = Socket_GetOrListener(index);
    result = socket ? socket->SetTimeouts(read, write) : 0;
}

SKL_BUILTIN(network_set_config, kAnyCount) { result = set_config(args); }

SKL_BUILTIN(os_is_network_connected, 0) { result = Network_GetConnectionState() == kNetworkConnected; }

}  // namespace skl

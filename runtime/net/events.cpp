#include "runtime/net/events.h"

#include "runtime/net/network.h"
#include "runtime/storage/async.h"
#include "runtime/storage/buffer/buffer_table.h"

namespace skl {
namespace {

constexpr int kConnect = 1, kDisconnect = 2, kData = 3, kNonBlockingConnect = 4;

}  // namespace

void Network_PostConnectEvent(int server, int socket, const Remote& remote, bool connected) {
    const int map = DS_Map_CreateWithPairs({{"type", connected ? kConnect : kDisconnect},
                                            {"id", server},
                                            {"socket", socket},
                                            {"port", remote.port},
                                            {"other_port", remote.other_port},
                                            {"ip", remote.ip}});
    Async_PostEvent(map, kAsyncNetworking, Socket_HoldIds({server, socket}));
}

void Network_PostDataEvent(int socket, const Remote& remote, ByteView payload, MessageType type) {
    const int buffer = Buffer_CreateFromMemory(payload);
    const int map = DS_Map_CreateWithPairs({{"type", kData},
                                            {"id", socket},
                                            {"buffer", buffer},
                                            {"size", payload.size()},
                                            {"ip", remote.ip},
                                            {"port", remote.port}});
    if (type != MessageType::None) DS_Map_Add(map, "message_type", static_cast<int>(type));
    Async_PostEventWithBuffer(map, buffer, kAsyncNetworking, Socket_HoldIds({socket}));
}

void Network_PostNonBlockingConnectEvent(int socket, const Remote& remote, bool succeeded) {
    const int map = DS_Map_CreateWithPairs({{"type", kNonBlockingConnect},
                                            {"socket", socket},
                                            {"id", socket},
                                            {"succeeded", succeeded},
                                            {"ip", remote.ip},
                                            {"port", remote.port}});
    Async_PostEvent(map, kAsyncNetworking, Socket_HoldIds({socket}));
}

}  // namespace skl

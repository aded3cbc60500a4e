#include "runtime/net/network.h"

#include <algorithm>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/net/departures.h"
#include "runtime/net/reliable.h"
#include "runtime/net/server.h"

namespace skl {
namespace {

constexpr const char* kNoBluetooth = "Error: Bluetooth not yet implemented";

// Holds one of the two, or nothing. A server's connection is shared with that server.
struct Entry {
    bool IsFree() const { return !socket && !server && last_event.expired(); }

    std::shared_ptr<zvSocket> socket;
    std::unique_ptr<zvServer> server;
    std::weak_ptr<const void> last_event;  // that names it; they run in order
};

// Never destroyed, since a server's destructor comes back to it. It grows only as far as it is used, so that
// a game without sockets pays nothing for the poll.
std::vector<Entry>& table() {
    static auto& entries = *new std::vector<Entry>;
    return entries;
}

Entry* entry_at(int index) { return static_cast<size_t>(index) < table().size() ? &table()[index] : nullptr; }

// A server of this process can only make room for a send by taking in more than the step's allowance.
constexpr int64_t kAllowanceOfSends = 256 * kStepAllowance;

struct Step {
    int64_t allowance = 0;  // what is left of it
    int64_t allowance_of_sends = kAllowanceOfSends;
    size_t first = 0;  // the index that the next step begins with
} g_step;

void process(Entry& entry) {
    if (entry.server) return entry.server->Process(g_step.allowance);
    zvSocket* socket = entry.socket.get();
    if (!socket || socket->owner()) return;
    socket->ProcessConnecting();
    if (socket->IsConnecting() || !socket->IsOpen()) return;
    socket->SendWaiting();
    if (socket->IsDatagram())
        socket->ProcessDatagrams(g_step.allowance);
    else
        socket->ProcessStream(g_step.allowance);
}

void poll_servers(int64_t& allowance) {
    for (size_t index = 0; index < table().size(); ++index)
        if (zvServer* server = table()[index].server.get()) server->Process(allowance);
}

int fail(const std::string& message) {
    Error_Raise("%s", message.c_str());
    return -1;
}

// The lowest free index, or -1.
int Socket_AllocateSlot() {
    const auto free = std::ranges::find_if(table(), &Entry::IsFree);
    const int index = static_cast<int>(free - table().begin());
    if (index == kSocketTableSize) return -1;
    if (free == table().end()) table().emplace_back();
    return index;
}

}  // namespace

int Socket_Add(std::shared_ptr<zvSocket> socket) {
    const std::scoped_lock lock(g_SocketMutex);
    const int index = socket->id = Socket_AllocateSlot();
    if (index >= 0) table()[index].socket = std::move(socket);
    return index;
}

int Network_CreateSocket(SocketKind kind, std::optional<int> port) {
    if (kind == eSocketType_bluetooth) return fail(kNoBluetooth);
    if (!Socket_IsUsableKind(kind)) {
        g_DebugConsole.Output("Error: Unknown socket type %d\n", kind);
        return -1;
    }
    const auto socket = std::make_shared<zvSocket>(kind);
    const int index = Socket_Add(socket);
    if (index < 0) return fail("Cannot allocate any more sockets");
    if (port || socket->IsDatagram()) socket->CreateOSSocket();
    if (!port || socket->Bind({SocketAddress::kAny, *port}) == 0) return index;
    Socket_DestroyIndex(index);
    return -1;
}

int Network_CreateServer(SocketKind kind, int port, int most_clients, bool raw) {
    const std::scoped_lock lock(g_SocketMutex);
    if (most_clients > kMostClients)
        return fail(format("Maximum number of clients for server must be less than %d on this platform",
                           kMostClients));
    if (most_clients < 1) return fail("Maximum number of clients for server cannot be less than 1");
    if (kind == eSocketType_bluetooth) return fail(kNoBluetooth);
    if (kind == eSocketType_wss) return fail("Error: WSS not yet implemented");
    const int index = Socket_AllocateSlot();
    if (index < 0) return fail("Cannot allocate anymore sockets");

    auto server = std::make_unique<zvServer>(raw);
    if (server->Start(kind, port, most_clients) < 0) return -1;
    server->SetId(index);
    table()[index].server = std::move(server);
    return index;
}

zvSocket* Socket_Get(int index) {
    const std::scoped_lock lock(g_SocketMutex);
    return entry_at(index) ? entry_at(index)->socket.get() : nullptr;
}

zvServer* Socket_GetServer(int index) {
    const std::scoped_lock lock(g_SocketMutex);
    return entry_at(index) ? entry_at(index)->server.get() : nullptr;
}

zvSocket* Socket_GetOrListener(int index) {
    const zvServer* server = Socket_GetServer(index);
    return server ? server->listener() : Socket_Get(index);
}

void Socket_DestroyIndex(int index) {
    const std::scoped_lock lock(g_SocketMutex);
    if (index < 0 || index >= kSocketTableSize)
        return g_DebugConsole.Output("FreeSocket: Specified socket %d invalid\n", index);
    Entry* entry = entry_at(index);
    if (!entry) return;
    const std::unique_ptr<zvServer> server = std::move(entry->server);
    const std::shared_ptr<zvSocket> socket = std::move(entry->socket);
    if (!socket) return;
    socket->Leave();
    if (socket->owner()) socket->owner()->RemoveClient(socket.get());
    if (socket->IsDatagram()) Rely_ForgetSocket(index);  // which goes through all of them
}

std::shared_ptr<const void> Socket_HoldIds(std::initializer_list<int> ids) {
    const auto hold = std::make_shared<char>();
    for (const int id : ids)
        if (Entry* entry = entry_at(id)) entry->last_event = hold;
    return hold;
}

int FreeSocket(const zvSocket* socket) {
    const std::scoped_lock lock(g_SocketMutex);
    const int index = socket->id;
    if (Socket_Get(index) != socket) return -1;
    Socket_DestroyIndex(index);
    return index;
}

int Network_SendUDP(int index, const std::string& host, int port, ByteView payload, bool framed) {
    const std::scoped_lock lock(g_SocketMutex);
    zvSocket* socket = Socket_GetOrListener(index);
    if (!socket) return kSocketError;
    if (framed && socket->reliable) return Rely_Send(index, host, port, payload);
    return socket->SendDatagram(host, port, payload, framed);
}

// By index, because a server that accepts makes the table grow. When the allowance does not reach all the way
// round, the next step begins with those that got nothing.
void Network_ProcessSockets() {
    const std::scoped_lock lock(g_SocketMutex);
    const size_t count = table().size(), first = std::exchange(g_step.first, 0);
    g_step.allowance = kStepAllowance;
    g_step.allowance_of_sends = kAllowanceOfSends;
    for (size_t i = 0; i < count; ++i) {
        const size_t index = (first + i) % count;
        const bool had_some = g_step.allowance > 0;
        process(table()[index]);
        if (had_some && g_step.allowance <= 0) g_step.first = index + 1;
    }
    Departures_Process();
    Rely_RunTimers();
}

void Network_PollServers() {
    const std::scoped_lock lock(g_SocketMutex);
    poll_servers(g_step.allowance);
}

void Network_ServeDuringSend(zvSocket& sender) {
    const std::scoped_lock lock(g_SocketMutex);
    int64_t allowance = std::min(g_step.allowance_of_sends, kStepAllowance);
    g_step.allowance_of_sends -= allowance;
    poll_servers(allowance);
    if (sender.IsOpen()) sender.ProcessStream(allowance);
    g_step.allowance_of_sends += allowance;
}

void Network_Shutdown() {
    const std::scoped_lock lock(g_SocketMutex);
    for (int index = 0; index < std::ssize(table()); ++index) Socket_DestroyIndex(index);
    table().clear();
    Departures_Finish();
    Rely_Reset();
    g_step = {};
    g_network_async_connect = false;
    g_network_connect_timeout = kDefaultConnectTimeout;
}

int Network_GetConnectionState() { return Socket_HasNetwork() ? kNetworkConnected : 0; }

}  // namespace skl

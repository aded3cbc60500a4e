#include "runtime/net/reliable.h"

#include <algorithm>
#include <array>
#include <list>
#include <map>
#include <unordered_map>

#include "runtime/base/hash.h"
#include "runtime/core/reports/console.h"
#include "runtime/net/network.h"
#include "runtime/net/random_word.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

enum DatagramType : uint8_t { kUnsequenced, kData, kAcknowledgement };

constexpr size_t kChecksumSize = 4, kShortHeaderSize = 8, kHeaderSize = 12;
constexpr int64_t kAcknowledgeAfter = 1'000'000, kResendAfter = 3'000'000;
constexpr int kNumbersRemembered = 255;
constexpr int kNothingSent = -4;

// Beyond these the oldest are forgotten.
constexpr size_t kMostPeers = 1024, kMostPending = 16384;

struct Route {
    int socket;
    int port;
    std::string ip;
    auto operator<=>(const Route&) const = default;
};

struct RelyPeer {
    void SendAck();

    Route route;
    int64_t last_acknowledged = Timing_GetMicroseconds();
    std::array<uint32_t, kNumbersRemembered> received{};  // a ring
    int next_slot = 0;
    int unacknowledged = 0;  // the newest ones
};

struct RelyPending {
    uint32_t sequence;
    Route route;
    Bytes datagram;
    int64_t last_sent = Timing_GetMicroseconds();
};
using PendingList = std::list<RelyPending>;

struct ReliableState {
    // Random at first: to its peers, a game that was started again is still the one from before.
    uint32_t last_sequence = Network_RandomWord();
    std::list<RelyPeer> peers;
    std::map<Route, std::list<RelyPeer>::iterator> peers_by_route;
    PendingList pending;  // by the time of the last send
    std::unordered_map<uint32_t, PendingList::iterator> pending_by_sequence;
} g_reliable;

uint32_t checksum_of(ByteView datagram) {
    return CRC32_Compute(datagram.data() + kChecksumSize, datagram.size() - kChecksumSize);
}

void remove_pending(PendingList::iterator entry) {
    g_reliable.pending_by_sequence.erase(entry->sequence);
    g_reliable.pending.erase(entry);
}

// A name gives way to its address, which is where the acknowledgement will come from.
int Rely_SendRaw(RelyPending& entry) {
    Route& route = entry.route;
    std::optional<std::string> ip = Socket_ResolveToText(route.ip);
    if (!ip) return kSocketError;
    route.ip = std::move(*ip);
    return Network_SendUDP(route.socket, route.ip, route.port, entry.datagram, false);
}

RelyPending& Rely_AddPending(DatagramType type, const Route& route, ByteView payload) {
    // Never 0, which a peer's ring holds where no number has arrived yet.
    const uint32_t sequence = g_reliable.last_sequence = std::max(g_reliable.last_sequence + 1, 1u);
    ByteWriter datagram;
    datagram.zeros(kChecksumSize);
    datagram.u32(type);
    datagram.u32(sequence);
    datagram.bytes(payload);
    datagram.patch_u32(0, checksum_of(datagram.data()));

    if (g_reliable.pending.size() == kMostPending) remove_pending(g_reliable.pending.begin());
    const auto entry =
        g_reliable.pending.insert(g_reliable.pending.end(), {sequence, route, datagram.take()});
    g_reliable.pending_by_sequence[sequence] = entry;
    return *entry;
}

// Acknowledgements are themselves sent reliably.
void RelyPeer::SendAck() {
    if (unacknowledged == 0) return;
    ByteWriter numbers;
    for (; unacknowledged > 0; --unacknowledged)
        numbers.u32(received[(next_slot + kNumbersRemembered - unacknowledged) % kNumbersRemembered]);
    Rely_SendRaw(Rely_AddPending(kAcknowledgement, route, numbers.data()));
    last_acknowledged = Timing_GetMicroseconds();
}

RelyPeer& add_peer(const Route& route) {
    if (g_reliable.peers.size() == kMostPeers) {
        g_reliable.peers_by_route.erase(g_reliable.peers.front().route);
        g_reliable.peers.pop_front();
    }
    g_reliable.peers_by_route[route] = g_reliable.peers.insert(g_reliable.peers.end(), {route});
    return g_reliable.peers.back();
}

// False for a repeat.
bool Rely_RecordReceived(const Route& route, uint32_t sequence) {
    const auto known = g_reliable.peers_by_route.find(route);
    const bool is_new = known == g_reliable.peers_by_route.end();
    RelyPeer& peer = is_new ? add_peer(route) : *known->second;
    if (!is_new && std::ranges::count(peer.received, sequence) > 0) {
        g_DebugConsole.Output("Already received packet %d from %s:%d\n", sequence, route.ip.c_str(),
                              route.port);
        return false;
    }
    peer.received[peer.next_slot] = sequence;
    peer.next_slot = (peer.next_slot + 1) % kNumbersRemembered;
    if (++peer.unacknowledged == kNumbersRemembered - 1) peer.SendAck();
    return true;
}

void take_acknowledgement(const Route& route, ByteView numbers) {
    for (ByteReader reader(numbers); reader.remaining() >= sizeof(uint32_t);) {
        const auto found = g_reliable.pending_by_sequence.find(reader.u32());
        if (found != g_reliable.pending_by_sequence.end() && found->second->route == route)
            remove_pending(found->second);
    }
}

}  // namespace

int Rely_Send(int socket, const std::string& host, int port, ByteView payload) {
    const int sent = Rely_SendRaw(Rely_AddPending(kData, {socket, port, host}, payload));
    if (sent < 0) return sent;
    return sent > int{kHeaderSize} ? sent - int{kHeaderSize} : kNothingSent;
}

std::optional<ByteView> Rely_Unpack(int socket, ByteView datagram, const std::string& ip, int port) {
    if (datagram.size() < kShortHeaderSize || ByteReader(datagram).u32() != checksum_of(datagram)) {
        g_DebugConsole.Output("RELY: crc on incoming packet from %s:%d does not match, discarding!\n",
                              ip.c_str(), port);
        return std::nullopt;
    }
    const uint8_t type = datagram[kChecksumSize];
    if (type == kUnsequenced) return datagram.subspan(kShortHeaderSize);
    if (type > kAcknowledgement || datagram.size() < kHeaderSize) {
        g_DebugConsole.Output("RELY: malformed packet from %s:%d (unknown type).  discarding!\n", ip.c_str(),
                              port);
        return std::nullopt;
    }
    const Route route{socket, port, ip};
    if (!Rely_RecordReceived(route, ByteReader(datagram, kShortHeaderSize).u32())) return std::nullopt;
    if (type == kData) return datagram.subspan(kHeaderSize);
    take_acknowledgement(route, datagram.subspan(kHeaderSize));
    return std::nullopt;
}

void Rely_RunTimers() {
    if (g_reliable.peers.empty() && g_reliable.pending.empty()) return;
    const int64_t now = Timing_GetMicroseconds();
    for (RelyPeer& peer : g_reliable.peers)
        if (now - peer.last_acknowledged > kAcknowledgeAfter) peer.SendAck();

    while (!g_reliable.pending.empty() && now - g_reliable.pending.front().last_sent > kResendAfter) {
        const auto oldest = g_reliable.pending.begin();
        oldest->last_sent = now;
        if (Rely_SendRaw(*oldest) < 0)
            remove_pending(oldest);
        else
            g_reliable.pending.splice(g_reliable.pending.end(), g_reliable.pending, oldest);
    }
}

void Rely_ForgetSocket(int socket) {
    std::erase_if(g_reliable.peers_by_route, [&](const auto& peer) { return peer.first.socket == socket; });
    g_reliable.peers.remove_if([&](const RelyPeer& peer) { return peer.route.socket == socket; });
    for (auto entry = g_reliable.pending.begin(); entry != g_reliable.pending.end();) {
        const auto current = entry++;
        if (current->route.socket == socket) remove_pending(current);
    }
}

void Rely_Reset() { g_reliable = {}; }

}  // namespace skl

// A connection to each kind of stream server: the upgrade, the handshake and the packet splitter. The first
// byte picks the server, and the second says into what pieces the rest is cut.
#include "fuzz/fuzz.h"
#include "runtime/net/network.h"
#include "runtime/net/server.h"
#include "runtime/storage/async.h"
#include "tests/support/plain_socket.h"

using namespace skl;

namespace {

constexpr int kRawServer = 1, kWebServer = 2, kServerCount = 4;

}  // namespace

void fuzz::prepare() {
    for (int index = 0; index < kServerCount; ++index)
        Network_CreateServer(index & kWebServer ? eSocketType_ws : eSocketType_tcp, 0, 4, index & kRawServer);
    const std::string packets = test::framed("one") + test::words({0xBE11C0DE, 44, 16, 1}) + test::framed("");
    write_seed("framed", "\x04\x05" + test::kPlainAnswer + packets);
    write_seed("raw", "\x01\x40" + packets + "rest");
    write_seed("web",
               "\x02\x20" + test::kPlainUpgrade + "\x82\x10" + test::kPlainAnswer + "\x82\x2B" + packets);
    write_seed("raw_web",
               "\x03\xFF" + test::kPlainUpgrade + "\x01\x02he\x89\x01p\x80\x03llo\x88\x02\x03\xE8");
}

void fuzz::try_input(ByteView input) {
    if (input.size() < 2) return;
    auto peer = test::PlainSocket::connected(Socket_GetServer(input[0] % kServerCount)->port());
    peer.handle.set_reset_on_close(true);
    Network_ProcessSockets();
    const size_t piece = std::max<size_t>(input[1] + 1, input.size() / 32);
    for (size_t start = 2; start < input.size(); start += piece) {
        peer.send(as_text(input).substr(start, piece));
        Network_ProcessSockets();
    }
    peer.handle = {};
    while (Socket_Get(kServerCount)) Network_ProcessSockets();
    Async_ProcessRequests();
}

// A server that echoes, with busy clients, with idle ones and with some that flood it. The clients' own work
// is not timed.
#include <benchmark/benchmark.h>

#include "runtime/net/network.h"
#include "runtime/net/server.h"
#include "runtime/storage/async.h"
#include "tests/support/plain_socket.h"
#include "tests/support/scene_test.h"

namespace bench {
namespace {

using namespace skl;
using namespace skl::test;

constexpr int kDataEvent = 3;
constexpr int kPacketSize = 64;

void echo(CInstance&) {
    const auto field = [](const char* key) { return call("ds_map_find_value", Async_LoadMap(), key); };
    if (field("type").number() == kDataEvent)
        call("network_send_packet", field("id"), field("buffer"), field("size"));
}

struct EchoServer {
    explicit EchoServer(int64_t count) {
        const int object = engine.add_object({.name = "o_server"});
        engine.on(object, kEventOther, kAsyncNetworking, echo);
        engine.boot();
        engine.create(object);
        const int port =
            Socket_GetServer(Network_CreateServer(eSocketType_tcp, 0, kMostClients, false))->port();
        while (std::ssize(clients) < count) {
            PlainSocket& client = clients.emplace_back(PlainSocket::connected(port));
            client.handle.set_reset_on_close(true);
            for (client.send(kPlainAnswer); !client.received.ends_with(kPlainReply); client.exchange())
                engine.step();
            client.received.clear();
        }
    }

    Standalone<SceneTest> engine;
    std::vector<PlainSocket> clients;
};

void network(benchmark::State& state) {
    EchoServer server(state.range());
    const std::string packet = framed(std::string(kPacketSize, 'x'));
    for (PlainSocket& client : server.clients) client.send(packet);
    for (auto _ : state) {
        server.engine.step();
        state.PauseTiming();
        for (PlainSocket& client : server.clients) {
            client.exchange();
            if (std::exchange(client.received, {}) != packet)
                return state.SkipWithError("an echo is missing");
            client.send(packet);
        }
        state.ResumeTiming();
    }
}

void network_idle(benchmark::State& state) {
    EchoServer server(state.range());
    for (auto _ : state) server.engine.step();
}

// There is always more to read than a frame takes in.
void network_flood(benchmark::State& state) {
    constexpr size_t kUnderWay = 4096;
    EchoServer server(state.range());
    const std::string packet = framed("");
    const auto send = [&](PlainSocket& client, size_t count) {
        std::string flood;
        while (count-- > 0) flood += packet;
        client.send(flood);
    };
    for (PlainSocket& client : server.clients) send(client, kUnderWay);
    for (auto _ : state) {
        server.engine.step();
        state.PauseTiming();
        for (PlainSocket& client : server.clients) {
            client.exchange();
            send(client, std::exchange(client.received, {}).size() / packet.size());
        }
        state.ResumeTiming();
    }
}

BENCHMARK(network)->Arg(100)->Unit(benchmark::kMillisecond);
BENCHMARK(network_idle)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(network_flood)->Arg(64)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

// A running game with one instance that notes every Networking event.
#pragma once

#include <chrono>
#include <map>
#include <thread>

#include "runtime/net/network.h"
#include "runtime/net/server.h"
#include "runtime/storage/async.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "tests/support/plain_socket.h"
#include "tests/support/scene_test.h"

namespace skl::test {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

inline constexpr int kTcp = 0, kUdp = 1, kWs = 6, kWss = 7;
inline constexpr int kConnect = 1, kDisconnect = 2, kData = 3, kOutcome = 4;
inline constexpr const char* kHere = "127.0.0.1";

struct NetEvent {
    int operator[](const std::string& key) const { return static_cast<int>(values.at(key).number()); }

    std::map<std::string, RValue> values;
    std::string payload;
};

class NetTest : public SceneTest {
public:
    using Texts = std::vector<std::string>;

    NetTest() {
        setenv("no_proxy", "*", 1);
        on(listener_, kEventOther, kAsyncNetworking, [this](CInstance&) { note_event(); });
    }

    void SetUp() override {
        boot();
        create(listener_);
        take_console();
    }

    // Runs frames, in which the game's clock stands still, until the condition holds.
    [[nodiscard]] bool until(const std::function<bool()>& condition) {
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        for (; !condition(); std::this_thread::yield()) {
            if (std::chrono::steady_clock::now() > deadline) return false;
            Engine_Frame();
        }
        return true;
    }

    // The oldest event that was not taken yet.
    NetEvent next_event() {
        if (!until([&] { return !events.empty(); })) throw std::runtime_error("no event came");
        NetEvent event = std::move(events.front());
        events.pop_front();
        return event;
    }

    Texts take_payloads() {
        Texts payloads;
        for (const NetEvent& event : std::exchange(events, {}))
            if (event["type"] == kData) payloads.push_back(event.payload);
        return payloads;
    }

    // Waits for that many bytes, or for the end, and takes all that came.
    std::string receive(PlainSocket& peer, size_t count) {
        EXPECT_TRUE(until([&] { return peer.exchange(), peer.ended || peer.received.size() >= count; }));
        return std::exchange(peer.received, {});
    }
    std::string receive_to_end(PlainSocket& peer) { return receive(peer, SIZE_MAX); }

    std::string receive_datagram(PlainSocket& peer) {
        std::optional<std::string> datagram;
        EXPECT_TRUE(until([&] { return (datagram = peer.next_datagram()).has_value(); }));
        return datagram.value_or("");
    }

    PlainSocket accept(PlainSocket& listener) {
        PlainSocket peer;
        EXPECT_TRUE(until([&] { return bool((peer = listener.accept()).handle); }));
        return peer;
    }

    // Connected to a framed server, with its connect event taken.
    PlainSocket greeted_peer(int server) {
        PlainSocket peer = PlainSocket::connected(port_of(server));
        EXPECT_EQ(receive(peer, kPlainGreeting.size()), kPlainGreeting);
        peer.send(kPlainAnswer);
        EXPECT_EQ(receive(peer, kPlainReply.size()), kPlainReply);
        EXPECT_EQ(next_event()["type"], kConnect);
        return peer;
    }

    template <typename... Arguments>
    static int net(const std::string& name, const Arguments&... arguments) {
        return static_cast<int>(call("network_" + name, arguments...).number());
    }

    template <typename... Options>
    static int send(const std::string& how, int socket, std::string_view bytes, const Options&... options) {
        return net("send_" + how, socket, buffer_of(bytes), bytes.size(), options...);
    }
    static int send_to(const std::string& how, int socket, int port, std::string_view bytes) {
        return net("send_" + how, socket, "localhost", port, buffer_of(bytes), bytes.size());
    }

    static int buffer_of(std::string_view bytes) { return Buffer_CreateFromMemory(as_bytes(bytes)); }
    static int port_of(int id) { return Socket_GetOrListener(id)->handle().local_port(); }

    // Some megabytes in which a misplaced piece shows.
    static std::string long_text() {
        std::string text;
        while (text.size() < 6'000'000) text += std::to_string(text.size());
        return text;
    }

    std::deque<NetEvent> events;

private:
    void note_event() {
        NetEvent& event = events.emplace_back();
        for (const DS_MapEntry* entry : DS_Map_Get(Async_LoadMap())->Entries())
            event.values[entry->key.text()] = entry->value;
        if (event["type"] != kData) return;
        event.payload = as_text(Buffer_Get(event["buffer"])->bytes());
        EXPECT_EQ(event["size"], std::ssize(event.payload));
    }

    const int listener_ = add_object({.name = "o_listener"});
};

}  // namespace skl::test

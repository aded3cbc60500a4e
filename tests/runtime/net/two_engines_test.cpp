// A second engine in a process of its own echoes over every transport.
#include <sys/wait.h>
#include <unistd.h>

#include "tests/runtime/net/net_test.h"

namespace skl::test {
namespace {

struct Transport {
    const char* name;
    int kind;
    bool raw = false;
    bool reliable = false;
};

class TwoEngines : public NetTest, public testing::WithParamInterface<Transport> {
public:
    // Before either engine has started its threads.
    void SetUp() override {
        PlainSocket mailbox = PlainSocket::datagram();
        child_ = fork();
        NetTest::SetUp();
        if (child_ == 0) echo_until_told(mailbox.port());
        port = std::stoi(receive_datagram(mailbox));
    }

    void TearDown() override {
        int status = -1;
        EXPECT_TRUE(until([&] { return waitpid(child_, &status, WNOHANG) == child_; }));
        EXPECT_EQ(status, 0);
    }

    void say(int socket, int to_port, std::string_view text) {
        if (transport.kind == kUdp)
            send_to(transport.raw ? "udp_raw" : "udp", socket, to_port, text);
        else
            send(transport.raw ? "raw" : "packet", socket, text);
    }

    int create_socket() {
        const int socket = net("create_socket_ext", transport.kind, 0);
        if (transport.reliable) net("set_config", 2, socket);
        return socket;
    }

    const Transport transport = GetParam();
    int port = 0;

private:
    // An exception ends the process too.
    [[noreturn]] void echo_until_told(int mailbox) noexcept {
        const int server = transport.reliable ? create_socket()
                                              : net(transport.raw ? "create_server_raw" : "create_server",
                                                    transport.kind, 0, 1);
        PlainSocket::datagram().send_to(mailbox, std::to_string(port_of(server)));
        for (NetEvent event = next_event(); event.payload != "quit"; event = next_event())
            if (event["type"] == kData) say(event["id"], event["port"], "echo " + event.payload);
        _exit(0);
    }

    pid_t child_ = 0;
};

TEST_P(TwoEngines, Talk) {
    const int socket = create_socket();
    if (transport.kind != kUdp) {
        net(transport.raw ? "connect_raw_async" : "connect_async", socket, kHere, port);
        ASSERT_EQ(next_event()["succeeded"], 1);
    }
    for (const std::string text : {"one", "two"}) {
        say(socket, port, text);
        EXPECT_EQ(next_event().payload, "echo " + text);
    }
    say(socket, port, "quit");
}

INSTANTIATE_TEST_SUITE_P(Over, TwoEngines,
                         testing::Values(Transport{"Tcp", kTcp}, Transport{"RawTcp", kTcp, true},
                                         Transport{"Udp", kUdp}, Transport{"RawUdp", kUdp, true},
                                         Transport{"Reliable", kUdp, false, true},
                                         Transport{"WebSocket", kWs}, Transport{"RawWebSocket", kWs, true}),
                         [](const auto& tested) { return tested.param.name; });

}  // namespace
}  // namespace skl::test

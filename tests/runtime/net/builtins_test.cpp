// The socket table, and what the built-ins make of wrong arguments.
#include <cmath>

#include "runtime/core/calls/builtin.h"
#include "tests/runtime/net/net_test.h"

namespace skl::test {
namespace {

using NetworkBuiltins = NetTest;

TEST_F(NetworkBuiltins, TheTableGivesItsLowestFreeIndexUntilItIsFull) {
    const int server = net("create_server", kTcp, 0, 1);
    for (int index = 1; index < 1024; ++index) ASSERT_EQ(net("create_socket", kUdp), index);
    EXPECT_TRUE(Socket_Get(1023)->IsOpen());
    EXPECT_EQ(error_of([] { net("create_socket", kTcp); }), "Cannot allocate any more sockets");
    EXPECT_EQ(error_of([] { net("create_server", kTcp, 0, 1); }), "Cannot allocate anymore sockets");
    PlainSocket refused = PlainSocket::connected(port_of(server));
    EXPECT_EQ(receive_to_end(refused), "SK:BYE");

    for (const int index : {700, 30, 30, 1024}) call("network_destroy", index);
    EXPECT_THAT(take_console(), HasSubstr("FreeSocket: Specified socket 1024 invalid\n"));
    EXPECT_EQ(net("create_socket", kTcp), 30);
    greeted_peer(server);
}

TEST_F(NetworkBuiltins, WrongArgumentsRaise) {
    const int server = net("create_server", kTcp, 0, 1014), socket = net("create_socket", kTcp);
    const int buffer = buffer_of("four");
    const std::tuple<const char*, std::vector<RValue>, const char*> cases[] = {
        {"create_socket", {2}, "Error: Bluetooth not yet implemented"},
        {"create_server", {2, 0, 1}, "Error: Bluetooth not yet implemented"},
        {"create_server", {kWss, 0, 1}, "Error: WSS not yet implemented"},
        {"create_server", {kTcp, 0, 1015}, "must be less than 1014 on this platform"},
        {"create_server_raw", {kTcp, 0, 0}, "cannot be less than 1"},
        {"connect", {socket, kHere}, "Illegal argument count"},
        {"connect_raw", {server, kHere, 1}, "Illegal socket index"},
        {"connect_async", {-1, kHere, 1}, "Illegal socket index"},
        {"send_raw", {socket, buffer, 4, 1}, "Invalid use of network_send_binary option"},
        {"send_raw", {socket, buffer, 4, 2}, "Invalid use of network_send_text option"},
        {"send_raw", {socket, buffer, 4, 3}, "Invalid combined use"},
        {"send_raw", {socket, buffer, 4, 4}, "Invalid 'options' parameter"},
        {"send_broadcast", {socket, 1, 99, 4}, "Illegal Buffer ID"},
        {"set_config", {2, server}, "unable to enable reliable UDP on a server it must be a socket"},
        {"set_config", {5, server, "chat"}, "unable to set WS Protocol on a server it must be a socket"},
        {"set_config", {6, 0}, "network_set_config : unknown parameter"},
    };
    for (const auto& [name, arguments, error] : cases)
        EXPECT_THAT(error_of([&] { call_on(&GlobalObject(), std::string("network_") + name, arguments); }),
                    HasSubstr(error));
}

TEST_F(NetworkBuiltins, NothingBeyondABufferIsSent) {
    PlainSocket peer = greeted_peer(net("create_server", kTcp, 0, 1));
    const int buffer = buffer_of("four"), udp = net("create_socket", kUdp);
    for (const double size : {-1.0, 5.0, 4294967297.0}) {
        EXPECT_EQ(net("send_packet", 1, buffer, size), -1);
        EXPECT_EQ(net("send_raw", 1, buffer, size), -1);
        EXPECT_EQ(net("send_udp", udp, kHere, 9, buffer, size), -1);
        EXPECT_EQ(net("send_broadcast", udp, 9, buffer, size), -1);
    }
    EXPECT_EQ(net("send_raw", 1, buffer, 3), 3);
    EXPECT_EQ(receive(peer, 3), "fou");
}

TEST_F(NetworkBuiltins, OptionsReportTheirCallsAndNamesResolve) {
    const int server = net("create_server", kTcp, 0, 1), without_handle = net("create_socket", kTcp);
    for (const auto& [id, result] : {std::pair{server, 0}, {without_handle, -1}, {500, 0}}) {
        EXPECT_EQ(net("set_timeout", id, 10, 2500), result);
        EXPECT_EQ(net("set_config", 4, id), result);
    }
    EXPECT_EQ(call("network_resolve", "localhost"), kHere);
    EXPECT_EQ(call("network_resolve", "10.200.3.4"), "10.200.3.4");
    EXPECT_EQ(call("network_resolve", ""), "");
}

// Hosts are always the loopback, and a broadcast gets no port that it could go to.
TEST_F(NetworkBuiltins, NoCombinationOfOddNumbersDoesHarm) {
    const double numbers[] = {0, 1, 2, 3, 4, 5, 6, 7, -1, 1024, 1e10, -1e300, NAN, INFINITY};
    uint32_t state = 1;
    const auto any = [&] {
        return RValue(numbers[((state = state * 1664525 + 1013904223) >> 16) % std::size(numbers)]);
    };
    PlainSocket listener = PlainSocket::listening();
    buffer_of(framed("abc"));
    for (int round = 0; round < 400; ++round) {
        for (const BuiltinFunction& function : BuiltinFunctionTable()) {
            const std::string& name = function.name;
            if (!name.starts_with("network_") || name == "network_resolve") continue;
            std::vector<RValue> arguments(function.argument_count == 5 ? 5 : 3);
            std::ranges::generate(arguments, any);
            if (name.starts_with("network_create") || name == "network_send_broadcast")
                arguments[1] = -(round % 2);
            if (name == "network_send_broadcast") arguments = {arguments[0], -1, any(), any()};
            if (name.starts_with("network_connect") || name.starts_with("network_send_udp")) {
                arguments[1] = kHere;
                arguments[2] = round % 3 ? listener.port() : -1;
            }
            net("set_config", 0, 3);
            const ScopedValue quiet(Error_State().quiet, round % 2);
            error_of([&] { call_on(&GlobalObject(), name, arguments); });
        }
        listener.accept().send(kPlainGreeting + kPlainReply);
        ASSERT_TRUE(step());
        if (round % 10 == 0) Network_Shutdown();
    }
}

}  // namespace
}  // namespace skl::test

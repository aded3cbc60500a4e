// UDP, and reliable datagrams on top of it.
#include <random>

#include "runtime/base/hash.h"
#include "tests/runtime/net/net_test.h"

namespace skl::test {
namespace {

using Datagrams = NetTest;

TEST_F(Datagrams, SocketsAndServersSendAndReceiveThem) {
    PlainSocket peer = PlainSocket::datagram();
    for (const int id : {net("create_socket_ext", kUdp, 0), net("create_server", kUdp, 0, 1)}) {
        EXPECT_EQ(send_to("udp", id, peer.port(), "0123456789"), 22);
        EXPECT_EQ(send_to("udp_raw", id, peer.port(), "0123456789"), 10);
        EXPECT_EQ(receive_datagram(peer), framed("0123456789"));
        EXPECT_EQ(receive_datagram(peer), "0123456789");
        EXPECT_EQ(peer.sender.port, port_of(id));

        const std::string largest(65507, 'x');
        for (const std::string& bytes :
             {std::string(), words({0xDEADC0DE, 12, 5}) + "lie", framed("a") + "b", largest})
            peer.send_to(port_of(id), bytes);
        const NetEvent event = next_event();
        EXPECT_EQ(event.payload, "a");
        EXPECT_EQ(event["id"], id);
        EXPECT_EQ(event["port"], peer.port());
        EXPECT_EQ(event.values.at("ip"), kHere);
        EXPECT_TRUE(next_event().payload == largest);

        EXPECT_EQ(send_to("udp", id, peer.port(), largest), -2);
        EXPECT_THAT(take_console(), HasSubstr("message too long"));
        EXPECT_EQ(send_to("udp", id, peer.port() + 65536, "not to that port"), -2);
        EXPECT_EQ(net("create_socket_ext", kUdp, port_of(id)), -1);
        EXPECT_EQ(net("create_server", kUdp, port_of(id), 1), -1);
    }
}

class Reliable : public NetTest {
public:
    static int reliable_socket() {
        const int socket = net("create_socket_ext", kUdp, 0);
        net("set_config", 2, socket);
        return socket;
    }

    static std::string sealed(const std::string& body) { return words({CRC32_ComputeString(body)}) + body; }

    static uint32_t number_of(const std::string& datagram) { return ByteReader(as_bytes(datagram), 8).u32(); }

    void pass(double seconds) {
        clock.advance(static_cast<int64_t>(seconds * 1e6));
        Engine_Frame();
    }

    PlainSocket peer = PlainSocket::datagram();
};

TEST_F(Reliable, ADatagramIsResentUntilItsOwnPeerAcknowledgesIt) {
    const int socket = reliable_socket();
    EXPECT_EQ(send_to("udp", socket, peer.port(), "hello"), 5);
    const std::string datagram = receive_datagram(peer);
    const uint32_t number = number_of(datagram);
    const std::string acknowledgement = sealed(words({2, 9, number}));
    EXPECT_EQ(datagram, sealed(words({1, number}) + "hello"));

    PlainSocket::datagram().send_to(port_of(socket), acknowledgement);
    pass(3);
    EXPECT_EQ(peer.next_datagram(), std::nullopt);
    pass(0.001);
    EXPECT_EQ(receive_datagram(peer), datagram);

    peer.send_to(port_of(socket), acknowledgement);
    peer.send_to(port_of(socket), sealed(words({0}) + "all has arrived"));
    EXPECT_EQ(next_event().payload, "all has arrived");
    pass(3.1);
    EXPECT_EQ(receive_datagram(peer), sealed(words({2, number + 2, 9})));
    EXPECT_EQ(peer.next_datagram(), std::nullopt);
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(Reliable, NothingOutlivesItsSocket) {
    const int socket = reliable_socket();
    send_to("udp", socket, peer.port(), "old");
    receive_datagram(peer);
    peer.send_to(port_of(socket), sealed(words({1, 5}) + "before"));
    next_event();
    call("network_destroy", socket);

    ASSERT_EQ(reliable_socket(), socket);
    pass(4);
    EXPECT_EQ(peer.next_datagram(), std::nullopt);
    peer.send_to(port_of(socket), sealed(words({1, 5}) + "after"));
    EXPECT_EQ(next_event().payload, "after");
}

TEST_F(Reliable, AGameThatWasStartedAgainIsHeard) {
    Texts sent;
    for (const char* text : {"before", "after"}) {
        send_to("udp", reliable_socket(), peer.port(), text);
        sent.push_back(receive_datagram(peer));
        shut_down();
        SetUp();
    }
    const int socket = reliable_socket();
    for (const std::string& datagram : sent) {
        peer.send_to(port_of(socket), datagram);
        EXPECT_EQ(next_event()["type"], kData);
    }
}

TEST_F(Reliable, OnlySoundAndNewDatagramsAreDelivered) {
    const int socket = reliable_socket();
    const std::string good = sealed(words({1, 7}) + "good");
    for (const std::string& bytes : {good, good, good + "x", std::string("abc"), sealed(""),
                                     sealed(words({1})), sealed(words({3, 8})), sealed(words({0}) + "plain")})
        peer.send_to(port_of(socket), bytes);
    EXPECT_EQ(next_event().payload, "good");
    EXPECT_EQ(next_event().payload, "plain");
    EXPECT_THAT(take_console(), testing::AllOf(HasSubstr("Already received packet 7 from 127.0.0.1:"),
                                               HasSubstr("RELY: crc on"), HasSubstr("RELY: malformed")));
    net("set_config", 3, socket);
    peer.send_to(port_of(socket), good);
    EXPECT_EQ(next_event().payload, good);
}

TEST_F(Reliable, ABurstIsAcknowledgedWithoutWaiting) {
    const int socket = reliable_socket();
    for (uint32_t batch = 0; batch < 2; ++batch) {
        std::string numbers;
        for (uint32_t i = 1; i <= 254; ++i) {
            numbers += words({batch * 254 + i});
            peer.send_to(port_of(socket), sealed(words({1, batch * 254 + i})));
            next_event();
        }
        const std::string acknowledgement = receive_datagram(peer);
        EXPECT_EQ(acknowledgement, sealed(words({2, number_of(acknowledgement)}) + numbers));
    }
}

TEST_F(Reliable, EachArrivesOnceThroughARelayThatDropsDoublesAndReorders) {
    const int sender = reliable_socket(), receiver = reliable_socket();
    std::mt19937 random(1);
    std::vector<std::pair<int, std::string>> held;
    const auto relay = [&] {
        while (const std::optional<std::string> datagram = peer.next_datagram()) {
            const int port = port_of(peer.sender.port == port_of(sender) ? receiver : sender);
            held.insert(held.end(), random() % 3, {port, *datagram});
        }
        std::ranges::shuffle(held, random);
        for (size_t count = (held.size() + 1) / 2; count > 0; --count, held.pop_back())
            peer.send_to(held.back().first, held.back().second);
    };
    for (int round = 0; round < 3; ++round) {
        Texts sent;
        for (int i = 0; i < 100; ++i)
            send_to("udp", sender, peer.port(), sent.emplace_back(std::to_string(i)));
        for (int tick = 0; tick < 300; ++tick) {
            relay();
            pass(0.25);
        }
        EXPECT_THAT(take_payloads(), testing::UnorderedElementsAreArray(sent));
    }
}

}  // namespace
}  // namespace skl::test

// WebSockets, byte by byte against plain sockets, and against an implementation that is not ours.
#include "runtime/net/websocket/upgrade.h"
#include "runtime/platform/http_transport.h"
#include "tests/runtime/net/net_test.h"

namespace skl::test {
namespace {

using namespace std::string_literals;

constexpr int kBinary = 1, kText = 2;

// The example of RFC 6455.
const std::string kUpgraded =
    "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
    "Sec-WebSocket-Accept: s3pPLMBiTxaQ9kYGzzhZRbK+xOo=\r\n\r\n";

TEST(WebSocketUrls, AreParsed) {
    const std::pair<const char*, WebSocketUrl> good[] = {
        {"ws://host:81", {false, "host", 81, "/"}},
        {"wss:///host/a:b?c", {true, "host", 443, "/a:b?c"}},
        {"ws://host", {false, "host", 80, "/"}},
        {"host:65535/", {true, "host", 65535, "/"}},
    };
    for (const auto& [text, url] : good) EXPECT_EQ(WebSocketUrl_Parse(text, true), url) << text;
    for (const char* text :
         {"", "ws://", "WS://host", "http://host", "host:", "host:-1", "host:65536", "host:1x"})
        EXPECT_EQ(WebSocketUrl_Parse(text, true), std::nullopt) << text;
}

class WebSockets : public NetTest {
public:
    int raw_server() { return port_of(net("create_server_raw", kWs, 0, 1)); }

    PlainSocket upgraded_peer(int port) {
        PlainSocket peer = PlainSocket::connected(port);
        peer.send(kPlainUpgrade);
        EXPECT_EQ(receive(peer, kUpgraded.size()), kUpgraded);
        EXPECT_EQ(next_event()["type"], kConnect);
        return peer;
    }
};

TEST_F(WebSockets, AServerTakesItsRequestAndFramesAByteAtATime) {
    PlainSocket peer = PlainSocket::connected(raw_server());
    const std::string masked_hello = "\x81\x85\x37\xFA\x21\x3D\x7F\x9F\x4D\x51\x58";
    for (const char byte :
         kPlainUpgrade + masked_hello + "\x02\x01x\x89\x01p\x00\x00\x8A\x00\x80\x7E\x00\x01y"s) {
        peer.send({&byte, 1});
        step();
    }
    EXPECT_EQ(next_event()["type"], kConnect);
    for (const auto& [payload, type] : {std::pair{"Hello", kText}, {"xy", kBinary}}) {
        const NetEvent event = next_event();
        EXPECT_EQ(event.payload, payload);
        EXPECT_EQ(event["message_type"], type);
    }
    EXPECT_EQ(send("raw", 1, "hi", kText), 2);
    EXPECT_EQ(send("packet", 1, "hi"), 2);
    peer.send("\x88\x02\x03\xE8");
    EXPECT_EQ(receive_to_end(peer),
              kUpgraded + "\x8A\x01p\x81\x02hi\x82\x0E" + framed("hi") + "\x88\x02\x03\xE8");
    EXPECT_EQ(next_event()["type"], kDisconnect);
    EXPECT_THAT(take_console(), HasSubstr("Socket(1): Connection closed, error code 1000.\n"));
}

TEST_F(WebSockets, AServerReadsHeadersInAnyCase) {
    const std::string key = "dGhlIHNhbXBsZSBub25jZQ==";
    for (const std::string& headers :
         {"upgrade: WebSocket\r\nCONNECTION: upgrade\r\nsec-websocket-key: " + key,
          "Upgrade:websocket\r\nConnection:\tUpgrade \r\nSec-WebSocket-Key:" + key + " "}) {
        PlainSocket peer = PlainSocket::connected(raw_server());
        peer.send("GET / HTTP/1.1\r\n" + headers + "\r\n\r\n");
        EXPECT_EQ(receive(peer, kUpgraded.size()), kUpgraded) << headers;
    }
}

TEST_F(WebSockets, WhoNeverGetsAsFarAsTheUpgradeGivesNoEvent) {
    const int port = raw_server();
    PlainSocket visitor = PlainSocket::connected(port);
    step(3);
    visitor.handle = {};
    step(3);
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(WebSockets, ABadRequestEndsTheConnectionWithoutAnEvent) {
    const int port = raw_server();
    const std::pair<std::string, const char*> cases[] = {
        {"PUT\x01", "first packet isn't a HTTP request).\nRequest data: P U T 01\n"},
        {"GET /\r\nUpgrade: h2c\r\n\r\n", "'Upgrade' is not 'websocket'"},
        {"GET /\nUpgrade:\nwebsocket\n\n", "'Upgrade' is not 'websocket'"},
        {"GET /\r\nConnection: close\r\n\r\n", "'Connection' does not contain 'Upgrade'"},
        {"GET /\r\nSec-WebSocket-Key:\r\n\r\n", "'Sec-WebSocket-Key' was not sent"},
        {"GET /\r\nSec-WebSocket-Key: k\r\n\r\n", "'Connection' was not sent"},
        {"GET /\r\nSec-WebSocket-Key: k\r\nConnection: Upgrade\r\n\r\n", "'Upgrade' was not sent"},
        {"GET /" + std::string(20000, 'a'), "the request is too long"},
    };
    for (const auto& [request, reason] : cases) {
        PlainSocket peer = PlainSocket::connected(port);
        peer.send(request);
        EXPECT_EQ(receive_to_end(peer), "");
        EXPECT_THAT(take_console(), HasSubstr("Socket(1): WS handshake failed ("s + reason));
    }
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(WebSockets, AMessageAboveTheLimitDisconnects) {
    const int port = raw_server();
    for (const std::string& frames : {"\x82\xFF" + std::string(12, '\xFF'), "\x82\x7F\0\0\0\0\x04\0\0\x01"s,
                                      "\x02\x01x\x00\x7F\0\0\0\0\x04\0\0\0"s}) {
        PlainSocket peer = upgraded_peer(port);
        peer.send(frames);
        receive_to_end(peer);
        EXPECT_EQ(next_event()["type"], kDisconnect);
    }
}

TEST_F(WebSockets, AnUnknownOpcodeCostsTheRestOfItsRead) {
    PlainSocket peer = upgraded_peer(raw_server());
    peer.send("\x81\x01x\x83\x00\x81\x01y"s);
    EXPECT_EQ(next_event().payload, "x");
    EXPECT_THAT(take_console(), HasSubstr("Unknown WebSocket opcode 3 (header is 0x83, length is 5)\n"));
    peer.send("\x81\x01z");
    EXPECT_EQ(next_event().payload, "z");
}

TEST_F(WebSockets, AClientChecksTheAcceptValueAndSplitsWholeMessages) {
    PlainSocket listener = PlainSocket::listening();
    const int client = net("create_socket", kWs);
    for (const bool honest : {false, true}) {
        net("connect_raw_async", client, "ws://127.0.0.1:1/a\r\nEvil: 1", listener.port());
        PlainSocket peer = accept(listener);
        const std::string request = receive(peer, 1);
        EXPECT_THAT(request, testing::StartsWith("GET /a%0D%0AEvil:%201 HTTP/1.1\r\n"));
        peer.send((honest ? WebSocket_AnswerUpgrade(request).response : kUpgraded) + "\x82\x1A" +
                  framed("1") + framed("2"));
        EXPECT_EQ(next_event()["succeeded"], honest);
    }
    EXPECT_EQ(next_event().payload, "1");
    EXPECT_EQ(next_event().payload, "2");

    EXPECT_EQ(net("connect", client, "http://127.0.0.1", 1), -1);
    EXPECT_THAT(take_console(), HasSubstr("Invalid WebSocket URL 'http://127.0.0.1'"));
    net("set_config", 5, client, "chat\r\nEvil: 1");
    EXPECT_EQ(net("connect", client, kHere, listener.port()), -1);
    EXPECT_FALSE(listener.accept().handle);
}

// Even one that begins as a packet's header does.
TEST_F(WebSockets, EveryMessageOfAFewBytesComesByItself) {
    const int server = net("create_server", kWs, 0, 1), client = net("create_socket", kWs);
    ASSERT_EQ(net("connect", client, kHere, port_of(server)), 0);
    const int connection = next_event()["socket"];
    const std::string header = words({0xDEADC0DE, 12, 5});
    for (const int sender : {client, connection})
        for (size_t size = 1; size < header.size(); ++size) {
            send("raw", sender, header.substr(0, size));
            EXPECT_EQ(next_event().payload, header.substr(0, size));
        }
}

class ForeignWebSockets : public WebSockets {
public:
    void TearDown() override {
        unsetenv("SSL_CERT_FILE");
        if (peer_) pclose(peer_);
    }

    void start_peer(const std::string& arguments) {
        peer_ = popen(("/usr/bin/python3 '" WEBSOCKET_PEER "' " + arguments).c_str(), "r");
    }

    std::string peer_says() {
        char line[64] = "";
        return fgets(line, sizeof line, peer_) ? line : "";
    }

    int client_for_peer(int kind) {
        const int client = net("create_socket", kind);
        net("set_config", 5, client, "chat");
        return client;
    }

    bool connects(int client, const std::string& host, int port) {
        net("connect_raw_async", client, "ws://" + host + "/room?name=a b", port);
        return next_event()["succeeded"];
    }

    void echo_until_closed(int socket) {
        EXPECT_TRUE(until([&] {
            for (const NetEvent& event : std::exchange(events, {}))
                if (event["type"] == kData) send("raw", socket, event.payload, event["message_type"]);
            return !Socket_Get(socket) || !Socket_Get(socket)->IsOpen();
        }));
        EXPECT_EQ(peer_says(), "ok\n");
    }

private:
    FILE* peer_ = nullptr;
};

TEST_F(ForeignWebSockets, TheirClientTalksToOurServer) {
    start_peer(format("connect %d", raw_server()));
    echo_until_closed(next_event()["socket"]);
}

TEST_F(ForeignWebSockets, OurClientTalksToTheirServer) {
    start_peer("serve");
    const int client = client_for_peer(kWs);
    ASSERT_TRUE(connects(client, kHere, std::stoi(peer_says())));
    echo_until_closed(client);
    EXPECT_EQ(send("raw", client, "late"), -1);
    EXPECT_THAT(take_console(), HasSubstr("Socket(0) - Lost connection to 127.0.0.1\n"
                                          "Attempted to send packet on closed WebSocket\n"));
}

TEST_F(ForeignWebSockets, OurSecureClientWantsATrustedCertificateForThatHost) {
    const std::string certificate = game_folder / "certificate.pem", key = game_folder / "key.pem";
    ASSERT_EQ(
        system(format("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=test "
                      "-addext subjectAltName=IP:127.0.0.1 -out '%s' -keyout '%s' 2>/dev/null",
                      certificate.c_str(), key.c_str())
                   .c_str()),
        0);
    start_peer("serve '" + certificate + "' '" + key + "'");
    const int client = client_for_peer(kWss), port = std::stoi(peer_says());
    EXPECT_FALSE(connects(client, kHere, port));
    EXPECT_THAT(take_console(), testing::AllOf(HasSubstr("upgrading to wss://"), HasSubstr("certificate")));
    const auto get = [&] {
        HttpProgress progress;
        return Http_Transfer({.url = format("https://127.0.0.1:%d/", port)}, progress, [] { return false; });
    };
    EXPECT_THAT(get().error, HasSubstr("certificate"));

    setenv("SSL_CERT_FILE", certificate.c_str(), 1);
    EXPECT_FALSE(connects(client, "localhost", port));
    EXPECT_THAT(take_console(), HasSubstr("certificate"));
    EXPECT_EQ(get().error, "");
    ASSERT_TRUE(connects(client, kHere, port));
    echo_until_closed(client);
}

}  // namespace
}  // namespace skl::test

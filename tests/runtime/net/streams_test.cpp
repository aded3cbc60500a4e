// TCP: servers, clients, the handshake and the splitting of packets, against plain sockets.
#include "runtime/data/launch_options.h"
#include "runtime/net/packets.h"
#include "tests/runtime/net/net_test.h"

namespace skl::test {
namespace {

using Streams = NetTest;

TEST_F(Streams, AServerReportsAConnectionFromItsAnswerToItsEnd) {
    const int server = net("create_server", kTcp, 0, 4), port = port_of(server);
    PlainSocket peer = PlainSocket::connected(port);
    EXPECT_EQ(receive(peer, 18), kPlainGreeting);
    EXPECT_THAT(events, IsEmpty());

    peer.send(kPlainAnswer + framed("hello"));
    std::map<std::string, RValue> expected{{"type", kConnect}, {"id", server}, {"socket", 1},
                                           {"port", port},     {"ip", kHere},  {"other_port", peer.port()}};
    EXPECT_EQ(next_event().values, expected);
    const NetEvent data = next_event();
    EXPECT_EQ(data.payload, "hello");
    EXPECT_EQ(data.values,
              (decltype(expected){
                  {"type", kData}, {"id", 1}, {"buffer", 0}, {"size", 5}, {"ip", kHere}, {"port", port}}));
    EXPECT_EQ(Buffer_CountLive().count, 0);

    EXPECT_EQ(send("packet", 1, "0123456789"), 22);
    EXPECT_EQ(send("raw", 1, "bare"), 4);
    EXPECT_EQ(receive(peer, 38), kPlainReply + framed("0123456789") + "bare");

    peer.handle = {};
    expected["type"] = kDisconnect;
    EXPECT_EQ(next_event().values, expected);
    EXPECT_EQ(send("packet", 1, "late"), -1);
}

TEST_F(Streams, AFramedStreamGivesTheSamePacketsWhereverItIsCut) {
    const int port = port_of(net("create_server", kTcp, 0, 200));
    const std::string debugger = words({0xBE11C0DE, 44, 16, 7});
    const std::string stream = kPlainAnswer + framed("one") + framed("") + debugger + framed(framed("inner"));
    const auto check = [&](const std::vector<size_t>& cuts) {
        PlainSocket peer = PlainSocket::connected(port);
        receive(peer, 18);
        size_t sent = 0;
        for (const size_t cut : cuts) {
            peer.send(stream.substr(sent, cut - sent));
            sent = cut;
            step();
        }
        peer.send(stream.substr(sent));
        receive(peer, 12);
        peer.handle = {};
        ASSERT_TRUE(until([&] { return !events.empty() && events.back()["type"] == kDisconnect; }));
        EXPECT_THAT(take_payloads(), ElementsAre("one", "", debugger, framed("inner"))) << cuts[0];
    };
    std::vector<size_t> everywhere;
    for (size_t cut = 1; cut < stream.size(); ++cut) check({everywhere.emplace_back(cut)});
    check(everywhere);
}

TEST_F(Streams, ARawServerDeliversEachReadButStillKnowsHeaders) {
    PlainSocket peer = PlainSocket::connected(port_of(net("create_server_raw", kTcp, 0, 1)));
    EXPECT_EQ(next_event()["type"], kConnect);
    for (const std::string& bytes : {std::string("no header, and longer than one"), words({0xDEADC0DE})}) {
        peer.send(bytes);
        EXPECT_EQ(next_event().payload, bytes);
    }
    peer.send(framed("cut") + "rest");
    EXPECT_EQ(next_event().payload, "cut");
    EXPECT_EQ(next_event().payload, "rest");
}

TEST_F(Streams, AFullServerRefusesUntilThereIsRoom) {
    const int server = net("create_server", kTcp, 0, 2);
    PlainSocket first = greeted_peer(server), second = greeted_peer(server);
    PlainSocket third = PlainSocket::connected(port_of(server));
    EXPECT_EQ(receive_to_end(third), "SK:BYE");
    EXPECT_THAT(take_console(), HasSubstr("Client Refused: 127.0.0.1\n"));

    call("network_destroy", 1);
    receive_to_end(first);
    PlainSocket fourth = greeted_peer(server);

    const int port = port_of(server);
    call("network_destroy", server);
    receive_to_end(fourth);
    EXPECT_THAT(events, IsEmpty());
    EXPECT_EQ(Socket_Get(2), nullptr);
    EXPECT_EQ(net("create_server", kTcp, port, 1), 0) << "the port is free at once";
    EXPECT_EQ(net("create_server", kTcp, port, 1), -1);
}

TEST_F(Streams, AnIdIsNotGivenAwayBeforeTheEventsThatNameIt) {
    const int server = net("create_server", kTcp, 0, 1), other = net("create_server_raw", kTcp, 0, 1);
    PlainSocket leaver = greeted_peer(server);
    leaver.send(framed("question") + words({0xDEADC0DE, 12, 0xFFFFFFF8}));
    PlainSocket newcomer = PlainSocket::connected(port_of(other));
    Network_ProcessSockets();
    EXPECT_EQ(send("raw", 2, "answer"), -1);
    const int client = net("create_socket", kTcp);
    call("network_destroy", client);

    const NetEvent question = next_event(), end = next_event(), arrival = next_event();
    EXPECT_EQ(question.payload, "question");
    EXPECT_EQ(end["type"], kDisconnect);
    EXPECT_EQ(end["socket"], 2);
    EXPECT_EQ(arrival["id"], other);
    EXPECT_EQ(arrival["socket"], 3);
    EXPECT_EQ(client, 4);
    EXPECT_EQ(net("create_socket", kTcp), 2) << "it is free again";
}

TEST_F(Streams, ManyWhoConnectTogetherAreInAtOnce) {
    const int port = port_of(net("create_server", kTcp, 0, 64));
    std::vector<PlainSocket> peers;
    while (peers.size() < 64) peers.push_back(PlainSocket::connected(port));
    step(10);
    for (PlainSocket& peer : peers) {
        peer.exchange();
        ASSERT_EQ(peer.received, kPlainGreeting);
    }
}

TEST_F(Streams, OnlyThoseWhoNeverFinishTheOpeningAreTurnedOut) {
    const int raw = net("create_server_raw", kTcp, 0, 1), greeting = net("create_server", kTcp, 0, 1);
    const PlainSocket admitted[] = {PlainSocket::connected(port_of(raw)), greeted_peer(greeting)};
    EXPECT_EQ(next_event()["type"], kConnect);
    for (const int kind : {kTcp, kWs}) {
        const int server = net("create_server", kind, 0, 2), port = port_of(server);
        PlainSocket silent[] = {PlainSocket::connected(port), PlainSocket::connected(port)};
        step(3);
        clock.advance(49'000'000);
        step(3);
        for (PlainSocket& peer : silent) {
            peer.exchange();
            EXPECT_FALSE(peer.ended);
        }
        clock.advance(1'001'000);
        for (PlainSocket& peer : silent) receive_to_end(peer);
        EXPECT_THAT(events, IsEmpty());
        EXPECT_EQ(net("connect", net("create_socket", kind), kHere, port), 0) << "there is room";
        EXPECT_EQ(next_event()["id"], server);
    }
    clock.advance(3'600'000'000);
    step(3);
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(Streams, AClientMakesTheHandshakeAndKeepsWhatFollowsIt) {
    PlainSocket listener = PlainSocket::listening();
    net("create_socket", kUdp);
    const int client = net("create_socket", kTcp);
    EXPECT_EQ(net("connect_async", client, "localhost", listener.port()), client);
    PlainSocket peer = accept(listener);
    EXPECT_EQ(send("packet", client, "too early"), -1);
    peer.send(kPlainGreeting);
    EXPECT_EQ(receive(peer, 16), kPlainAnswer);
    peer.send(kPlainReply + framed("first"));
    EXPECT_EQ(next_event().values, (std::map<std::string, RValue>{{"type", kOutcome},
                                                                  {"socket", client},
                                                                  {"id", client},
                                                                  {"succeeded", 1},
                                                                  {"ip", kHere},
                                                                  {"port", listener.port()}}));
    EXPECT_EQ(next_event().payload, "first");

    peer.handle = {};
    ASSERT_TRUE(until([&] { return send("packet", client, "anyone?") == -1; }));
    EXPECT_THAT(events, IsEmpty());
}

TEST_F(Streams, AFailedHandshakeGivesOneEventAndLeavesTheSocketUsable) {
    struct Case {
        std::string says;
        bool hangs_up;
        int64_t silence;
        const char* console;
    };
    PlainSocket listener = PlainSocket::listening();
    const int client = net("create_socket", kTcp);
    for (const Case& c : {Case{"SK:Rirere-Connect!", false, 0, "step 1 failed (format mismatch)"},
                          Case{"SK:BYE", true, 0, "step 1 failed (format mismatch)"},
                          Case{kPlainGreeting + words({1, 2, 12}), false, 0, "SIG1 1 SIG2 2 Size 12"},
                          Case{"SK:", false, 50'001'000, "step 1 timed out"},
                          Case{kPlainGreeting, false, 50'001'000, "step 2 timed out"}}) {
        net("connect_async", client, kHere, listener.port());
        PlainSocket peer = accept(listener);
        peer.send(c.says);
        if (c.hangs_up) peer.handle = {};
        if (c.silence) step(3);
        EXPECT_THAT(events, IsEmpty());
        clock.advance(c.silence);
        EXPECT_EQ(next_event()["succeeded"], 0);
        EXPECT_THAT(take_console(), HasSubstr(c.console));
    }
}

TEST_F(Streams, ConnectsThatFindNobodyFail) {
    const PlainSocket nobody = PlainSocket::refusing();
    const int client = net("create_socket", kTcp), closed_port = nobody.port();
    EXPECT_EQ(net("connect", client, kHere, closed_port), -1);
    EXPECT_EQ(take_console(), "Socket error connecting\nSocket ConnectWrap failed error:-1\n");

    net("set_config", 1, true);
    EXPECT_EQ(net("connect_raw", client, kHere, closed_port), 0);
    EXPECT_EQ(next_event()["succeeded"], 0);
    net("set_config", 1, false);

    // A listener whose backlog is full does not answer.
    PlainSocket deaf = PlainSocket::listening();
    deaf.handle.listen(0);
    const PlainSocket waiting = PlainSocket::connected(deaf.port());
    net("set_config", 0, 2000);
    const int64_t start = clock.microseconds();
    EXPECT_EQ(net("connect_raw", client, kHere, deaf.port()), -1);
    EXPECT_NEAR(clock.microseconds() - start, 2'000'000, 5000);
    EXPECT_THAT(take_console(), HasSubstr("Socket timeout connecting\n"));

    net("connect_raw_async", client, kHere, deaf.port());
    clock.advance(2'001'000);
    EXPECT_EQ(next_event()["succeeded"], 0);
    EXPECT_THAT(take_console(), HasSubstr("Socket(0): Socket connection timed out"));
}

TEST_F(Streams, ASecondConnectFailsAndClosesTheSocket) {
    const PlainSocket first = PlainSocket::listening(), second = PlainSocket::listening();
    const int client = net("create_socket", kTcp);
    EXPECT_EQ(net("connect_raw", client, kHere, first.port()), 0);
    EXPECT_EQ(net("connect_raw", client, kHere, second.port()), -1);
    EXPECT_EQ(net("connect_raw", client, kHere, second.port()), 0);
}

TEST_F(Streams, AGameConnectsToItsOwnServerAndMovesMoreThanTheSystemBuffers) {
    const std::string text = long_text();
    for (const int kind : {kTcp, kWs}) {
        const int server = net("create_server", kind, 0, 1), client = net("create_socket", kind);
        ASSERT_EQ(net("connect", client, kHere, port_of(server)), 0);
        const int connection = next_event()["socket"];
        for (const int sender : {client, connection}) {
            EXPECT_EQ(send("packet", sender, text), std::ssize(text) + (kind == kTcp ? 12 : 0));
            send("packet", sender, "next");
            EXPECT_TRUE(next_event().payload == text);
            EXPECT_EQ(next_event().payload, "next");
        }
    }
}

TEST_F(Streams, ABadAnswerOrNoneEndsTheConnectionWithoutAnEvent) {
    const int server = net("create_server", kTcp, 0, 1);
    PlainSocket liar = PlainSocket::connected(port_of(server));
    liar.send(framed("1234") + framed("more") + kPlainAnswer);
    EXPECT_EQ(receive_to_end(liar), kPlainGreeting);
    EXPECT_THAT(take_console(), HasSubstr("ERROR: login failed\n"));

    PlainSocket::connected(port_of(server)).handle.set_reset_on_close(true);
    step(3);
    EXPECT_THAT(events, IsEmpty());
    greeted_peer(server);
}

TEST_F(Streams, AnImpossibleLengthDisconnects) {
    const int server = net("create_server", kTcp, 0, 1);
    for (const std::string& header : {words({0xDEADC0DE, 12, 0xFFFFFFF8}), words({0xDEADC0DE, 12, 64 << 20}),
                                      words({0xBE11C0DE, 44, 0}), words({0xBE11C0DE, 44, 11})}) {
        PlainSocket peer = greeted_peer(server);
        peer.send(framed("good") + header + framed("never"));
        receive_to_end(peer);
        EXPECT_EQ(next_event().payload, "good");
        EXPECT_EQ(next_event()["type"], kDisconnect);
    }
}

TEST_F(Streams, WhatWasSentArrivesAlthoughTheConnectionIsGivenUp) {
    const std::string text = long_text();
    const std::pair<const char*, std::function<void(int, PlainSocket&)>> cases[] = {
        {"the peer has said all", [](int, PlainSocket& peer) { peer.handle.end_writing(); }},
        {"the connection is destroyed", [](int, PlainSocket&) { call("network_destroy", 1); }},
        {"the server is destroyed", [](int server, PlainSocket&) { call("network_destroy", server); }},
    };
    for (const auto& [how, give_up] : cases) {
        const int server = net("create_server", kTcp, 0, 1);
        PlainSocket peer = greeted_peer(server);
        EXPECT_GT(send("packet", 1, text), 0);
        peer.send("not read any more");
        give_up(server, peer);
        step(3);
        EXPECT_TRUE(receive_to_end(peer) == framed(text)) << how;
        EXPECT_EQ(Socket_Get(1), nullptr);
        call("network_destroy", server);
        events.clear();
    }

    PlainSocket listener = PlainSocket::listening();
    const int client = net("create_socket", kTcp);
    net("connect_raw", client, kHere, listener.port());
    PlainSocket peer = accept(listener);
    send("raw", client, text);
    call("network_destroy", client);
    EXPECT_TRUE(receive_to_end(peer) == text);
}

TEST_F(Streams, APeerThatTakesNothingHoldsNobodyUp) {
    const int server = net("create_server", kTcp, 0, 1);
    PlainSocket peer = greeted_peer(server);
    send("packet", 1, long_text());
    call("network_destroy", server);
    step(3);
    clock.advance(60'001'000);
    step(3);
    peer.exchange();
    EXPECT_TRUE(peer.ended) << "after a minute it is cut off";

    peer = greeted_peer(net("create_server", kTcp, 0, 1));
    send("packet", 1, long_text());
    const int64_t start = clock.microseconds();
    Network_Shutdown();
    EXPECT_NEAR(clock.microseconds() - start, 1'000'000, 10'000);
}

TEST_F(Streams, APeerThatStopsReadingIsDisconnected) {
    const PlainSocket peer = greeted_peer(net("create_server", kTcp, 0, 1));
    const int megabyte = Buffer_Create(1 << 20, BufferKind::Fixed, 1);
    int sent = 0;
    while (sent < 200 && net("send_packet", 1, megabyte, 1 << 20) > 0) ++sent;
    EXPECT_THAT(sent, testing::AllOf(testing::Ge(63), testing::Lt(100)));
    EXPECT_EQ(next_event()["type"], kDisconnect);
}

TEST_F(Streams, ASendOfAClientWaitsForRoomButNotForEver) {
    const int megabyte = buffer_of(std::string(1 << 20, 'x'));
    for (const bool waits : {true, false}) {
        PlainSocket listener = PlainSocket::listening();
        const int client = net("create_socket", kTcp);
        net(waits ? "connect_raw" : "connect_raw_async", client, kHere, listener.port());
        PlainSocket peer = accept(listener);
        if (!waits) next_event();
        net("set_timeout", client, 0, 2000);

        const int64_t start = clock.microseconds();
        size_t sent = 0;
        while (sent < 200 && net("send_raw", client, megabyte, 1 << 20) > 0) ++sent;
        EXPECT_THAT(sent, testing::AllOf(testing::Ge(64), testing::Lt(100)));
        for (int again = 0; again < 5; ++again) EXPECT_EQ(net("send_raw", client, megabyte, 1 << 20), -1);
        EXPECT_NEAR(clock.microseconds() - start, waits ? 2'000'000 : 0, 1'000'000);

        EXPECT_EQ(receive(peer, sent << 20).size(), sent << 20) << "nothing is lost";
        EXPECT_EQ(send("raw", client, "next"), 4);
        EXPECT_EQ(receive(peer, 4), "next");
    }
}

TEST_F(Streams, AnyAmountMayBeSentToAServerOfTheSameGame) {
    constexpr int kSize = 15'000'000;
    const int large = Buffer_Create(kSize, BufferKind::Fixed, 1);
    const int too_large = Buffer_Create(64 << 20, BufferKind::Fixed, 1);
    net("set_config", 0, INT32_MAX);  // the game's clock runs ahead of the system's
    for (const int kind : {kTcp, kWs}) {
        const int server = net("create_server", kind, 0, 1), client = net("create_socket", kind);
        ASSERT_EQ(net("connect", client, kHere, port_of(server)), 0);
        EXPECT_EQ(next_event()["type"], kConnect);
        EXPECT_EQ(net("send_packet", client, too_large, 64 << 20), -1) << "the server would close";
        for (int i = 0; i < 6; ++i) EXPECT_GE(net("send_packet", client, large, kSize), kSize);
        for (int i = 0; i < 6; ++i) EXPECT_EQ(std::ssize(next_event().payload), kSize);
    }
}

TEST_F(Streams, AServersConnectionsShareItsMemory) {
    constexpr int kSize = 60'000'000;
    const int server = net("create_server", kTcp, 0, 8), large = Buffer_Create(kSize, BufferKind::Fixed, 1);
    std::vector<PlainSocket> peers;
    while (peers.size() < 6) peers.push_back(greeted_peer(server));
    for (int id = 1; id <= 4; ++id) EXPECT_EQ(net("send_packet", id, large, kSize), kSize + 12);

    const std::string half(100'000, 'x');
    peers[5].send(words({0xDEADC0DE, 12, 200'000}) + half);
    peers[4].send(words({0xDEADC0DE, 12, kSize}) + std::string(kSize - 1, 'x'));
    receive_to_end(peers[4]);
    EXPECT_EQ(next_event()["socket"], 5) << "the one that goes over is closed";
    peers[5].send(half);
    EXPECT_EQ(next_event().payload, half + half) << "and the others go on";
    EXPECT_GE(receive(peers[0], 1000).size(), 1000u);
}

TEST_F(Streams, AFloodIsSpreadOverFramesAndNothingIsLost) {
    constexpr size_t kCount = 5000;
    PlainSocket peer = greeted_peer(net("create_server", kTcp, 0, 1));
    std::string flood;
    for (size_t i = 0; i < kCount; ++i) flood += framed("");
    peer.send(flood);
    peer.handle = {};
    for (int poll = 0; poll < 10; ++poll) Network_PollServers();
    Async_ProcessRequests();
    EXPECT_LE(events.size(), 1024u);
    ASSERT_TRUE(until([&] { return !events.empty() && events.back()["type"] == kDisconnect; }));
    EXPECT_EQ(take_payloads().size(), kCount);
}

TEST_F(Streams, FloodsShareOneLimitFairly) {
    const int servers[] = {net("create_server", kTcp, 0, 64), net("create_server", kTcp, 0, 64)};
    std::vector<PlainSocket> peers;
    while (peers.size() < 64) peers.push_back(greeted_peer(servers[peers.size() % 2]));
    std::string flood;
    for (int i = 0; i < 900; ++i) flood += framed("");
    peers[0].send(flood);
    for (PlainSocket& peer : peers) peer.send(framed(""));
    step();
    EXPECT_EQ(std::exchange(events, {}).size(), 964u) << "what the others leave of their shares is used";

    for (PlainSocket& peer : peers) peer.send(flood);
    std::map<int, int> packets;
    for (int frame = 0; frame < 20; ++frame) {
        step();
        EXPECT_LE(events.size(), 1024u);
        for (const NetEvent& event : std::exchange(events, {})) ++packets[event["id"]];
    }
    ASSERT_EQ(packets.size(), peers.size());
    for (const auto& [id, count] : packets) EXPECT_NEAR(count, 20 * 1024 / 64, 32) << id;
}

TEST_F(Streams, NetworkDebugDumpsPackets) {
    PlainSocket peer = greeted_peer(net("create_server", kTcp, 0, 1));
    take_console();
    g_Launch.network_debug = true;
    send("packet", 1, "0123456789abcde-Z");
    peer.send("a b");
    next_event();
    EXPECT_EQ(take_console(),
              "WRI : 00000000 ::  30 31 32 33 34 35 36 37 38 39 61 62 63 64 65 2d\t 0 1 2 3 4 5 6 7 8 9 a b "
              "c d e .\n"
              "00000010 ::  5a\t Z\nRCV : 00000000 ::  61 20 62\t a . b\n");
}

TEST_F(Streams, ADebuggersServerIsPrivateAndReportsThroughItsHooks) {
    static Texts calls;
    calls.clear();
    const ScopedValue hooks(g_DebuggerConnectionHooks, {.connected = [] { calls.push_back("connected"); },
                                                        .request =
                                                            [](ByteView request) {
                                                                calls.push_back("request");
                                                                return Bytes(request.begin(), request.end());
                                                            },
                                                        .disconnected = [] { calls.push_back("gone"); }});
    zvServer server(false);
    ASSERT_EQ(server.Start(eSocketType_tcp, 0, 1, true), 0);
    OsSocket elsewhere(OsSocket::Protocol::Tcp);
    elsewhere.start_connect({SocketAddress::kLoopback + 1, server.port()});
    ASSERT_TRUE(until([&] { return elsewhere.connect_progress() == Progress::Failed; }));

    PlainSocket peer = PlainSocket::connected(server.port());
    const std::string request = words({kDebuggerMagic, 44, 16, 3});
    peer.send(kPlainAnswer + request + request);
    ASSERT_TRUE(until([&] { return server.Process(), calls.size() == 3; }));
    EXPECT_EQ(Socket_Get(0), nullptr);
    EXPECT_EQ(receive(peer, 62), kPlainGreeting + kPlainReply + request + request);
    peer.handle = {};
    ASSERT_TRUE(until([&] { return server.Process(), calls.size() == 4; }));
    EXPECT_THAT(calls, ElementsAre("connected", "request", "request", "gone"));
    EXPECT_THAT(events, IsEmpty());
}

}  // namespace
}  // namespace skl::test

#include <dlfcn.h>
#include <netdb.h>

#include <thread>

#include "runtime/base/scope.h"
#include "runtime/platform/clock.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "tests/runtime/storage/storage_test.h"
#include "tests/support/http_server.h"
#include "tests/support/plain_socket.h"

namespace skl::test {

std::atomic<bool> g_lookup_began = false, g_lookup_ended = false, g_has_shut_down = false;

// The system's, but a name server that takes its time is asked about "silent.invalid".
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** found) {
    static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!host || std::string_view(host) != "silent.invalid") return real(host, service, hints, found);
    g_lookup_began = true;
    g_lookup_began.notify_all();
    int waits = 1000;
    while (!g_has_shut_down && --waits > 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    if (waits == 0) g_lookup_ended = true;
    return EAI_AGAIN;
}

namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

class Http : public StorageTest {
public:
    // Runs frames until the request reports progress, or else its result.
    std::map<std::string, RValue> await(const RValue& id, bool progress = false) {
        for (int frame = 0; frame < 20000; ++frame) {
            for (Event& event : events) {
                if (event.fields["id"] == id && (event.fields["status"] == 1) == progress)
                    return event.fields;
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Async_ProcessRequests();
        }
        throw std::runtime_error("the event never came");
    }

    HttpServer server;
};

TEST_F(Http, GetAndPostDeliverBodyStatusAndHeaders) {
    RValue header;
    on_event = [&] {
        auto& fields = events.back().fields;
        if (fields["status"] == 0) header = call("ds_map_find_value", fields["response_headers"], "X-Twice");
    };
    auto result = await(call("http_get", server.url("/a b/\xC3\xA9?caf%C3%A9=\xC3\xA9")));
    EXPECT_EQ(events.back().number, kAsyncHttp);
    EXPECT_EQ(result["http_status"], 201);
    EXPECT_THAT(result["result"].text(), StartsWith("GET /a%20b/%C3%A9?caf%C3%A9=%C3%A9 "));
    EXPECT_EQ(header, "first");
    EXPECT_THAT(await(call("http_post_string", server.url("/"), "a=1"))["result"].text(),
                AllOf(StartsWith("POST"), HasSubstr("x-www-form-urlencoded"), EndsWith("\r\n\r\na=1")));
    EXPECT_EQ(DS_GetUsage(DsKind::Map).count, 0);
}

TEST_F(Http, RequestsSendAndReceiveBuffers) {
    const int body = Buffer_CreateFromMemory(as_bytes("0123456789"));
    const auto sent_with = [&](int length) {
        const int headers = DS_Map_CreateWithPairs({{"Content-Length", length}, {"X-Token", "t"}});
        return await(call("http_request", server.url("/"), "PUT", headers, body))["result"].text();
    };
    EXPECT_THAT(sent_with(4), AllOf(StartsWith("PUT"), HasSubstr("X-Token: t\r\n"), EndsWith("\r\n0123")));
    EXPECT_THAT(sent_with(-4), EndsWith("\r\n0123456789"));

    server.release();
    const int target = Buffer_Add({});
    const RValue id = call("http_request", server.url("/slow"), "GET", -1, target);
    EXPECT_THAT(error_in("buffer_delete", target), HasSubstr("in use"));
    EXPECT_EQ(await(id)["result"], 8);
    EXPECT_EQ(as_text(Buffer_Get(target)->UsedBytes()), "halfrest");
    EXPECT_EQ(error_in("buffer_delete", target), "");
}

TEST_F(Http, AHeaderMayShortenTheBodyThatItIsSentWith) {
    const int body = Buffer_CreateFromMemory(as_bytes("0123456789"));
    const RValue shortens(Struct_Create());
    shortens.object()->SetMember("toString",
                                 method([&](const Args&) { return call("buffer_resize", body, 4), "t"; }));
    const int headers = DS_Map_CreateWithPairs({{"Content-Length", 8}, {"X-Token", shortens}});
    EXPECT_THAT(await(call("http_request", server.url("/"), "PUT", headers, body))["result"].text(),
                AllOf(HasSubstr("Content-Length: 4\r\n"), EndsWith("\r\n0123")));
}

TEST_F(Http, UnsafeRequestsAreNotMade) {
    const std::string url = server.url("/");
    EXPECT_EQ(call("http_get", "HTTP://127.0.0.1/"), -1);
    EXPECT_EQ(call("http_get", "file:///etc/hostname"), -1);
    EXPECT_EQ(call("http_request", url, "GET /\r\nX:", -1, ""), -1);
    EXPECT_EQ(call("http_request", url, "GET", DS_Map_CreateWithPairs({{"A", "b\r\nC: d"}}), ""), -1);
    EXPECT_EQ(await(call("http_get_file", url, "../outside"))["status"], -1);
    EXPECT_FALSE(exists("outside"));
}

TEST_F(Http, RedirectsCarryCookiesAndStayWithinHttp) {
    EXPECT_THAT(await(call("http_get", server.url("/302?/there")))["result"].text(),
                AllOf(StartsWith("GET /there"), HasSubstr("Cookie: seen=1")));
    folder.write("secret", "s");
    auto result = await(call("http_get", server.url("/302?file://") + folder / "secret"));
    EXPECT_EQ(result["status"], -1);
    EXPECT_EQ(result["result"], "");
}

TEST_F(Http, RedirectsRepeatARequestOnlyWhereBrowsersDo) {
    const int body = Buffer_CreateFromMemory(as_bytes("0123"));
    const std::pair<std::string, std::string> methods[] = {
        {"PUT", "303"}, {"DELETE", "303"}, {"PATCH", "303"}, {"POST", "301 302 303"}};
    for (const auto& [method, becomes_get] : methods) {
        for (const std::string status : {"301", "302", "303", "307", "308"}) {
            const int headers = DS_Map_CreateWithPairs(
                {{"Content-Length", 4}, {"content-type", "text/plain"}, {"X-Token", "t"}});
            const RValue id = call("http_request", server.url(("/" + status + "?/302?/there").c_str()),
                                   method, headers, body);
            const std::string request = await(id)["result"].text();
            const bool repeated = becomes_get.find(status) == std::string::npos && method != "POST";
            SCOPED_TRACE(method + " " + status + "\n" + request);
            EXPECT_THAT(request, StartsWith((repeated ? method : "GET") + " /there"));
            EXPECT_THAT(request, HasSubstr("X-Token: t\r\n"));
            EXPECT_EQ(request.ends_with("\r\n\r\n0123"), repeated);
            EXPECT_EQ(ascii_lower(request).find("content-") != std::string::npos, repeated);
        }
    }
    EXPECT_EQ(await(call("http_request", server.url("/303?/there"), "HEAD", -1, ""))["result"], "");
}

TEST_F(Http, CredentialsStayWithTheirHost) {
    const HttpServer other;
    for (const std::string status : {"302", "303", "307"}) {
        const int headers = DS_Map_CreateWithPairs({{"Authorization", "secret"}, {"Cookie", "secret"}});
        const std::string url = server.url(("/" + status + "?" + other.url("/there")).c_str());
        EXPECT_THAT(await(call("http_request", url, "PUT", headers, "body"))["result"].text(),
                    AllOf(HasSubstr(" /there"), testing::Not(HasSubstr("secret"))));
    }
}

TEST_F(Http, BrokenTransfersFailAndWriteNoFile) {
    folder.write("save/file", "old");
    EXPECT_EQ(await(call("http_get_file", server.url("/broken"), "file"))["status"], -1);
    EXPECT_EQ(folder.read("save/file"), "old");
    EXPECT_THAT(take_console(), HasSubstr("HttpError:"));
    EXPECT_EQ(await(call("http_get", server.url("/broken")))["status"], -1);
    EXPECT_EQ(await(call("http_get", server.url("/silent")))["http_status"], 0);
    const RValue buffer = call("buffer_create", 4, 1, 1);
    EXPECT_EQ(await(call("http_request", server.url("/broken"), "GET", -1, buffer))["status"], -1);
    EXPECT_EQ(call("buffer_tell", buffer), 0);

    server.release();
    EXPECT_EQ(await(call("http_get_file", server.url("/slow"), "file"))["status"], 0);
    EXPECT_EQ(folder.read("save/file"), "halfrest");
}

TEST_F(Http, EightTransfersRunAtOnceAndReportProgress) {
    for (int id = 0; id < 10; ++id) EXPECT_EQ(call("http_get", server.url("/slow")), id);
    for (int id = 0; id < 8; ++id) EXPECT_EQ(await(id, true)["contentLength"], 8);
    EXPECT_EQ(server.requests, 8);
    server.release();
    for (int id = 0; id < 10; ++id) EXPECT_EQ(await(id)["result"], "halfrest");
}

TEST_F(Http, AMinuteWithoutAByteEndsATransferOnlyForAnother) {
    ManualClock clock;
    Timing_SetClock(&clock);
    const ScopeExit restore([] { Timing_SetClock(nullptr); });
    for (int i = 0; i < 4; ++i) {
        call("http_get", server.url("/slow"));
        call("http_get", server.url("/mute"));
    }
    const auto pass = [&](int64_t seconds) {
        clock.advance(seconds * 1'000'000);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        Async_ProcessRequests();
        return std::ranges::count_if(events, [](Event& event) { return event.fields["status"] == -1; });
    };
    for (int minute = 0; minute < 5; ++minute) EXPECT_EQ(pass(60), 0);
    EXPECT_EQ(await(call("http_get", server.url("/")))["status"], 0);
    EXPECT_EQ(await(call("http_get", server.url("/")))["status"], 0);
    EXPECT_EQ(pass(600), 1);
    EXPECT_THAT(take_console(), HasSubstr("silent for a minute"));
}

// All of the body would fit into the system's buffers at once.
TEST_F(Http, ASlowUploadIsNoSilence) {
    ManualClock clock;
    Timing_SetClock(&clock);
    const ScopeExit restore([] { Timing_SetClock(nullptr); });
    PlainSocket listener = PlainSocket::listening(), peer;
    constexpr int kRoom = 65536;
    setsockopt(listener.handle.handle(), SOL_SOCKET, SO_RCVBUF, &kRoom, sizeof kRoom);
    const int body = Buffer_CreateFromMemory(Bytes(2'000'000));
    const std::string url = format("http://127.0.0.1:%d/", listener.port());
    const RValue id = call("http_request", url, "PUT", -1, body);
    while (!peer.handle) peer = listener.accept();

    Bytes room(500'000);
    for (int part = 0; part < 4; ++part) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        clock.advance(40'000'000);
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        for (size_t count = 0; count < room.size();) {
            const int more = peer.handle.read(std::span(room).subspan(count));
            ASSERT_NE(more, ByteStream::kEnded);
            count += more;
        }
    }
    peer.send("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok");
    EXPECT_EQ(await(id)["result"], "ok");
}

// A later version of the protocol would change the case of the headers' names.
TEST_F(Http, SecureRequestsAskForTheVersionThatKeepsHeaderNames) {
    PlainSocket listener = PlainSocket::listening(), peer;
    call("http_get", format("https://127.0.0.1:%d/", listener.port()));
    while (!peer.handle) peer = listener.accept();
    while (peer.received.find("http/1.1") == std::string::npos && !peer.ended) peer.exchange();
    EXPECT_THAT(peer.received, HasSubstr("\x08http/1.1"));
    EXPECT_THAT(peer.received, testing::Not(HasSubstr("\x02h2")));
}

TEST_F(Http, ProgressBeginsWithTheHeadersOfTheLastResponse) {
    auto progress = await(call("http_get", server.url("/302?/late")), true);
    EXPECT_EQ(progress["contentLength"], 4);
    EXPECT_EQ(progress["sizeDownloaded"], 0);
}

TEST_F(Http, ShutdownAbortsTransfers) {
    for (int i = 0; i < 10; ++i) call("http_get_file", server.url("/slow"), "file");
    await(0, true);
    restart();
    EXPECT_FALSE(exists("save/file"));
    EXPECT_EQ(await(call("http_get", server.url("/")))["status"], 0);
}

TEST_F(Http, ShutdownDoesNotWaitForANameServer) {
    g_lookup_began = g_has_shut_down = false;
    setenv("no_proxy", "*", 1);
    call("http_get", "http://silent.invalid/");
    g_lookup_began.wait(false);
    restart();
    EXPECT_FALSE(g_lookup_ended);
    g_has_shut_down = true;
}

}  // namespace
}  // namespace skl::test

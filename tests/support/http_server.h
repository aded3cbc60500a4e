// An HTTP server on the loopback address. It answers by path; any other path gets its own request back.
// "/302?" and the like redirect to what follows.
#pragma once

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "runtime/base/text.h"

namespace skl::test {

class HttpServer {
public:
    HttpServer() {
        setenv("no_proxy", "127.0.0.1", 1);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), size), 0);
        listen(listener_, SOMAXCONN);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port_ = ntohs(address.sin_port);
        acceptor_ = std::jthread([this] {
            std::vector<std::jthread> sessions;
            for (int peer; (peer = accept(listener_, nullptr, nullptr)) >= 0;)
                sessions.emplace_back([this, peer] { serve(peer); });
        });
    }

    ~HttpServer() {
        release();
        shutdown(listener_, SHUT_RDWR);
        acceptor_.join();
        close(listener_);
    }

    std::string url(const char* path) const { return format("http://127.0.0.1:%d%s", port_, path); }

    // Lets the answers to "/slow", "/late" and "/mute" finish.
    void release() {
        released_ = true;
        released_.notify_all();
    }

    std::atomic<int> requests = 0;
    std::string file;  // the body of "/file"

private:
    static std::string receive(int peer) {
        std::string request;
        char byte = 0;
        while (!request.ends_with("\r\n\r\n") && read(peer, &byte, 1) == 1) request += byte;
        const size_t field = request.find("Content-Length: ");
        int length = field == std::string::npos ? 0 : std::atoi(&request[request.find(' ', field)]);
        while (length-- > 0 && read(peer, &byte, 1) == 1) request += byte;
        return request;
    }

    void serve(int peer) {
        const std::string request = receive(peer);
        ++requests;
        const auto say = [peer](const std::string& text) {
            send(peer, text.data(), text.size(), MSG_NOSIGNAL);
        };
        if (request.starts_with("GET /slow")) {
            say("HTTP/1.1 200 OK\r\nContent-Length: 8\r\n\r\nhalf");
            released_.wait(false);
            say("rest");
        } else if (request.starts_with("GET /late")) {
            say("HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\n");
            released_.wait(false);
            say("body");
        } else if (request.starts_with("GET /mute")) {
            released_.wait(false);
        } else if (request.starts_with("GET /file")) {
            say("HTTP/1.1 200 OK\r\n\r\n" + file);
        } else if (request.starts_with("GET /broken")) {
            say("HTTP/1.1 200 OK\r\nContent-Length: 900000000000\r\n\r\nhalf");
        } else if (const size_t path = request.find(" /30"); path < request.find('\r')) {
            const size_t target = request.find('?') + 1;
            say("HTTP/1.1 " + request.substr(path + 2, 3) + " Elsewhere\r\nSet-Cookie: seen=1\r\nLocation: " +
                request.substr(target, request.find(" HTTP") - target) + "\r\n\r\n");
        } else if (!request.starts_with("GET /silent")) {
            say("HTTP/1.1 201 Created\r\nX-Twice: first\r\nX-Twice: second\r\n\r\n" + request);
        }
        close(peer);
    }

    const int listener_ = socket(AF_INET, SOCK_STREAM, 0);
    int port_ = 0;
    std::atomic<bool> released_ = false;
    std::jthread acceptor_;
};

}  // namespace skl::test

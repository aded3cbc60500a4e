// The address of a WebSocket server: [ws:// or wss://]host[:port][/path].
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace skl {

inline constexpr int kWebPort = 80, kSecureWebPort = 443;

struct WebSocketUrl {
    bool secure = false;
    std::string host{};
    int port = kWebPort;
    std::string path = "/";  // with the query

    bool operator==(const WebSocketUrl&) const = default;
};

std::optional<WebSocketUrl> WebSocketUrl_Parse(std::string_view text, bool secure_by_default);

}  // namespace skl

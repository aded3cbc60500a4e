#include "runtime/net/websocket/url.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

namespace skl {

std::optional<WebSocketUrl> WebSocketUrl_Parse(std::string_view text, bool secure_by_default) {
    WebSocketUrl url{.secure = secure_by_default};
    if (const size_t scheme_end = text.find("://"); scheme_end != std::string_view::npos) {
        const std::string_view scheme = text.substr(0, scheme_end);
        if (scheme != "ws" && scheme != "wss") return std::nullopt;
        url.secure = scheme == "wss";
        text.remove_prefix(std::min(text.find_first_not_of('/', scheme_end + 1), text.size()));
    }

    url.host = text.substr(0, text.find_first_of(":/"));
    if (url.host.empty()) return std::nullopt;
    text.remove_prefix(url.host.size());

    uint16_t port = url.secure ? kSecureWebPort : kWebPort;
    if (text.starts_with(':')) {
        const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), port);
        if (error != std::errc()) return std::nullopt;
        text.remove_prefix(end - text.data());
    }
    url.port = port;

    if (!text.empty()) url.path = text;
    if (!url.path.starts_with('/')) return std::nullopt;
    return url;
}

}  // namespace skl

#include "runtime/net/websocket/upgrade.h"

#include <algorithm>

#include "runtime/base/base64.h"
#include "runtime/base/digest.h"
#include "runtime/base/split.h"
#include "runtime/base/text.h"
#include "runtime/net/random_word.h"

namespace skl {
namespace {

constexpr size_t kNowhere = std::string_view::npos;
constexpr const char* kUpgradeHeaders = "Upgrade: websocket\r\nConnection: Upgrade\r\n";

struct Header {
    std::string_view name;  // in any case
    std::string_view value;
};

std::vector<Header> headers_of(std::string_view head) {
    std::vector<Header> headers;
    while (!head.empty()) {
        const std::string_view line = take_field(head, "\r\n");
        if (const size_t colon = line.find(':'); colon != kNowhere)
            headers.push_back({line.substr(0, colon), trimmed(line.substr(colon + 1))});
    }
    return headers;
}

std::string accept_value(std::string_view key) {
    Sha1Context context;
    SHA1_Begin(context);
    SHA1_AddBytes(context, as_bytes(key));
    SHA1_AddBytes(context, as_bytes("258EAFA5-E914-47DA-95CA-C5AB0DC85B11"));
    SHA1_Finish(context);
    ByteWriter digest;
    for (const uint32_t word : context.state) digest.u32(__builtin_bswap32(word));
    return Base64_Encode(digest.data());
}

// So that no blank or line end in a URL can change the request.
std::string escaped(std::string_view text) {
    std::string result;
    for (const uint8_t byte : text) result += format(byte > ' ' && byte <= '~' ? "%c" : "%%%02X", byte);
    return result;
}

}  // namespace

std::optional<ByteView> WebSocket_TakeHead(PendingBytes& stash, std::string_view beginning,
                                           size_t& searched) {
    const std::string_view text = as_text(stash.bytes()).substr(0, kLongestHead + 1);
    if (!beginning.starts_with(text.substr(0, beginning.size()))) return stash.Take(text.size());
    size_t end = text.size() > kLongestHead ? text.size() : kNowhere;
    for (const std::string_view blank_line : {"\n\r\n", "\n\n", "\r\r"})
        if (const size_t at = text.find(blank_line, searched); at != kNowhere)
            end = std::min(end, at + blank_line.size());
    constexpr size_t kMayBeCut = 2;  // of a blank line
    searched = std::max(text.size(), kMayBeCut) - kMayBeCut;
    if (end == kNowhere) return std::nullopt;
    return stash.Take(end);
}

UpgradeAnswer WebSocket_AnswerUpgrade(std::string_view request) {
    if (!request.starts_with(kUpgradeMethod)) return {"first packet isn't a HTTP request"};
    if (request.size() > kLongestHead) return {"the request is too long"};
    std::string_view key;
    bool has_upgrade = false, has_connection = false;
    for (const auto& [name, value] : headers_of(request)) {
        if (equals_ignoring_case(name, "Upgrade")) {
            if (!ascii_lower(value).starts_with("websocket")) return {"'Upgrade' is not 'websocket'"};
            has_upgrade = true;
        } else if (equals_ignoring_case(name, "Connection")) {
            if (ascii_lower(value).find("upgrade") == kNowhere)
                return {"'Connection' does not contain 'Upgrade'"};
            has_connection = true;
        } else if (equals_ignoring_case(name, "Sec-WebSocket-Key")) {
            key = value;
        }
    }
    if (key.empty()) return {"'Sec-WebSocket-Key' was not sent"};
    if (!has_connection) return {"'Connection' was not sent"};
    if (!has_upgrade) return {"'Upgrade' was not sent"};
    return {.response = format("HTTP/1.1 101 Switching Protocols\r\n%sSec-WebSocket-Accept: %s\r\n\r\n",
                               kUpgradeHeaders, accept_value(key).c_str())};
}

std::string WebSocket_NewKey() {
    constexpr size_t kKeySize = 16;
    ByteWriter key;
    while (key.size() < kKeySize) key.u32(Network_RandomWord());
    return Base64_Encode(key.data());
}

std::optional<std::string> WebSocket_UpgradeRequest(const WebSocketUrl& url, std::string_view key,
                                                    const std::optional<std::string>& sub_protocol) {
    std::string request = "GET " + escaped(url.path) + " HTTP/1.1\r\nHost: " + escaped(url.host);
    if (url.port != (url.secure ? kSecureWebPort : kWebPort)) request += format(":%d", url.port);
    request += format("\r\nUser-Agent: Skelvane\r\n%sSec-WebSocket-Version: 13\r\n", kUpgradeHeaders);
    request += "Sec-WebSocket-Key: " + std::string(key) + "\r\n";
    if (sub_protocol && !sub_protocol->empty()) {
        if (std::ranges::any_of(*sub_protocol, [](uint8_t byte) { return byte < ' '; })) return std::nullopt;
        request += "Sec-WebSocket-Protocol: " + *sub_protocol + "\r\n";
    }
    return request + "\r\n";
}

bool WebSocket_IsUpgraded(std::string_view response, std::string_view key) {
    if (!response.starts_with("HTTP/1.1 101") || response.size() > kLongestHead) return false;
    return std::ranges::any_of(headers_of(response), [accept = accept_value(key)](const Header& header) {
        return equals_ignoring_case(header.name, "Sec-WebSocket-Accept") && header.value == accept;
    });
}

}  // namespace skl

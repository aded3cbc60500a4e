// The HTTP exchange that opens a WebSocket (RFC 6455, section 4), for both ends.
#pragma once

#include "runtime/net/pending_bytes.h"
#include "runtime/net/websocket/url.h"

namespace skl {

inline constexpr std::string_view kUpgradeMethod = "GET";
inline constexpr size_t kLongestHead = 16 << 10;

// Takes a request's or a response's lines up to the blank one; nothing while more must come. Bytes that begin
// otherwise or go on for too long are given too, for the checks below to refuse. `searched`, at first 0, is
// where the next call goes on, so that many small pieces cost no more than a whole.
std::optional<ByteView> WebSocket_TakeHead(PendingBytes& stash, std::string_view beginning, size_t& searched);

struct UpgradeAnswer {
    const char* failure = nullptr;
    std::string response{};
};
UpgradeAnswer WebSocket_AnswerUpgrade(std::string_view request);

std::string WebSocket_NewKey();

// Nothing when the sub-protocol would break out of its line.
std::optional<std::string> WebSocket_UpgradeRequest(const WebSocketUrl& url, std::string_view key,
                                                    const std::optional<std::string>& sub_protocol);

bool WebSocket_IsUpgraded(std::string_view response, std::string_view key);

}  // namespace skl

// One blocking HTTP or HTTPS transfer. Certificates are checked as for a WebStream, redirects stay within
// those two schemes, and a server that cannot be reached within a minute is a failure.
#pragma once

#include <atomic>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "runtime/base/bytes.h"

namespace skl {

struct HttpMessage {
    std::string url{};  // as a person would write it, so perhaps with blanks and accents
    std::string method = "GET";
    std::vector<std::string> headers{};  // "name: value"
    std::optional<Bytes> body{};
    bool use_cookies = true;  // of the jar that all transfers share
};

// Written by the transfer; any thread may watch.
struct HttpProgress {
    std::atomic<bool> receiving = false;       // the headers have arrived
    std::atomic<int64_t> content_length = -1;  // as announced
    std::atomic<int64_t> received = 0;
    std::atomic<int64_t> last_move = 0;  // when a byte last went either way
};

struct HttpResponse {
    int status = 0;       // 0 when no response arrived
    std::string headers;  // of the last response, when there were redirects
    Bytes body;
    std::string error;  // empty when the transfer was complete
};

// Ends early, with an error, soon after `cancelled` gives true.
HttpResponse Http_Transfer(const HttpMessage& message, HttpProgress& progress,
                           const std::function<bool()>& cancelled);

}  // namespace skl

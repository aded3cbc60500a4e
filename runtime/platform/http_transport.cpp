#include "runtime/platform/http_transport.h"

#include <netinet/in.h>
#include <netinet/tcp.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <mutex>
#include <utility>

#include "runtime/base/scope.h"
#include "runtime/base/text.h"
#include "runtime/platform/clock.h"
#include "runtime/platform/curl_handles.h"

namespace skl {
namespace {

constexpr int kCancelCheckMilliseconds = 20;
constexpr long kMostRedirects = 20;
constexpr long kLongestConnectSeconds = 60;
constexpr size_t kLargestBody = INT32_MAX;
constexpr const char* kSchemes = "http,https";

using HeaderList = std::unique_ptr<curl_slist, Releaser<curl_slist_free_all>>;

// Sets the library up on first use. The jar lasts as long as the process.
CURLSH* cookie_jar() {
    static std::array<std::mutex, CURL_LOCK_DATA_LAST> locks;
    static CURLSH* const jar = [] {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        const curl_lock_function lock = [](CURL*, curl_lock_data data, curl_lock_access, void*) {
            locks[data].lock();
        };
        const curl_unlock_function unlock = [](CURL*, curl_lock_data data, void*) { locks[data].unlock(); };
        CURLSH* share = curl_share_init();
        curl_share_setopt(share, CURLSHOPT_LOCKFUNC, lock);
        curl_share_setopt(share, CURLSHOPT_UNLOCKFUNC, unlock);
        curl_share_setopt(share, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
        return share;
    }();
    return jar;
}

struct Transfer {
    CURL* handle;
    const HttpMessage& message;
    const HeaderList headers, headers_without_body;
    HttpProgress& progress;
    HttpResponse& response;
};

void publish_progress(const Transfer& transfer) {
    curl_off_t announced = -1;
    curl_easy_getinfo(transfer.handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &announced);
    transfer.progress.content_length = announced;
    transfer.progress.received = std::ssize(transfer.response.body);
    transfer.progress.receiving = true;
}

// Interim answers and redirects are followed by another response.
bool is_final_response(CURL* handle) {
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    return status >= 200 && status / 100 != 3;
}

// After some redirects browsers go on with a GET. The library then leaves out the body, but not a method of
// our own nor the headers that describe the body.
void prepare_redirect(const Transfer& transfer) {
    long status = 0;
    curl_easy_getinfo(transfer.handle, CURLINFO_RESPONSE_CODE, &status);
    const std::string& method = transfer.message.method;
    const bool is_post = method == "POST", moved = status == 301 || status == 302;
    if (!(moved && is_post) && !(status == 303 && method != "HEAD")) return;
    curl_easy_setopt(transfer.handle, CURLOPT_CUSTOMREQUEST, nullptr);
    curl_easy_setopt(transfer.handle, CURLOPT_HTTPHEADER, transfer.headers_without_body.get());
}

size_t on_header(char* data, size_t, size_t size, void* user) {
    const Transfer& transfer = *static_cast<Transfer*>(user);
    std::string& headers = transfer.response.headers;
    const std::string_view line(data, size);
    if (line.starts_with("HTTP/")) headers.clear();
    headers += line;
    if (!trimmed(line).empty()) return size;
    is_final_response(transfer.handle) ? publish_progress(transfer) : prepare_redirect(transfer);
    return size;
}

size_t on_body(char* data, size_t, size_t size, void* user) {
    const Transfer& transfer = *static_cast<Transfer*>(user);
    Bytes& body = transfer.response.body;
    if (size > kLargestBody - body.size()) return 0;
    try {
        body.insert(body.end(), data, data + size);
    } catch (const std::bad_alloc&) {
        return 0;
    }
    publish_progress(transfer);
    return size;
}

// Port 443 means a secure request whatever the scheme says. Servers refuse accents that are sent as they are.
std::string effective_url(const std::string& url) {
    const CurlUrl parts(curl_url());
    char* port = nullptr;
    curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_ALLOW_SPACE);
    curl_url_get(parts.get(), CURLUPART_PORT, &port, 0);
    const bool upgrade = port && std::string_view(port) == "443" && url.starts_with("http:");
    curl_free(port);

    const size_t scheme_end = url.find(':'), path = url.find_first_of("/?#", scheme_end + std::strlen("://"));
    std::string result = upgrade ? "https" : "";
    for (size_t i = upgrade ? scheme_end : 0; i < url.size(); ++i) {
        const auto byte = static_cast<uint8_t>(url[i]);
        result += format(byte == ' ' || (byte > '~' && i >= path) ? "%%%02X" : "%c", byte);
    }
    return result;
}

HeaderList header_list(const HttpMessage& message, bool with_body) {
    HeaderList list;
    const auto add = [&](const std::string& line) {
        list.reset(curl_slist_append(list.release(), line.c_str()));
    };
    bool has_type = false;
    for (const std::string& line : message.headers) {
        if (!with_body && ascii_lower(line).starts_with("content-")) continue;
        has_type = has_type || ascii_lower(line).starts_with("content-type:");
        // The library reads "name:" as "leave this header out", and "name;" as an empty value.
        const size_t colon = line.find(':');
        add(trimmed(std::string_view(line).substr(colon + 1)).empty() ? line.substr(0, colon) + ";" : line);
    }
    if (!has_type) add("Content-Type:");
    add("Expect:");
    return list;
}

void set_method_and_body(CURL* handle, const HttpMessage& message) {
    const bool post = message.method == "POST";
    if (message.body || post) {
        const std::string_view body = message.body && !message.body->empty() ? as_text(*message.body) : "";
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, body.data());
    }
    if (message.method == "HEAD") {
        curl_easy_setopt(handle, CURLOPT_NOBODY, 1L);
    } else if (!post && !message.method.empty()) {
        curl_easy_setopt(handle, CURLOPT_CUSTOMREQUEST, message.method.c_str());
        // The library takes any request with a body for a POST.
        curl_easy_setopt(handle, CURLOPT_POSTREDIR, CURL_REDIR_POST_301 | CURL_REDIR_POST_302);
    }
}

// The system would take in megabytes at once, and on a slow line they go out for minutes: that looks like
// silence.
int limit_unsent_bytes(void*, curl_socket_t socket, curlsocktype) {
    constexpr int kMostUnsent = 128 << 10;
    setsockopt(socket, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &kMostUnsent, sizeof kMostUnsent);
    return CURL_SOCKOPT_OK;
}

void set_options(Transfer& transfer) {
    CURL* handle = transfer.handle;
    const HttpMessage& message = transfer.message;
    curl_easy_setopt(handle, CURLOPT_URL, effective_url(message.url).c_str());
    curl_easy_setopt(handle, CURLOPT_USERAGENT, "Skelvane HTTP");
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, kSchemes);
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, kSchemes);
    // Later versions change the case of the headers' names, by which scripts find them.
    curl_easy_setopt(handle, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, kMostRedirects);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);  // a game that ends does not wait for a name server
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, kLongestConnectSeconds);
    curl_easy_setopt(handle, CURLOPT_TCP_KEEPALIVE, 1L);  // a server may take its time, but not be gone
    trust_named_authorities(handle);
    curl_easy_setopt(handle, CURLOPT_SOCKOPTFUNCTION, limit_unsent_bytes);
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, transfer.headers.get());
    curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, on_header);
    curl_easy_setopt(handle, CURLOPT_HEADERDATA, &transfer);
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, on_body);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &transfer);
    if (message.use_cookies) {
        curl_easy_setopt(handle, CURLOPT_SHARE, cookie_jar());
        curl_easy_setopt(handle, CURLOPT_COOKIEFILE, "");  // turns cookies on without reading a file
    }
    set_method_and_body(handle, message);
}

int64_t bytes_moved(CURL* handle) {
    curl_off_t sent = 0, received = 0;
    long headers = 0;
    curl_easy_getinfo(handle, CURLINFO_SIZE_UPLOAD_T, &sent);
    curl_easy_getinfo(handle, CURLINFO_SIZE_DOWNLOAD_T, &received);
    curl_easy_getinfo(handle, CURLINFO_HEADER_SIZE, &headers);
    return sent + received + headers;
}

// The multi interface, because the simple one notices a cancellation only about once a second.
CURLcode perform(CURL* handle, HttpProgress& progress, const std::function<bool()>& cancelled) {
    const CurlMulti multi(curl_multi_init());
    if (!multi || curl_multi_add_handle(multi.get(), handle) != CURLM_OK) return CURLE_FAILED_INIT;
    const ScopeExit remove([&] { curl_multi_remove_handle(multi.get(), handle); });
    int64_t moved = 0;
    while (!cancelled()) {
        int count = 0;
        if (curl_multi_perform(multi.get(), &count) != CURLM_OK) return CURLE_FAILED_INIT;
        if (const CURLMsg* done = curl_multi_info_read(multi.get(), &count)) return done->data.result;
        if (const int64_t before = std::exchange(moved, bytes_moved(handle)); moved != before)
            progress.last_move = Timing_GetMicroseconds();
        curl_multi_poll(multi.get(), nullptr, 0, kCancelCheckMilliseconds, nullptr);
    }
    return CURLE_ABORTED_BY_CALLBACK;
}

}  // namespace

HttpResponse Http_Transfer(const HttpMessage& message, HttpProgress& progress,
                           const std::function<bool()>& cancelled) {
    cookie_jar();
    HttpResponse response;
    const CurlEasy handle(curl_easy_init());
    Transfer transfer{handle.get(), message, header_list(message, true), header_list(message, false),
                      progress,     response};
    CURLcode outcome = CURLE_FAILED_INIT;
    if (handle) {
        set_options(transfer);
        outcome = perform(handle.get(), progress, cancelled);
        long status = 0;
        curl_easy_getinfo(handle.get(), CURLINFO_RESPONSE_CODE, &status);
        response.status = static_cast<int>(status);
    }
    if (outcome != CURLE_OK) response.error = curl_easy_strerror(outcome);
    return response;
}

}  // namespace skl

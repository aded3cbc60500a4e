#include "runtime/platform/web_stream.h"

#include "runtime/platform/curl_handles.h"

namespace skl {
namespace {

constexpr size_t kRecordSize = 16384;

class CurlStream final : public WebStream {
public:
    CurlStream(const std::string& host, int port, bool secure) {
        if (!easy_ || !multi_ || !url_) {
            outcome_ = CURLE_FAILED_INIT;
        } else if (!set_url(host, port, secure)) {
            outcome_ = CURLE_URL_MALFORMAT;
        } else {
            set_options();
            if (curl_multi_add_handle(multi_.get(), easy_.get()) != CURLM_OK) outcome_ = CURLE_FAILED_INIT;
        }
    }

    // The connection lives only as long as the handle stays in its multi.
    ~CurlStream() override { curl_multi_remove_handle(multi_.get(), easy_.get()); }

    Progress connect_progress() override {
        if (!outcome_) {
            int count = 0;
            if (curl_multi_perform(multi_.get(), &count) != CURLM_OK) outcome_ = CURLE_FAILED_INIT;
            if (const CURLMsg* done = curl_multi_info_read(multi_.get(), &count))
                outcome_ = done->data.result;
        }
        if (!outcome_) return Progress::Pending;
        return outcome_ == CURLE_OK ? Progress::Done : Progress::Failed;
    }

    const char* failure() const override { return curl_easy_strerror(outcome_.value_or(CURLE_OK)); }

    int read(std::span<uint8_t> room) override {
        size_t total = 0;
        for (size_t count = 0; total < room.size(); total += count) {
            const CURLcode code = curl_easy_recv(easy_.get(), &room[total], room.size() - total, &count);
            if (code == CURLE_AGAIN) break;
            if (code == CURLE_OK && count > 0) continue;
            if (total == 0) return kEnded;
            break;
        }
        return static_cast<int>(total);
    }

    int write(ByteView bytes) override {
        size_t total = 0;
        for (size_t count = 0; total < bytes.size(); total += count) {
            const ByteView next = bytes.subspan(total, std::min(kRecordSize, bytes.size() - total));
            if (record_.empty()) record_.assign(next.begin(), next.end());
            const CURLcode code = curl_easy_send(easy_.get(), record_.data(), record_.size(), &count);
            if (code == CURLE_AGAIN) break;
            if (code != CURLE_OK) return kEnded;
            record_.clear();
        }
        return static_cast<int>(total);
    }

    bool is_settled() const override {
        curl_socket_t handle = CURL_SOCKET_BAD;
        curl_easy_getinfo(easy_.get(), CURLINFO_ACTIVESOCKET, &handle);
        return Socket_IsSettled(handle);
    }

private:
    bool set_url(const std::string& host, int port, bool secure) {
        return curl_url_set(url_.get(), CURLUPART_SCHEME, secure ? "https" : "http", 0) == CURLUE_OK &&
               curl_url_set(url_.get(), CURLUPART_HOST, host.c_str(), 0) == CURLUE_OK &&
               curl_url_set(url_.get(), CURLUPART_PORT, std::to_string(port).c_str(), 0) == CURLUE_OK;
    }

    void set_options() {
        CURL* handle = easy_.get();
        curl_easy_setopt(handle, CURLOPT_CURLU, url_.get());
        curl_easy_setopt(handle, CURLOPT_CONNECT_ONLY, 1L);
        curl_easy_setopt(handle, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
        curl_easy_setopt(handle, CURLOPT_HTTPPROXYTUNNEL, 1L);
        curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);  // giving up does not wait for the resolver
        trust_named_authorities(handle);
    }

    const CurlUrl url_{curl_url()};
    const CurlEasy easy_{curl_easy_init()};
    const CurlMulti multi_{curl_multi_init()};
    std::optional<CURLcode> outcome_;
    Bytes record_;  // TLS wants a refused write repeated from the same address
};

}  // namespace

std::unique_ptr<WebStream> WebStream_Open(const std::string& host, int port, bool secure) {
    return std::make_unique<CurlStream>(host, port, secure);
}

}  // namespace skl

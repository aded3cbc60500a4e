#include "runtime/storage/http.h"

#include <algorithm>
#include <deque>

#include "runtime/core/reports/console.h"
#include "runtime/core/values/convert.h"
#include "runtime/platform/clock.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

constexpr size_t kMostTransfers = 8;

// A server that never answers would hold one of them for good.
constexpr int64_t kLongestSilence = 60'000'000;

// The values of "status".
constexpr int kFailed = -1;
constexpr int kSucceeded = 0;
constexpr int kInProgress = 1;

class HttpRequest;

struct HttpState {
    std::deque<HttpRequest*> waiting;  // oldest first
    std::vector<HttpRequest*> running;
    bool in_use = false;
} g_http;

// The worker has the message, the progress and the response to itself until it sets `finished_`.
class HttpRequest final : public HTTP_REQ_CONTEXT {
public:
    HttpRequest(HttpMessage message, HttpProcess process)
        : message_(std::move(message)), process_(std::move(process)) {
        g_http.waiting.push_back(this);
        StartWaiting();
    }

    ~HttpRequest() override {
        thread_.Stop();
        std::erase(g_http.waiting, this);
        std::erase(g_http.running, this);
    }

    bool Poll() override {
        if (!g_http.waiting.empty() && g_http.waiting.front() == this) AskForPlace();
        return finished_;
    }

    AsyncResult Progress() override {
        if (!progress_.receiving) return {};
        return {kAsyncHttp, DS_Map_CreateWithPairs({{"id", id},
                                                    {"status", kInProgress},
                                                    {"url", message_.url},
                                                    {"contentLength", progress_.content_length.load()},
                                                    {"sizeDownloaded", progress_.received.load()}})};
    }

    AsyncResult Process() override {
        std::erase(g_http.running, this);
        StartWaiting();

        const bool failed = !response_.error.empty();
        if (failed && g_http.in_use) g_DebugConsole.Output("HttpError:%s\n", response_.error.c_str());
        SetResponseHeaders(response_.headers);
        HttpResult result{
            id, message_.url, response_.status, response_headers, failed, std::move(response_.body)};
        // Whatever the callback holds, such as a buffer, is let go before the event runs.
        const HttpProcess process = std::exchange(process_, nullptr);
        return process ? process(result) : AsyncResult{};
    }

private:
    static void StartWaiting() {
        while (g_http.running.size() < kMostTransfers && !g_http.waiting.empty()) {
            g_http.waiting.front()->Start();
            g_http.waiting.pop_front();
        }
    }

    // Only one at a time has to go, and only if it has been silent for too long.
    static void AskForPlace() {
        const auto gives_way = [](const HttpRequest* request) { return request->gives_way_.load(); };
        const auto last_move = [](const HttpRequest* request) { return request->progress_.last_move.load(); };
        if (std::ranges::any_of(g_http.running, gives_way)) return;
        HttpRequest* silent = *std::ranges::min_element(g_http.running, {}, last_move);
        silent->gives_way_ = Timing_GetMicroseconds() - last_move(silent) > kLongestSilence;
    }

    void Start() {
        g_http.running.push_back(this);
        progress_.last_move = Timing_GetMicroseconds();
        const auto transfer = [this](Thread& thread) {
            response_ =
                Http_Transfer(message_, progress_, [&] { return thread.stop_requested() || gives_way_; });
            if (gives_way_ && !response_.error.empty())
                response_.error = "The server was silent for a minute while other requests waited";
            finished_ = true;
        };
        if (thread_.Start("HTTP", ThreadPriority::Normal, transfer)) return;
        response_.error = "Create Http Thread: no thread is available";
        finished_ = true;
    }

    const HttpMessage message_;
    HttpProcess process_;
    HttpProgress progress_;
    HttpResponse response_;
    std::atomic<bool> finished_ = false;
    std::atomic<bool> gives_way_ = false;
    Thread thread_;
};

AsyncResult completion(const HttpResult& result, const RValue& value, bool succeeded) {
    return {kAsyncHttp, DS_Map_CreateWithPairs({{"id", result.id},
                                                {"url", result.url},
                                                {"result", value},
                                                {"http_status", result.http_status},
                                                {"response_headers", result.response_headers},
                                                {"status", succeeded ? kSucceeded : kFailed}})};
}

bool has_line_end(std::string_view text) { return text.find_first_of("\r\n") != std::string_view::npos; }

// A "Content-Length" in any case shortens `length`, which is -1 while unknown. False when a header holds a
// line end, with which it could add headers or requests of its own.
bool add_headers(HttpMessage& message, const CDS_Map& map, const IBuffer* body, int64_t& length) {
    constexpr std::string_view kContentLength = "Content-Length";
    std::vector<std::pair<std::string, std::string>> fields;
    for (const DS_MapEntry& entry : map.CopyEntries()) {
        const std::string name = RValue_ToText(entry.key);
        const std::string value = RValue_ToText(entry.value);
        if (has_line_end(name) || has_line_end(value)) return false;
        if (equals_ignoring_case(name, "Cookie")) message.use_cookies = false;
        if (equals_ignoring_case(name, kContentLength)) {
            const int64_t stated = std::strtoll(value.c_str(), nullptr, 10);
            if (stated < 0) continue;
            if (length < 0 || stated < length) length = stated;
        }
        fields.emplace_back(name, value);
    }
    // A header's toString may have shortened the body.
    if (body) length = std::min<int64_t>(length, body->GetUsedSize());
    for (const auto& [name, value] : fields) {
        message.headers.push_back(name + ": " + (name == kContentLength ? std::to_string(length) : value));
    }
    return true;
}

Bytes copy_of(ByteView bytes) { return {bytes.begin(), bytes.end()}; }

}  // namespace

bool Http_IsUrl(std::string_view text) { return text.starts_with("http://") || text.starts_with("https://"); }

int HTTP_Request(HttpMessage message, HttpProcess process) {
    if (!Http_IsUrl(message.url)) return -1;
    return Async_AddRequest(std::make_unique<HttpRequest>(std::move(message), std::move(process)));
}

int HTTP_Get(std::string url, HttpProcess process) {
    return HTTP_Request({.url = std::move(url)}, std::move(process));
}

int HTTP_Post(std::string url, std::string_view form, HttpProcess process) {
    return HTTP_Request({std::move(url),
                         "POST",
                         {"Content-Type: application/x-www-form-urlencoded"},
                         copy_of(as_bytes(form))},
                        std::move(process));
}

void Http_MarkInUse() { g_http.in_use = true; }
void Http_Reset() { g_http.in_use = false; }

AsyncResult Http_ProcessTextResult(HttpResult& result) {
    const std::string_view text = as_text(result.body);
    return completion(result, text.substr(0, text.find('\0')), !result.failed && !text.empty());
}

HttpProcess Http_ProcessFileResult(std::string path) {
    return [path = std::move(path)](HttpResult& result) {
        return completion(result, path, !result.failed && LoadSave_WriteSaveFile(path, result.body));
    };
}

HttpProcess Http_ProcessBufferResult(int buffer) {
    return [target = Buffer_Hold(buffer)](HttpResult& result) {
        int end = -1;
        if (target && !result.failed) {
            end = Buffer_CopyFromMemory(*target, result.body, 0, IBuffer::kAll, target->position());
        }
        if (end >= 0) target->Seek(SeekBase::Start, end);
        const AsyncResult event = completion(result, target ? target->position() : 0, end >= 0);
        DS_Map_Add(event.map, "contentLength", result.body.size());
        DS_Map_Add(event.map, "sizeDownloaded", result.body.size());
        return event;
    };
}

int Http_RequestWithHeaderMap(std::string url, std::string method, int header_map, const RValue& body) {
    HttpMessage message{std::move(url), std::move(method)};
    const int buffer_index = body.is_string() ? -1 : RValue_ToInt32(body);
    const IBuffer* buffer = Buffer_Get(buffer_index);
    const bool sends_buffer = buffer && buffer->GetUsedSize() > 0;
    int64_t length = sends_buffer ? buffer->GetUsedSize() : -1;
    const CDS_Map* headers = DS_Map_Get(header_map);
    if (has_line_end(message.method)) return -1;
    if (headers && !add_headers(message, *headers, sends_buffer ? buffer : nullptr, length)) return -1;

    if (sends_buffer) message.body = copy_of(buffer->UsedBytes().first(length));
    if (body.is_string() && !body.text().empty()) message.body = copy_of(as_bytes(body.text()));
    return HTTP_Request(std::move(message), buffer && !sends_buffer ? Http_ProcessBufferResult(buffer_index)
                                                                    : Http_ProcessTextResult);
}

}  // namespace skl

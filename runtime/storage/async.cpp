#include "runtime/storage/async.h"

#include <atomic>
#include <list>

#include "runtime/base/scope.h"
#include "runtime/base/split.h"
#include "runtime/storage/buffer/buffer_table.h"

namespace skl {
namespace {

using Request = std::unique_ptr<HTTP_REQ_CONTEXT>;

struct AsyncState {
    // Guards the two lists. It is not held while scripts run, so a handler may wait for a thread that posts.
    Mutex lock{"HttpMutex"};
    std::list<Request> requests;
    std::vector<std::function<void()>> deferred;
    std::atomic<int> next_id = 0;
    int load_map = -1;
};

// Never destroyed: a request's destructor needs tables that may be gone by then.
AsyncState& state() {
    static AsyncState& instance = *new AsyncState;
    return instance;
}

// A handler that always asks again must not hold the game up.
constexpr int kMostFollowUps = 100;

uint64_t serial_of(int map) { return DS_Table<CDS_Map>().Serial(map); }

// A script may have destroyed the map, and made another that took its index.
void destroy_if_same(int map, uint64_t serial) {
    if (serial != 0 && serial_of(map) == serial) DS_Map_Destroy(map);
}

class PostedEvent final : public HTTP_REQ_CONTEXT {
public:
    PostedEvent(int map, int event, int buffer, std::shared_ptr<const void> held)
        : held_(std::move(held)), result_{event, map}, map_serial_(serial_of(map)), buffer_index_(buffer) {
        if (buffer >= 0) buffer_ = Buffer_Share(buffer);
    }

    ~PostedEvent() override {
        destroy_if_same(result_.map, map_serial_);
        if (buffer_ && Buffer_Get(buffer_index_) == buffer_.get()) Buffer_Free(buffer_index_);
    }

    AsyncResult Process() override {
        return {result_.event, serial_of(result_.map) == map_serial_ ? result_.map : -1};
    }

private:
    const std::shared_ptr<const void> held_;
    const AsyncResult result_;
    const uint64_t map_serial_;
    const int buffer_index_;
    std::shared_ptr<IBuffer> buffer_;
};

void deliver(AsyncResult result) {
    const uint64_t serial = serial_of(result.map);
    state().load_map = result.map;
    const ScopeExit clean_up([&] {
        destroy_if_same(result.map, serial);
        state().load_map = -1;
    });
    Async_DispatchEvent(result.event);
}

Request take_first_complete(int end_id) {
    const std::scoped_lock lock(state().lock);
    std::list<Request>& requests = state().requests;
    const auto found = std::ranges::find_if(
        requests, [&](const Request& request) { return request->id < end_id && request->Poll(); });
    if (found == requests.end()) return nullptr;
    Request request = std::move(*found);
    requests.erase(found);
    return request;
}

// The requests of one frame: those that it began with, and some that were made since.
class Round {
public:
    void deliver_complete() {
        while (const Request request = take_first_complete(end_id())) {
            if (request->id >= first_follow_up_) --follow_ups_left_;
            deliver(request->Process());
        }
    }

private:
    int end_id() const {
        const bool open = follow_ups_left_ > 0 && !g_AsyncHooks.room_is_ending();
        return open ? INT_MAX : first_follow_up_;
    }

    const int first_follow_up_ = state().next_id;
    int follow_ups_left_ = kMostFollowUps;
};

// Only this thread removes requests, so the pointers stay valid while handlers add more.
std::vector<HTTP_REQ_CONTEXT*> pending_requests() {
    const std::scoped_lock lock(state().lock);
    std::vector<HTTP_REQ_CONTEXT*> pending;
    for (const Request& request : state().requests) pending.push_back(request.get());
    return pending;
}

template <typename Container>
Container take_all(Container& guarded) {
    const std::scoped_lock lock(state().lock);
    return std::exchange(guarded, {});
}

}  // namespace

HTTP_REQ_CONTEXT::HTTP_REQ_CONTEXT()
    : id(state().next_id++),
      response_headers(DS_Map_CreateWithPairs()),
      headers_serial_(serial_of(response_headers)) {}

HTTP_REQ_CONTEXT::~HTTP_REQ_CONTEXT() { destroy_if_same(response_headers, headers_serial_); }

void HTTP_REQ_CONTEXT::SetResponseHeaders(std::string_view text) {
    if (serial_of(response_headers) != headers_serial_) return;
    constexpr std::string_view kSeparator = ": ";
    while (!text.empty()) {
        const std::string_view line = take_field(text, "\r\n");
        const size_t split = line.find(kSeparator);
        if (split == std::string_view::npos) continue;
        DS_Map_Add(response_headers, line.substr(0, split), line.substr(split + kSeparator.size()));
    }
}

int Async_AddRequest(Request request, bool append) {
    const std::scoped_lock lock(state().lock);
    std::list<Request>& requests = state().requests;
    return (*requests.insert(append ? requests.end() : requests.begin(), std::move(request)))->id;
}

int Async_PostEvent(int map, int event, std::shared_ptr<const void> held) {
    return Async_PostEventWithBuffer(map, -1, event, std::move(held));
}

int Async_PostEventWithBuffer(int map, int buffer, int event, std::shared_ptr<const void> held) {
    return Async_AddRequest(std::make_unique<PostedEvent>(map, event, buffer, std::move(held)), true);
}

void Async_Defer(std::function<void()> call) {
    const std::scoped_lock lock(state().lock);
    state().deferred.push_back(std::move(call));
}

void Async_ProcessRequests() {
    for (const std::function<void()>& call : take_all(state().deferred)) call();
    Round round;
    round.deliver_complete();
    const std::vector<HTTP_REQ_CONTEXT*> pending = pending_requests();
    for (HTTP_REQ_CONTEXT* request : pending) deliver(request->Progress());
    if (!pending.empty()) round.deliver_complete();
}

void Async_DispatchEvent(int event) {
    const bool unassigned = event == 65 || (event > kAsyncSystem && event < kAsyncAudioPlaybackEnded);
    if (event < kAsyncImageLoaded || event > kAsyncAudioPlaybackEnded || unassigned) return;
    g_AsyncHooks.perform_event(event);
}

int& Async_LoadMap() { return state().load_map; }

void Async_Reset() {
    take_all(state().deferred);
    take_all(state().requests);
    state().next_id = 0;
    state().load_map = -1;
}

}  // namespace skl

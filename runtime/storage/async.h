// Asynchronous events: work that finishes outside the frame waits in one list of requests, and reaches
// scripts on the main thread as an Other event whose results are the map in `async_load`.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "runtime/base/hook.h"
#include "runtime/storage/ds/map.h"

namespace skl {

// The numbers of the Other events. Scripts may post any from 60 to 80.
enum AsyncEvent : int {
    kAsyncNoEvent = 0,
    kAsyncImageLoaded = 60,
    kAsyncHttp = 62,
    kAsyncDialog = 63,
    kAsyncNetworking = 68,
    kAsyncSocial = 70,
    kAsyncSaveLoad = 72,
    kAsyncAudioRecording = 73,
    kAsyncAudioPlayback = 74,
    kAsyncSystem = 75,
    kAsyncAudioPlaybackEnded = 80,
};

// The map is destroyed after the event.
struct AsyncResult {
    int event = kAsyncNoEvent;
    int map = -1;
};

// The base of every request, whether or not it has to do with HTTP. Its destructor is its clean-up.
class HTTP_REQ_CONTEXT {
public:
    HTTP_REQ_CONTEXT();
    virtual ~HTTP_REQ_CONTEXT();
    HTTP_REQ_CONTEXT(const HTTP_REQ_CONTEXT&) = delete;
    HTTP_REQ_CONTEXT& operator=(const HTTP_REQ_CONTEXT&) = delete;

    // Called on the main thread on every pass over the list; true once the request is complete.
    virtual bool Poll() { return true; }
    // An event for a request that is not complete; asked once per frame.
    virtual AsyncResult Progress() { return {}; }
    // Called once, when the request is complete.
    virtual AsyncResult Process() = 0;

    // Enters each "name: value" line in the header map.
    void SetResponseHeaders(std::string_view text);

    const int id;
    const int response_headers;  // a map that lives as long as the request

private:
    const uint64_t headers_serial_;
};

// Enters the request at the head of the list, or at its tail, and gives its id. Any thread may call.
int Async_AddRequest(std::unique_ptr<HTTP_REQ_CONTEXT> request, bool append = false);

// Queues an event that carries the map; events arrive in the order of posting. Any thread may call.
// What is held is let go after the event.
int Async_PostEvent(int map, int event, std::shared_ptr<const void> held = nullptr);
// The buffer is freed with the map. Main thread only, like all buffers.
int Async_PostEventWithBuffer(int map, int buffer, int event, std::shared_ptr<const void> held = nullptr);

// Runs the call on the main thread at the start of the next Async_ProcessRequests. Any thread may ask.
void Async_Defer(std::function<void()> call);

// The frame's stage: delivers all that is complete. What handlers request or post meanwhile comes too, up to
// a limit, but not once they have asked for another room.
void Async_ProcessRequests();

// Performs the event at once; nothing for a number that is no asynchronous event.
void Async_DispatchEvent(int event);

// The variable async_load: the map of the running event, else -1.
int& Async_LoadMap();

struct AsyncHooks {
    // Performs the Other event of that number for the room's sequences and all instances.
    Hook<void(int event)> perform_event;
    Hook<bool()> room_is_ending;
};
inline AsyncHooks g_AsyncHooks;

// Drops all requests undelivered, which aborts transfers and carries saves out.
void Async_Reset();

}  // namespace skl

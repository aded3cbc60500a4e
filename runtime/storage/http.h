// HTTP requests. Each runs on a thread of its own, eight at a time, and reports through the list of
// asynchronous requests: a progress event per frame while its body arrives, then its result.
#pragma once

#include <functional>
#include <string>

#include "runtime/platform/http_transport.h"
#include "runtime/storage/async.h"

namespace skl {

struct HttpResult {
    int id;
    std::string url;
    int http_status;       // 0 when no response arrived
    int response_headers;  // a map that lives until after the event
    bool failed;           // the transfer broke or never began
    Bytes body;
};

// Runs on the main thread and builds the event.
using HttpProcess = std::function<AsyncResult(HttpResult& result)>;

// Begins with "http://" or "https://".
bool Http_IsUrl(std::string_view text);

// These give the request's id, or -1 for a URL of another scheme.
int HTTP_Get(std::string url, HttpProcess process);
int HTTP_Post(std::string url, std::string_view form, HttpProcess process);
int HTTP_Request(HttpMessage message, HttpProcess process);

// From now on, failed transfers are reported on the console.
void Http_MarkInUse();
void Http_Reset();

// The results of the built-ins: the body as a text, in a file of the save area, or in a buffer.
AsyncResult Http_ProcessTextResult(HttpResult& result);
HttpProcess Http_ProcessFileResult(std::string path);
HttpProcess Http_ProcessBufferResult(int buffer);

// http_request: the headers come from a map, and the body is a text or the index of a buffer. An empty buffer
// receives the response instead. -1 when the method or a header holds a line end.
int Http_RequestWithHeaderMap(std::string url, std::string method, int header_map, const RValue& body);

}  // namespace skl

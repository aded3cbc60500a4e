// Owners of libcurl's handles, for this folder only.
#pragma once

#include <curl/curl.h>

#include <memory>

namespace skl {

template <auto Release>
struct Releaser {
    void operator()(auto* handle) const { Release(handle); }
};

using CurlEasy = std::unique_ptr<CURL, Releaser<curl_easy_cleanup>>;
using CurlMulti = std::unique_ptr<CURLM, Releaser<curl_multi_cleanup>>;
using CurlUrl = std::unique_ptr<CURLU, Releaser<curl_url_cleanup>>;

}  // namespace skl

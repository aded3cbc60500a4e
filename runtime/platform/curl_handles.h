// Owners of libcurl's handles, and whom all of them trust. For this folder only.
#pragma once

#include <curl/curl.h>

#include <memory>

#include "runtime/platform/process.h"

namespace skl {

template <auto Release>
struct Releaser {
    void operator()(auto* handle) const { Release(handle); }
};

using CurlEasy = std::unique_ptr<CURL, Releaser<curl_easy_cleanup>>;
using CurlMulti = std::unique_ptr<CURLM, Releaser<curl_multi_cleanup>>;
using CurlUrl = std::unique_ptr<CURLU, Releaser<curl_url_cleanup>>;

// The library itself looks only at the system's list.
inline void trust_named_authorities(CURL* handle) {
    if (const auto authorities = Support_GetEnv("SSL_CERT_FILE"))
        curl_easy_setopt(handle, CURLOPT_CAINFO, authorities->c_str());
}

}  // namespace skl

// A connection to a web server, through the proxy that the environment names and over TLS if asked. The
// certificate is checked, against the authorities in $SSL_CERT_FILE if that is set. Nothing here waits.
#pragma once

#include <memory>

#include "runtime/platform/sockets.h"

namespace skl {

class WebStream : public ByteStream {
public:
    // Carries the connect on. Bytes may move once it is done.
    virtual Progress connect_progress() = 0;
    // Why the connect failed.
    virtual const char* failure() const = 0;
};

std::unique_ptr<WebStream> WebStream_Open(const std::string& host, int port, bool secure);

}  // namespace skl

// The system's IPv4 sockets. Only name resolution ever waits, and nothing raises SIGPIPE.
#pragma once

#include <optional>
#include <string>
#include <utility>

#include "runtime/base/bytes.h"

namespace skl {

struct SocketAddress {
    static constexpr uint32_t kAny = 0, kLoopback = 0x7F000001, kBroadcast = 0xFFFFFFFF;

    std::string ip_text() const;

    uint32_t ip = kAny;
    int port = 0;  // an operation on one outside 0 to 65535 fails
};

// The address of a name or a dotted text.
std::optional<uint32_t> Socket_Lookup(const std::string& host);

enum class Progress { Failed, Pending, Done };

// Both operations give the number of bytes moved, which is 0 when they would have to wait, or kEnded.
class ByteStream {
public:
    static constexpr int kEnded = -1;

    virtual ~ByteStream() = default;
    virtual int read(std::span<uint8_t> room) = 0;
    // What was not taken must be the first to be offered again.
    virtual int write(ByteView bytes) = 0;

    // Nothing more will be written. The peer learns of it if the protocol allows.
    virtual void end_writing() {}
    // Whether the peer's system has confirmed all that was written, or never will.
    virtual bool is_settled() const = 0;
};

// ByteStream::is_settled for a TCP handle; true for any other.
bool Socket_IsSettled(int handle);

// After a failure, Socket_LastError tells why.
class OsSocket final : public ByteStream {
public:
    enum class Protocol { Tcp, Udp };

    OsSocket() = default;
    explicit OsSocket(Protocol protocol);
    OsSocket(OsSocket&& other) noexcept : handle_(std::exchange(other.handle_, -1)) {}
    OsSocket& operator=(OsSocket other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~OsSocket() override;

    explicit operator bool() const { return handle_ >= 0; }
    int handle() const { return handle_; }

    bool set_no_delay();
    bool set_reset_on_close(bool reset);
    bool set_reuse_address();
    bool set_broadcast();
    bool set_timeouts(uint32_t read_milliseconds, uint32_t write_milliseconds);

    bool bind(SocketAddress address);
    bool listen(int backlog);
    OsSocket accept(SocketAddress& peer);
    int local_port() const;
    bool has_peer() const;

    bool start_connect(SocketAddress address);
    Progress connect_progress();

    int read(std::span<uint8_t> room) override;
    int write(ByteView bytes) override;
    void end_writing() override;
    bool is_settled() const override { return Socket_IsSettled(handle_); }

    // The size of the datagram, which may be 0. Negative when none is waiting, or none could be sent.
    int read_from(std::span<uint8_t> room, SocketAddress& sender);
    int write_to(SocketAddress address, ByteView bytes);

private:
    int handle_ = -1;
};

// For each handle, whether a read or an accept has something to report. Negative handles have not. Nothing
// when the system cannot tell.
std::optional<std::vector<bool>> Socket_FindReadable(std::span<const int> handles);

int Socket_LastError();
// Whether that is no error, but nothing was there to be done at once.
bool Socket_HadToWait();
// The console line for that error; empty for most.
const char* Socket_ErrorText(int error);

// Whether an interface other than the loopback is up and has an address.
bool Socket_HasNetwork();

}  // namespace skl

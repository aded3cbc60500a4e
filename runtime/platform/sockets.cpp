#include "runtime/platform/sockets.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <linux/sockios.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "runtime/base/scope.h"
#include "runtime/base/text.h"

namespace skl {
namespace {

constexpr int kHandleFlags = SOCK_NONBLOCK | SOCK_CLOEXEC;

// The usual limit of 1024 is less than a full socket table needs.
void allow_many_handles() {
    constexpr rlim_t kWanted = 8192;
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur >= kWanted) return;
    limit.rlim_cur = std::min(kWanted, limit.rlim_max);
    setrlimit(RLIMIT_NOFILE, &limit);
}

// An address as the system's calls take and give it.
struct NativeAddress {
    NativeAddress() = default;
    explicit NativeAddress(SocketAddress address) {
        value.sin_family = AF_INET;
        value.sin_addr.s_addr = htonl(address.ip);
        value.sin_port = htons(static_cast<uint16_t>(address.port));
        // A port that does not fit must not become another one: every call refuses a short address.
        if (!std::in_range<uint16_t>(address.port)) size = 1;
    }

    sockaddr* data() { return reinterpret_cast<sockaddr*>(&value); }
    SocketAddress portable() const { return {ntohl(value.sin_addr.s_addr), ntohs(value.sin_port)}; }

    sockaddr_in value{};
    socklen_t size = sizeof value;
};

bool set_option(int handle, int level, int name, const auto& value) {
    return setsockopt(handle, level, name, &value, sizeof value) == 0;
}

timeval duration(uint32_t milliseconds) { return {milliseconds / 1000, milliseconds % 1000 * 1000}; }

int moved_or_ended(ssize_t result) {
    if (result >= 0) return static_cast<int>(result);
    return errno == EAGAIN || errno == EINTR ? 0 : ByteStream::kEnded;
}

}  // namespace

std::string SocketAddress::ip_text() const {
    return format("%u.%u.%u.%u", ip >> 24, ip >> 16 & 0xFF, ip >> 8 & 0xFF, ip & 0xFF);
}

std::optional<uint32_t> Socket_Lookup(const std::string& host) {
    if (in_addr dotted; inet_aton(host.c_str(), &dotted)) return ntohl(dotted.s_addr);
    addrinfo hints{}, *found = nullptr;
    hints.ai_family = AF_INET;
    if (getaddrinfo(host.c_str(), nullptr, &hints, &found) != 0) return std::nullopt;
    const ScopeExit release([&] { freeaddrinfo(found); });
    return ntohl(reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr);
}

OsSocket::OsSocket(Protocol protocol) {
    allow_many_handles();
    handle_ = socket(AF_INET, (protocol == Protocol::Tcp ? SOCK_STREAM : SOCK_DGRAM) | kHandleFlags, 0);
}

OsSocket::~OsSocket() {
    if (*this) close(handle_);
}

bool OsSocket::set_no_delay() { return set_option(handle_, IPPROTO_TCP, TCP_NODELAY, 1); }
bool OsSocket::set_reuse_address() { return set_option(handle_, SOL_SOCKET, SO_REUSEADDR, 1); }
bool OsSocket::set_broadcast() { return set_option(handle_, SOL_SOCKET, SO_BROADCAST, 1); }

bool OsSocket::set_reset_on_close(bool reset) {
    return set_option(handle_, SOL_SOCKET, SO_LINGER, linger{.l_onoff = reset, .l_linger = 0});
}

bool OsSocket::set_timeouts(uint32_t read_milliseconds, uint32_t write_milliseconds) {
    return set_option(handle_, SOL_SOCKET, SO_RCVTIMEO, duration(read_milliseconds)) &&
           set_option(handle_, SOL_SOCKET, SO_SNDTIMEO, duration(write_milliseconds));
}

bool OsSocket::bind(SocketAddress address) {
    NativeAddress native(address);
    return ::bind(handle_, native.data(), native.size) == 0;
}

bool OsSocket::listen(int backlog) { return ::listen(handle_, backlog) == 0; }

OsSocket OsSocket::accept(SocketAddress& peer) {
    NativeAddress native;
    OsSocket connection;
    connection.handle_ = accept4(handle_, native.data(), &native.size, kHandleFlags);
    peer = native.portable();
    return connection;
}

int OsSocket::local_port() const {
    NativeAddress native;
    getsockname(handle_, native.data(), &native.size);
    return native.portable().port;
}

bool OsSocket::has_peer() const {
    NativeAddress native;
    return getpeername(handle_, native.data(), &native.size) == 0;
}

bool OsSocket::start_connect(SocketAddress address) {
    NativeAddress native(address);
    return connect(handle_, native.data(), native.size) == 0 || errno == EINPROGRESS;
}

Progress OsSocket::connect_progress() {
    if (!*this) return Progress::Failed;
    pollfd watched{handle_, POLLOUT, 0};
    if (poll(&watched, 1, 0) != 1) return Progress::Pending;
    if (watched.revents & (POLLERR | POLLHUP)) {
        socklen_t size = sizeof errno;
        getsockopt(handle_, SOL_SOCKET, SO_ERROR, &errno, &size);
        return Progress::Failed;
    }
    return Progress::Done;
}

int OsSocket::read(std::span<uint8_t> room) {
    const ssize_t result = recv(handle_, room.data(), room.size(), 0);
    return result == 0 ? kEnded : moved_or_ended(result);
}

int OsSocket::write(ByteView bytes) {
    return moved_or_ended(send(handle_, bytes.data(), bytes.size(), MSG_NOSIGNAL));
}

void OsSocket::end_writing() { shutdown(handle_, SHUT_WR); }

bool Socket_IsSettled(int handle) {
    tcp_info info{};
    socklen_t size = sizeof info;
    int unconfirmed = 0;
    return getsockopt(handle, IPPROTO_TCP, TCP_INFO, &info, &size) != 0 || info.tcpi_state == TCP_CLOSE ||
           ioctl(handle, SIOCOUTQ, &unconfirmed) != 0 || unconfirmed == 0;
}

int OsSocket::read_from(std::span<uint8_t> room, SocketAddress& sender) {
    NativeAddress native;
    const ssize_t result = recvfrom(handle_, room.data(), room.size(), 0, native.data(), &native.size);
    sender = native.portable();
    return static_cast<int>(result);
}

int OsSocket::write_to(SocketAddress address, ByteView bytes) {
    NativeAddress native(address);
    return static_cast<int>(
        sendto(handle_, bytes.data(), bytes.size(), MSG_NOSIGNAL, native.data(), native.size));
}

std::optional<std::vector<bool>> Socket_FindReadable(std::span<const int> handles) {
    std::vector<pollfd> watched(handles.size());
    std::ranges::transform(handles, watched.begin(), [](int handle) { return pollfd{handle, POLLIN, 0}; });
    if (poll(watched.data(), watched.size(), 0) < 0) return std::nullopt;
    std::vector<bool> readable(handles.size());
    for (size_t i = 0; i < watched.size(); ++i) readable[i] = watched[i].revents != 0;
    return readable;
}

int Socket_LastError() { return errno; }
bool Socket_HadToWait() { return errno == EAGAIN; }

const char* Socket_ErrorText(int error) {
    switch (error) {
        case EINTR: return "Error (WSAEINTR): interrupted system call\n";
        case EBADF: return "Error (WSAEBADF): bad file number\n";
        case EACCES: return "Error (WSAEACCES): permission denied\n";
        case EFAULT: return "Error (WSAEFAULT): bad address\n";
        case EINVAL: return "Error (WSAEINVAL): invalid argument\n";
        case EMFILE: return "Error (WSAEMFILE): too many open files\n";
        case EWOULDBLOCK: return "Error (WSAEWOULDBLOCK): operation would block\n";
        case EINPROGRESS: return "Error (WSAEINPROGRESS): operation now in progress\n";
        case EALREADY: return "Error (WSAEALREADY): operation already in progress\n";
        case ENOTSOCK: return "Error (WSAENOTSOCK): socket operation on non-socket\n";
        case EDESTADDRREQ: return "Error (WSAEDESTADDRREQ): destination address required\n";
        case EMSGSIZE: return "Error (WSAEDESTADDRREQ): message too long\n";
        case EPROTOTYPE: return "Error (WSAEPROTOTYPE): protocol wrong type for socket\n";
        case ENOPROTOOPT: return "Error (WSAEPROTOTYPE): bad protocol option / protocol not available\n";
        case EPROTONOSUPPORT: return "Error (WSAEPROTONOSUPPORT): protocol not suppported\n";
        case EOPNOTSUPP: return "Error (WSAEOPNOTSUPP): operation not supported on socket\n";
        case ETIMEDOUT: return "Error (WSAETIMEDOUT): Connection timed out.\n";
        case ECONNREFUSED: return "Error (WSAECONNREFUSED): Connection refused.\n";
        default: return "";
    }
}

bool Socket_HasNetwork() {
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) return false;
    const ScopeExit release([&] { freeifaddrs(list); });
    for (const ifaddrs* entry = list; entry; entry = entry->ifa_next) {
        const int family = entry->ifa_addr ? entry->ifa_addr->sa_family : AF_UNSPEC;
        const bool running = (entry->ifa_flags & (IFF_RUNNING | IFF_LOOPBACK)) == IFF_RUNNING;
        if (running && (family == AF_INET || family == AF_INET6)) return true;
    }
    return false;
}

}  // namespace skl

// A client's way to a connection: TCP or the WebSocket upgrade, and then the handshake.
#include <cinttypes>

#include "runtime/core/reports/console.h"
#include "runtime/net/handshake.h"
#include "runtime/net/network.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr int64_t kRetryMicroseconds = 1000;

void report_timeout(int id, const char* what, int64_t start, const char* end) {
    g_DebugConsole.Output("Socket(%d): %s timed out (start=%" PRId64 ", now=%" PRId64 ")%s\n", id, what,
                          start, Timing_GetMicroseconds(), end);
}

Progress handshake_mismatch(int id, int step) {
    g_DebugConsole.Output("Socket(%d): Handshake step %d failed (format mismatch).\n", id, step);
    return Progress::Failed;
}

}  // namespace

void zvSocket::EnterPhase(Phase phase) {
    phase_ = phase;
    phase_start_ = Timing_GetMicroseconds();
}

void zvSocket::Await(SocketState debt) {
    state = debt;
    EnterPhase(Phase::Idle);
}

bool zvSocket::HasTimedOut() const {
    return (Timing_GetMicroseconds() - phase_start_) / 1000 > g_network_connect_timeout;
}

// The servers of this process go on serving meanwhile, so that a game can connect to its own.
Progress zvSocket::WaitFor(Progress (zvSocket::*advance)()) {
    Progress progress = (this->*advance)();
    for (int attempt = 0; progress == Progress::Pending; ++attempt) {
        if (attempt > 0) Timing_Sleep(kRetryMicroseconds, false);
        Network_PollServers();
        progress = (this->*advance)();
    }
    phase_ = Phase::Idle;
    sends_wait_ = true;
    if (progress == Progress::Failed) Close();
    return progress;
}

Progress zvSocket::AdvanceTransport() {
    const Progress progress = client_ ? client_->GetConnectionState() : CheckConnected();
    if (progress == Progress::Done && client_) {
        frame_stash_.Keep(client_->Surplus());
        backlog_ = !frame_stash_.empty();
    }
    return progress == Progress::Pending && HasTimedOut() ? Progress::Failed : progress;
}

int zvSocket::ConnectTCP(const std::string& host, int port) {
    const std::optional<SocketAddress> address = Socket_ResolveAddress(host, port);
    if (!address) return kSocketError;
    remote = {address->ip_text(), port};
    if (!handle_) CreateOSSocket();
    handle_.set_no_delay();
    SetLinger();
    // The system would report a second connect, wherever to, as the success of the first.
    const bool in_use = !IsDatagram() && handle_.has_peer();
    if (in_use || !handle_.start_connect(*address)) {
        Close();
        return kSocketError;
    }
    handshake_wanted_ = false;
    EnterPhase(Phase::Tcp);
    if (g_network_async_connect || WaitFor(&zvSocket::AdvanceTransport) == Progress::Done) return 0;
    g_DebugConsole.Output(HasTimedOut() ? "Socket timeout connecting\n" : "Socket error connecting\n");
    return kSocketError;
}

bool zvSocket::StartWebSocketClient(const std::string& text, int port) {
    std::optional<WebSocketUrl> url = WebSocketUrl_Parse(text, kind_ == eSocketType_wss);
    if (!url) {
        g_DebugConsole.Output("Invalid WebSocket URL '%s'\n", text.c_str());
        return false;
    }
    if (kind_ == eSocketType_wss && !url->secure) {
        g_DebugConsole.Output(
            "Socket type is eSocketType_wss, but URL (%s) is insecure - upgrading to wss://\n", text.c_str());
        url->secure = true;
        if (url->port == kWebPort) url->port = kSecureWebPort;
    }
    if (port != 0) url->port = port;

    Close();
    state = SocketState::New;
    remote = {url->host, url->port};
    client_ = std::make_unique<WebSocketClient>(id, *url, sub_protocol);
    EnterPhase(Phase::WebSocket);
    return true;
}

int zvSocket::ConnectWrap(const std::string& url_or_host, int port, bool handshake) {
    if (IsWebSocket()) {
        if (!StartWebSocketClient(url_or_host, port)) return kSocketError;
    } else if (const int result = ConnectTCP(url_or_host, port); result != 0) {
        g_DebugConsole.Output("Socket ConnectWrap failed error:%d\n", result);
        return result;
    }
    handshake_wanted_ = handshake;
    if (g_network_async_connect) {
        g_DebugConsole.Output("ConnectWrap with g_network_async_connect setting handshake state to %d %d\n",
                              handshake, id);
        return 0;
    }
    if (IsWebSocket()) {
        g_DebugConsole.Output("Socket(%d): Waiting for synchronous connection to %s to complete...\n", id,
                              remote.ip.c_str());
        if (WaitFor(&zvSocket::AdvanceTransport) == Progress::Failed) return kSocketError;
    }
    if (handshake) {
        StartHandshake();
        if (WaitFor(&zvSocket::ProcessSKSHandshake) == Progress::Failed) return kSocketError;
    }
    g_DebugConsole.Output("Socket(%d): Synchronous connection completed\n", handle_.handle());
    return 0;
}

void zvSocket::ProcessConnecting() {
    if (!IsConnecting()) return;
    const bool in_transport = phase_ == Phase::Tcp || phase_ == Phase::WebSocket;
    const Progress progress = in_transport ? AdvanceTransport() : ProcessSKSHandshake();
    if (progress == Progress::Pending) return;
    if (in_transport && progress == Progress::Done && handshake_wanted_) return StartHandshake();
    if (in_transport && progress == Progress::Failed && HasTimedOut())
        report_timeout(id, client_ ? "WebSocket connection" : "Socket connection", phase_start_, "");

    phase_ = Phase::Idle;
    if (progress == Progress::Failed) Close();
    Network_PostNonBlockingConnectEvent(id, remote, progress == Progress::Done);
}

void zvSocket::StartHandshake() {
    EnterPhase(Phase::Greeting);
    g_DebugConsole.Output("Starting SKS handshake for socket(%d) at t=%" PRId64 "\n", id, phase_start_);
}

Progress zvSocket::ProcessSKSHandshake() {
    SendWaiting();
    const Progress progress = phase_ == Phase::Greeting ? AwaitGreeting() : AwaitReply();
    if (progress != Progress::Pending || !HasTimedOut()) return progress;
    report_timeout(id, phase_ == Phase::Greeting ? "Handshake step 1" : "Handshake step 2", phase_start_,
                   ".");
    return Progress::Failed;
}

Progress zvSocket::AwaitGreeting() {
    std::array<uint8_t, kGreeting.size()> greeting;
    const Progress progress = ReadExactly(greeting);
    if (progress == Progress::Pending) return progress;
    if (progress == Progress::Failed || as_text(greeting) != kGreeting) return handshake_mismatch(id, 1);
    SendHandshake(Handshake_Message(kAnswerWords));
    g_DebugConsole.Output("Socket(%d): Handshake step 1 completed.\n", id);
    EnterPhase(Phase::Reply);
    return Progress::Pending;
}

Progress zvSocket::AwaitReply() {
    std::array<uint8_t, kReplySize> reply;
    const Progress progress = ReadExactly(reply);
    if (progress != Progress::Done)
        return progress == Progress::Failed ? handshake_mismatch(id, 2) : progress;
    const auto words = std::bit_cast<HandshakeWords>(reply);
    if (words != kReplyWords) {
        g_DebugConsole.Output("ProcessSKSHandshakeData2 failed SIG1 %d SIG2 %d Size %d\n", words[0], words[1],
                              words[2]);
        return handshake_mismatch(id, 2);
    }
    g_DebugConsole.Output("ProcessSKSHandshakeData2 returning true %d\n", id);
    g_DebugConsole.Output("Socket(%d): Handshake completed.\n", id);
    made_handshake = true;
    return Progress::Done;
}

}  // namespace skl

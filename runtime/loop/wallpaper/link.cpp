#include "runtime/loop/wallpaper/link.h"

#include <array>

#include "runtime/base/scope.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/values/object.h"
#include "runtime/loop/wallpaper/config.h"
#include "runtime/net/network.h"
#include "runtime/platform/clock.h"
#include "runtime/storage/json.h"

namespace skl {
namespace {

constexpr const char* kHost = "localhost";
constexpr std::string_view kPing = R"({"type": "ping"})";
constexpr int64_t kKeepAliveMicroseconds = 10'000'000;
constexpr size_t kLongestMessage = 65536;

class NetworkManager {
public:
    explicit NetworkManager(int port) : port_(port) {}

    void Connect();
    int Send(std::string_view text);
    void Process();

private:
    void FailConnect(int result);
    void KeepAlive();
    void Receive();
    std::optional<std::string> NextMessage();
    static void HandleMessage(std::string_view text);

    const int port_;
    std::optional<zvSocket> socket_;
    bool connecting_ = false;
    int64_t last_keep_alive_ = 0;
    PendingBytes received_;
};

std::optional<NetworkManager> g_manager;

void NetworkManager::Connect() {
    if (socket_) return;
    socket_.emplace(eSocketType_tcp).Open();
    received_.Clear();
    connecting_ = true;
    g_DebugConsole.Output("Connecting to %s:%i...\n", kHost, port_);
    const ScopedValue at_once(g_network_async_connect, true);
    if (const int result = socket_->ConnectTCP(kHost, port_); result < 0) FailConnect(result);
}

void NetworkManager::FailConnect(int result) {
    g_DebugConsole.Output("Error connecting socket to %s:%i. Error code: %i, errno: %i!\n", kHost, port_,
                          result, Socket_LastError());
    socket_.reset();
}

int NetworkManager::Send(std::string_view text) {
    if (!socket_) return kSocketError;
    ByteWriter message;
    message.u32(static_cast<uint32_t>(text.size()));
    message.bytes(as_bytes(text));
    const int result = socket_->Write(message.data());
    if (result < 0) g_DebugConsole.Output("Error sending packet. Error code: %i!\n", result);
    return result;
}

void NetworkManager::Process() {
    KeepAlive();
    if (socket_ && connecting_) {
        const Progress progress = socket_->CheckConnected();
        connecting_ = progress == Progress::Pending;
        if (progress == Progress::Failed) FailConnect(kSocketError);
    }
    if (socket_ && !connecting_) Receive();
    while (const std::optional<std::string> text = NextMessage()) {
        g_DebugConsole.Output("NetworkManager::Process, processing message of %zu bytes: %s.\n", text->size(),
                              text->c_str());
        HandleMessage(*text);
    }
}

void NetworkManager::KeepAlive() {
    const int64_t now = Timing_GetMicroseconds();
    if (now - last_keep_alive_ < kKeepAliveMicroseconds) return;
    last_keep_alive_ = now;
    Connect();
    if (Send(kPing) < 0) socket_.reset();
}

void NetworkManager::Receive() {
    socket_->SendWaiting();
    std::array<uint8_t, kLongestMessage> room;
    const int count = socket_->Read(room);
    if (count == ByteStream::kEnded) socket_.reset();
    if (count <= 0) return;
    g_DebugConsole.Output("NetworkManager::Process, read %i bytes.\n", count);
    received_.Keep(ByteView(room).first(count));
}

std::optional<std::string> NetworkManager::NextMessage() {
    ByteReader reader(received_.bytes());
    if (reader.remaining() < sizeof(uint32_t)) return std::nullopt;
    const size_t size = reader.u32();
    if (size > kLongestMessage) {
        g_DebugConsole.Output("NetworkManager::Process, message of %zu bytes is too long, closing.\n", size);
        socket_.reset();
        received_.Clear();
        return std::nullopt;
    }
    if (reader.remaining() < size) return std::nullopt;
    return std::string(as_text(received_.Take(reader.position() + size).last(size)));
}

void NetworkManager::HandleMessage(std::string_view text) {
    const std::optional<RValue> message = Json_ParseToValue(text);
    if (!message) return g_DebugConsole.Output("JSON parse error of packet.\n");
    if (!message->object()) return g_DebugConsole.Output("Unsupported structure of packet.\n");
    const RValue type = message->object()->GetMember("type"), value = message->object()->GetMember("value");
    if (!type.is_string()) return;

    const bool connected = type.text() == "connected";
    if ((connected || type.text() == "config_update") && !value.is_unset())
        WallpaperConfig_ApplyUpdate(value);
    if (type.text() == "config_reset") WallpaperConfig_Reset();
    if (connected) {
        WallpaperConfig_SendDefinition();
        WallpaperConfig_SendConfig();
    }
}

}  // namespace

void Wallpaper_Start(int port) {
    if (!g_manager) g_manager.emplace(port);
    g_manager->Connect();
}

void Wallpaper_Stop() { g_manager.reset(); }

void Wallpaper_Process() {
    if (g_manager) g_manager->Process();
}

void Wallpaper_Send(std::string_view text) {
    if (g_manager) g_manager->Send(text);
}

}  // namespace skl

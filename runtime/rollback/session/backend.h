// A back end gathers the players' inputs, and decides when the game starts and when it is rolled back.
#pragma once

#include <array>
#include <string_view>

#include "runtime/rollback/session/listener.h"

namespace skl {

inline constexpr size_t kMostInputBytes = 30;
inline constexpr size_t kMostMessageBytes = 800;

enum class SessionResult : int {
    Ok = 0,
    NoBackend = 1,
    NoSuchPlayer = 3,
    Unsupported = 5,
    NotRunning = 6,
    NotAllowed = 11,
    TooLong = 14,
};

struct RollbackPlayer {
    bool remote = false;
    int number = 1;  // counted from 1, where handles and events count from 0
};

// One player's input for one frame.
struct GameInput {
    void merge(ByteView more);
    // Gives what is left of `out`.
    std::span<uint8_t> copy_to(std::span<uint8_t> out, size_t size) const;

    std::array<uint8_t, kMostInputBytes> bits{};
};

class Backend {
public:
    using enum SessionResult;

    virtual ~Backend() = default;

    virtual SessionResult Poll() { return Ok; }
    virtual SessionResult RegisterPlayer(const RollbackPlayer& player, int& handle) = 0;
    virtual SessionResult SubmitLocalInput(int handle, ByteView bits) = 0;
    // Those of all players, one after the other.
    virtual SessionResult ReadFrameInputs(std::span<uint8_t> out, int& disconnect_flags) = 0;
    virtual SessionResult EndFrame() { return Ok; }

    virtual SessionResult SetInputDelay(int /*frames*/) { return Unsupported; }
    virtual SessionResult SetExtraLatency(int /*frames*/) { return Unsupported; }
    virtual SessionResult SetRandomInput(bool /*on*/) { return Unsupported; }
    // The running frame does something that cannot be rolled back.
    virtual SessionResult MarkSyncFrame() { return Unsupported; }
    virtual SessionResult RequestStart() { return Unsupported; }
    virtual SessionResult SendChat(std::string_view /*text*/, int /*recipient*/) { return Unsupported; }
    virtual SessionResult SetPlayerPrefs(ByteView /*data*/) { return Unsupported; }
    virtual SessionResult SetPlayerPrefsFor(ByteView /*data*/, int /*player*/) { return Unsupported; }
    virtual int GetConfirmedFrame() const { return -1; }
};

// With either of these a game waits for RequestStart.
struct StartRules {
    bool manual_start = false;
    bool use_prefs = false;
};

// What the back ends share whose players all sit at this machine: the wait for the start, and the messages.
class LocalBackend : public Backend {
public:
    LocalBackend(SessionListener& listener, int player_count, StartRules rules)
        : listener_(listener), current_(player_count), rules_(rules) {}

    SessionResult Poll() override;
    SessionResult RegisterPlayer(const RollbackPlayer& player, int& handle) override;
    SessionResult SubmitLocalInput(int handle, ByteView bits) override;
    SessionResult RequestStart() override;
    SessionResult SendChat(std::string_view text, int recipient) override;
    SessionResult SetPlayerPrefs(ByteView data) override { return AnnouncePrefs(data, 0); }

protected:
    SessionResult AnnouncePrefs(ByteView data, int player);

    SessionListener& listener_;
    std::vector<GameInput> current_;  // gathered for the coming frame

private:
    StartRules rules_;
    bool running_ = false;
    bool prefs_set_ = false;
    bool start_requested_ = false;
};

// One player, and no rolling back.
class SinglePlayerBackend final : public LocalBackend {
public:
    SinglePlayerBackend(SessionListener& listener, StartRules rules) : LocalBackend(listener, 1, rules) {}

    SessionResult SubmitLocalInput(int, ByteView bits) override {
        return LocalBackend::SubmitLocalInput(0, bits);
    }
    SessionResult ReadFrameInputs(std::span<uint8_t> out, int& disconnect_flags) override;
    SessionResult EndFrame() override;
    SessionResult MarkSyncFrame() override { return Ok; }
    int GetConfirmedFrame() const override { return frame_; }

private:
    int frame_ = -1;
};

}  // namespace skl

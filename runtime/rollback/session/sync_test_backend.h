// The back end that proves a game deterministic: it runs every frame a second time, from the state that it
// saved before, and reports when the two results differ.
#pragma once

#include <random>

#include "runtime/rollback/session/backend.h"
#include "runtime/rollback/session/sync.h"

namespace skl {

class SyncTestBackend final : public LocalBackend {
public:
    SyncTestBackend(SessionListener& listener, int player_count, size_t input_size, StartRules rules);

    SessionResult ReadFrameInputs(std::span<uint8_t> out, int& disconnect_flags) override;
    SessionResult EndFrame() override;
    SessionResult SetRandomInput(bool on) override;
    SessionResult MarkSyncFrame() override;
    SessionResult SetPlayerPrefsFor(ByteView data, int player) override {
        return AnnouncePrefs(data, player);
    }
    int GetConfirmedFrame() const override;

private:
    void Verify(const SavedFrame& original);

    Sync sync_;
    size_t input_size_;
    std::vector<GameInput> last_;  // handed out for the running frame, and again for its second run
    int last_verified_ = 0;
    int sync_mark_ = -1;
    bool rolling_back_ = false;
    bool random_input_ = true;  // for every player but the first
    std::mt19937 random_;       // with its default seed, so that a failed test can be repeated
};

}  // namespace skl

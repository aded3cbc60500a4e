// The game's handle on its back end. backend.h says what the operations do.
#pragma once

#include <memory>

#include "runtime/rollback/session/sync_test_backend.h"

namespace skl {

class RollbackSession {
public:
    SessionResult StartSinglePlayer(SessionListener& listener, StartRules rules) {
        backend_ = std::make_unique<SinglePlayerBackend>(listener, rules);
        return SessionResult::Ok;
    }
    SessionResult StartSyncTest(SessionListener& listener, int player_count, size_t input_size,
                                StartRules rules) {
        backend_ = std::make_unique<SyncTestBackend>(listener, player_count, input_size, rules);
        return SessionResult::Ok;
    }

    SessionResult Poll() { return Forward(&Backend::Poll); }
    SessionResult RegisterPlayer(const RollbackPlayer& player, int& handle) {
        return Forward(&Backend::RegisterPlayer, player, handle);
    }
    SessionResult SubmitLocalInput(int handle, ByteView bits) {
        return Forward(&Backend::SubmitLocalInput, handle, bits);
    }
    SessionResult ReadFrameInputs(std::span<uint8_t> out, int& disconnect_flags) {
        return Forward(&Backend::ReadFrameInputs, out, disconnect_flags);
    }
    SessionResult EndFrame() { return Forward(&Backend::EndFrame); }
    SessionResult SetInputDelay(int frames) { return Forward(&Backend::SetInputDelay, frames); }
    SessionResult SetExtraLatency(int frames) { return Forward(&Backend::SetExtraLatency, frames); }
    SessionResult SetRandomInput(bool on) { return Forward(&Backend::SetRandomInput, on); }
    SessionResult MarkSyncFrame() { return Forward(&Backend::MarkSyncFrame); }
    SessionResult RequestStart() { return Forward(&Backend::RequestStart); }
    SessionResult SendChat(std::string_view text, int recipient) {
        return Forward(&Backend::SendChat, text, recipient);
    }
    SessionResult SetPlayerPrefs(ByteView data) { return Forward(&Backend::SetPlayerPrefs, data); }
    SessionResult SetPlayerPrefsFor(ByteView data, int player) {
        return Forward(&Backend::SetPlayerPrefsFor, data, player);
    }
    int GetConfirmedFrame() const { return backend_ ? backend_->GetConfirmedFrame() : -1; }

private:
    SessionResult Forward(auto operation, auto&... arguments) {
        return backend_ ? (*backend_.*operation)(arguments...) : SessionResult::NoBackend;
    }

    std::unique_ptr<Backend> backend_;
};

}  // namespace skl

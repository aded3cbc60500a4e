#include "runtime/rollback/session/sync_test_backend.h"

#include <algorithm>
#include <cstdio>

#include "runtime/base/scope.h"
#include "runtime/base/text.h"
#include "runtime/platform/process.h"

namespace skl {
namespace {

void report_mismatch(const std::string& text) {
    std::fprintf(stderr, "%s\n", text.c_str());
    Process_BreakIfTraced();
}

}  // namespace

SyncTestBackend::SyncTestBackend(SessionListener& listener, int player_count, size_t input_size,
                                 StartRules rules)
    : LocalBackend(listener, player_count, rules),
      input_size_(std::min(input_size, kMostInputBytes)),
      last_(player_count) {
    sync_.Configure(listener);
}

SessionResult SyncTestBackend::ReadFrameInputs(std::span<uint8_t> out, int& disconnect_flags) {
    if (!rolling_back_) {
        if (sync_.FrameCount() == 0) sync_.SaveFrame();
        for (size_t player = 1; random_input_ && player < current_.size(); ++player) {
            std::generate_n(current_[player].bits.begin(), input_size_,
                            [&] { return static_cast<uint8_t>(random_()); });
        }
        last_ = current_;
    }
    for (const GameInput& input : last_) out = input.copy_to(out, input_size_);
    disconnect_flags = 0;
    return Ok;
}

SessionResult SyncTestBackend::EndFrame() {
    const int ended = sync_.FrameCount();
    sync_.NextFrame();
    std::ranges::fill(current_, GameInput{});
    if (rolling_back_) return Ok;

    const int saved = sync_.FrameCount();
    const bool marked = ended == sync_mark_ || ended == sync_mark_ + 1;
    // A copy, because the second run saves into the same slot.
    if (!marked) Verify(SavedFrame(sync_.LastSaved()));
    last_verified_ = saved;
    return Ok;
}

void SyncTestBackend::Verify(const SavedFrame& original) {
    if (original.frame <= last_verified_) return;
    sync_.RestoreFrame(last_verified_);
    const ScopedValue rolling_back(rolling_back_, true);
    if (!listener_.AdvanceFrame()) return;

    if (original.frame != sync_.FrameCount()) {
        report_mismatch(format("Frame number %d does not match saved frame number %d", original.frame,
                               sync_.FrameCount()));
    }
    const SavedFrame& replayed = sync_.LastSaved();
    if (replayed.checksum == original.checksum) return;
    listener_.LogState("state-original.log", original.state);
    listener_.LogState("state-rollback.log", replayed.state);
    listener_.CompareStates(original.state, replayed.state);
    report_mismatch(format("Checksum for frame %d does not match saved (%u != %u)", original.frame,
                           replayed.checksum, original.checksum));
}

SessionResult SyncTestBackend::SetRandomInput(bool on) {
    random_input_ = on;
    return Ok;
}

SessionResult SyncTestBackend::MarkSyncFrame() {
    sync_mark_ = sync_.FrameCount();
    return Ok;
}

int SyncTestBackend::GetConfirmedFrame() const {
    return std::max(0, sync_.FrameCount() - (rolling_back_ ? 0 : 1));
}

}  // namespace skl

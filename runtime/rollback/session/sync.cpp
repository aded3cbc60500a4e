#include "runtime/rollback/session/sync.h"

#include <algorithm>

#include "runtime/rollback/session/diagnostics.h"

namespace skl {
namespace {

constexpr size_t kWordsPerBlock = 360;

// The sums are signed, but held unsigned because the second can overflow within a block.
uint32_t fold(uint32_t sum) { return (sum & 0xFFFF) + (static_cast<int32_t>(sum) >> 16); }

void log_frame(const char* action, const SavedFrame& slot) {
    Tolv_Log("=== %s frame info %d (size: %zu  checksum: %08x).\n", action, slot.frame, slot.state.size(),
             slot.checksum);
}

}  // namespace

void Sync::Configure(SessionListener& listener) {
    listener_ = &listener;
    frame_count_ = 0;
}

void Sync::NextFrame() {
    ++frame_count_;
    SaveFrame();
}

void Sync::SaveFrame() {
    SavedFrame& slot = SlotOf(frame_count_);
    slot = {};
    slot.frame = frame_count_;
    listener_->SaveState(slot.state, slot.ids);
    slot.checksum = Tolv_StateChecksum(slot.state);
    log_frame("Saved", slot);
    head_ = frame_count_;
}

void Sync::RestoreFrame(int frame) {
    const SavedFrame& slot = SlotOf(frame);
    if (slot.frame != frame) Tolv_AssertFailed("state->frame == frame", __FILE__, __LINE__);
    log_frame("Loading", slot);
    if (slot.state.empty()) Tolv_AssertFailed("state->state && state->state_size", __FILE__, __LINE__);
    listener_->LoadState(slot.state, slot.ids);
    frame_count_ = head_ = frame;
}

uint32_t Tolv_StateChecksum(ByteView state) {
    uint32_t sum1 = 0xFFFF, sum2 = 0xFFFF;
    while (state.size() >= 2) {
        const size_t block = 2 * std::min(state.size() / 2, kWordsPerBlock);
        for (size_t i = 0; i < block; i += 2) {
            sum1 += static_cast<int16_t>(state[i] | state[i + 1] << 8);
            sum2 += sum1;
        }
        sum1 = fold(sum1);
        sum2 = fold(sum2);
        state = state.subspan(block);
    }
    if (!state.empty()) {
        sum1 += state[0];
        sum2 += sum1;
    }
    return fold(sum2) << 16 | fold(sum1);
}

}  // namespace skl

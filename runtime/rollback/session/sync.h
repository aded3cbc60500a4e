// The ring of the game's most recent states, to which it can be put back.
#pragma once

#include <array>

#include "runtime/rollback/session/listener.h"

namespace skl {

inline constexpr int kSavedFrameCount = 22;

struct SavedFrame {
    Bytes state;
    IdentityList ids;
    int frame = 0;
    uint32_t checksum = 0;
};

class Sync {
public:
    void Configure(SessionListener& listener);

    // Counts a frame and saves it.
    void NextFrame();
    void SaveFrame();
    // A frame that the ring does not hold is a failed assertion.
    void RestoreFrame(int frame);

    const SavedFrame& LastSaved() { return SlotOf(head_); }
    int FrameCount() const { return frame_count_; }

private:
    SavedFrame& SlotOf(int frame) { return saved_[static_cast<unsigned>(frame) % kSavedFrameCount]; }

    SessionListener* listener_ = nullptr;
    std::array<SavedFrame, kSavedFrameCount> saved_;
    int head_ = -1;
    int frame_count_ = 0;
};

// Fletcher-32, but over signed words.
uint32_t Tolv_StateChecksum(ByteView state);

}  // namespace skl

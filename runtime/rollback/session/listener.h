// What a session asks of the game that it runs.
#pragma once

#include <optional>

#include "runtime/base/bytes.h"

namespace skl {

// A count, then the ids of the instances that a saved state holds, in the order of their records.
using IdentityList = std::vector<int32_t>;

struct RollbackEvent {
    enum Code : int { kRunning = 1003, kChat = 1013, kPreferences = 1014 };

    Code code;
    int player = 0;
    int recipient = 0;  // of a chat message; -1 for everyone
    ByteView data = {};
};

class SessionListener {
public:
    virtual ~SessionListener() = default;

    virtual bool SaveState(Bytes& state, IdentityList& ids) = 0;
    virtual bool LoadState(ByteView state, const IdentityList& ids) = 0;
    virtual std::optional<Bytes> CompressState(ByteView state) = 0;
    virtual std::optional<Bytes> DecompressState(ByteView compressed) = 0;

    // For a frame that came out differently the second time.
    virtual bool LogState(const char* name, ByteView state) = 0;
    virtual bool CompareStates(ByteView saved, ByteView replayed) = 0;

    // Runs one frame of the game, which takes its inputs from the session and ends by telling it so.
    virtual bool AdvanceFrame() = 0;
    virtual bool OnEvent(const RollbackEvent& event) = 0;
    virtual bool AllAvatarsReady() = 0;
};

}  // namespace skl

// The game's side of a session: its whole state as bytes, and the session's events as those of scripts.
#pragma once

#include "runtime/core/values/object.h"
#include "runtime/rollback/session/listener.h"

namespace skl {

// The frame, the managed instances, the last inputs and the generator that is in use.
bool Rollback_SaveState(Bytes& state, IdentityList& ids);
// A damaged state is a script error, and leaves the room partly restored.
bool Rollback_LoadState(ByteView state, const IdentityList& ids);
void Rollback_PrintStateSummary(ByteView state);

bool Rollback_OnEvent(const RollbackEvent& event);

// A new struct for rollback_event_param.
ZVObjectBase& Rollback_EventStruct();
// One of the Other events, for every instance.
void Rollback_PerformEvent(int subtype, int event_id, ZVObjectBase& parameters);

namespace Rollback {

class SKSessionListener final : public SessionListener {
public:
    bool SaveState(Bytes& state, IdentityList& ids) override { return Rollback_SaveState(state, ids); }
    bool LoadState(ByteView state, const IdentityList& ids) override {
        return Rollback_LoadState(state, ids);
    }
    std::optional<Bytes> CompressState(ByteView state) override;
    std::optional<Bytes> DecompressState(ByteView compressed) override;
    bool LogState(const char* name, ByteView state) override;
    bool CompareStates(ByteView saved, ByteView replayed) override;
    bool AdvanceFrame() override;
    bool OnEvent(const RollbackEvent& event) override { return Rollback_OnEvent(event); }
    bool AllAvatarsReady() override;
};

}  // namespace Rollback
}  // namespace skl

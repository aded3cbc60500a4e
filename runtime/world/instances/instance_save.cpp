// An instance's record in a saved game.
#include "runtime/storage/buffer/saved_fields.h"
#include "runtime/storage/buffer/value_record.h"
#include "runtime/world/instances/instance_fields.h"

namespace skl {

// One list of fields for both directions, so that they cannot drift apart.
template <typename Transfer>
void CInstance::TransferSavedFields(Transfer transfer) {
    const auto field = [&](const char*, auto& value) { transfer(value); };
    Instance_VisitSprite(field, *this);
    Instance_VisitPose(field, *this);

    bool persistent = HasFlag(InstanceFlag::kPersistent);
    transfer(persistent);
    SetFlag(InstanceFlag::kPersistent, persistent);
    for (int& alarm : timer) transfer(alarm);

    bool has_path_record = pPath != nullptr;
    transfer(has_path_record);
    if (has_path_record) {
        MutablePathState();
        Instance_VisitPath(field, *this);
    }
    transfer(i_layer);
}

void CInstance::SaveToBuffer(IBuffer& buffer) {
    Box();
    buffer.WriteInt32(i_id);
    buffer.WriteUInt32(m_Instflags);
    buffer.WriteInt32(i_objectindex);
    TransferSavedFields(SavedFieldWriter{buffer});
    Variable_WriteMembersToBuffer(buffer, *this);
}

void CInstance::LoadFromBuffer(IBuffer& buffer, bool add_to_object_lists) {
    i_id = buffer.ReadInt32();
    const uint32_t flags = buffer.ReadUInt32();
    SetObjectIndex(buffer.ReadInt32(), add_to_object_lists);
    TakeFlags(flags);
    i_lastImageNumber = -1;
    TransferSavedFields(SavedFieldReader{buffer});
    if (pPath) {
        SetPathPosition(pPath->i_pathposition);
        SetPathPositionPrevious(pPath->i_pathpositionprevious);
    }
    Variable_ReadMembersFromBuffer(buffer, *this);
}

}  // namespace skl

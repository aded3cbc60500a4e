// An instance's record in a saved game.
#include "runtime/storage/buffer/saved_fields.h"
#include "runtime/storage/buffer/value_record.h"
#include "runtime/world/instances/instance.h"

namespace skl {

// One list of fields for both directions, so that they cannot drift apart.
template <typename Transfer>
void CInstance::TransferSavedFields(Transfer transfer) {
    const auto fields = [&](auto&... values) { (transfer(values), ...); };
    fields(i_spriteindex, i_imageindex, i_imagespeed, i_imagescalex, i_imagescaley, i_imageangle,
           i_imagealpha, i_imageblend, i_maskindex, i_depth);
    for (const auto field : kMotionFields) transfer(this->*field);
    fields(i_bbox.left, i_bbox.right, i_bbox.top, i_bbox.bottom);

    bool persistent = HasFlag(InstanceFlag::kPersistent);
    transfer(persistent);
    SetFlag(InstanceFlag::kPersistent, persistent);
    for (int& alarm : timer) transfer(alarm);

    bool has_path_record = pPath != nullptr;
    transfer(has_path_record);
    if (has_path_record) {
        PathAndTimeline& state = MutablePathState();
        fields(state.i_pathindex, state.i_pathposition, state.i_pathpositionprevious, state.i_pathspeed,
               state.i_pathscale, state.i_pathorientation, state.i_pathend, state.i_pathxstart,
               state.i_pathystart, state.i_timelineindex, state.i_timelineprevposition,
               state.i_timelineposition, state.i_timelinespeed);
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

#include "runtime/sequences/model/sequence_chunk.h"

#include "runtime/core/calls/call.h"
#include "runtime/sequences/model/track_records.h"
#include "runtime/sequences/record_count.h"

namespace skl {
namespace {

// An event that rounding has left just short of the end belongs to the end.
constexpr float kEndTolerance = 0.0002f;

void read_events(CKeyFrameStore& store, TrackType type, float length, DataReader& record) {
    for (int left = Record_ReadCount(record); left > 0; --left) {
        Keyframe& keyframe = Keyframe_Read(record, type);
        keyframe.length = 0;
        if (keyframe.frame < length && keyframe.frame > length - kEndTolerance) keyframe.frame = length;
        store.AddKeyframe(keyframe);
    }
}

void read_event_functions(CSequence& sequence, DataReader& record) {
    for (int left = Record_ReadCount(record); left > 0; --left) {
        const SequenceEvent event{record.i32()};
        const int function = Code_Function_IdOfName(record.text());
        if (function >= 0 && event >= SequenceEvent::Create && event < SequenceEvent::BroadcastMessage)
            sequence.eventFunctions[event] = function;
    }
}

void bind_functions(CSequence& sequence) {
    for (const auto& [event, function] : sequence.eventFunctions)
        sequence.SetMember(kSequenceEventMembers[static_cast<int>(event)], Method_Create(function, nullptr));
    for (const Keyframe* keyframe : sequence.momentKeyframes->keyframes) {
        auto* key = keyframe->FirstKey<CMomentEventKey>();
        const int function = key ? Code_Function_IdOfName(std::exchange(key->eventName, {})) : -1;
        if (function >= 0) key->SetMember(CMomentEventKey::kFunctionMember, Method_Create(function, nullptr));
    }
}

}  // namespace

void Sequence_LoadChunk(Chunk chunk) {
    chunk.body.skip(sizeof(uint32_t));
    for (int left = Record_ReadCount(chunk.body); left > 0; --left) {
        CSequence& sequence = *Sequence_Create();
        sequence.fromDataFile = true;
        if (const std::optional<DataReader> record = chunk.body.optional_record())
            Sequence_ReadRecord(sequence, *record);
    }
}

void Sequence_ReadRecord(CSequence& sequence, DataReader record) {
    sequence.name = record.text();
    sequence.loopmode = LoopMode{record.i32()};
    sequence.playbackSpeed = record.f32();
    sequence.playbackSpeedType = PlaybackSpeedType{record.i32()};
    sequence.length = record.f32();
    sequence.xorigin = static_cast<float>(record.i32());
    sequence.yorigin = static_cast<float>(record.i32());
    sequence.volume = record.f32();
    read_events(*sequence.messageEventKeyframes, TrackType::Message, sequence.length, record);
    SequenceTrack_ReadList(sequence, Record_ReadCount(record), record);
    read_event_functions(sequence, record);
    read_events(*sequence.momentKeyframes, TrackType::Moment, sequence.length, record);
}

void Sequence_Prepare() {
    for (int index = 0; Sequence_Exists(index); ++index) bind_functions(*Sequence_Get(index));
}

}  // namespace skl

#include "runtime/sequences/playback/saved_playback.h"

#include "runtime/base/scope.h"
#include "runtime/sequences/playback/elements.h"
#include "runtime/sequences/playback/evaluation.h"
#include "runtime/sequences/playback/track_instances.h"
#include "runtime/storage/buffer/saved_fields.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

void transfer(auto fields, CSequenceInstance& i) {
    fields(i.sequence, i.headPosition, i.lastHeadPosition, i.headDirection, i.speedScale, i.volume, i.paused,
           i.finished, i.started, i.advanced, i.wrapped, i.startsAgain, i.destroyPerformed);
}

void transfer(auto fields, TrackInstance& entry) {
    fields(entry.object, entry.instance_id, entry.created, entry.placed);
}

// Paths consist of serial numbers, which differ from process to process, so the keys are counted.
std::vector<KeyWithPath<CInstanceTrackKey>> instance_keys(const CSequenceInstance& owner) {
    const CSequence* sequence = Sequence_Get(owner.sequence);
    return sequence ? Sequence_ListKeys<CInstanceTrackKey>(*sequence)
                    : std::vector<KeyWithPath<CInstanceTrackKey>>{};
}

void write_track_instances(SavedFieldWriter fields, CSequenceInstance& owner) {
    const auto keys = instance_keys(owner);
    fields(static_cast<int>(keys.size()));
    for (const auto& [key, path] : keys) {
        const auto found = owner.trackInstances.find(path);
        fields(found != owner.trackInstances.end());
        if (found == owner.trackInstances.end()) continue;
        transfer(fields, found->second);
        const CInstance* instance = Instance_FindById(found->second.instance_id);
        fields(instance ? instance->m_Instflags & InstanceFlag::kHeldBySequence : 0);
    }
}

// Without their key they stay in the room as ordinary instances.
void read_track_instances(SavedFieldReader fields, CSequenceInstance& owner) {
    const auto keys = instance_keys(owner);
    const int count = fields.buffer.ReadCount();
    for (int i = 0; i < count; ++i) {
        if (!fields.buffer.ReadFlag()) continue;
        TrackInstance entry;
        uint32_t held = 0;
        transfer(fields, entry);
        fields(held);
        if (i >= std::ssize(keys)) continue;
        owner.trackInstances[keys[i].path] = entry;
        CInstance* instance = Instance_FindById(entry.instance_id);
        if (!instance) continue;
        instance->SetFlag(held & InstanceFlag::kHeldBySequence);
        if (instance->HasFlag(InstanceFlag::kInSequence)) instance->m_pOwner = &owner;
    }
}

// One that rests is not evaluated again before it is drawn.
void show_again(const SequenceElement& element, CSequenceInstance& instance, const CSequence& sequence) {
    const ScopedValue standing(instance.lastHeadPosition, instance.headPosition);
    const ScopedValue resting(instance.advanced, false);
    Sequence_EvaluateTracks(element, sequence, instance);
}

}  // namespace

void Sequence_SerialisePlayback(IBuffer& out, CRoom& room) {
    std::vector<CSequenceInstance*> playing;
    Room_ForEachSequenceElement(room, [&](SequenceElement& element) {
        if (CSequenceInstance* instance = SequenceInstance_OfElement(element)) playing.push_back(instance);
    });
    const SavedFieldWriter fields{out};
    fields(static_cast<int>(playing.size()));
    for (CSequenceInstance* instance : playing) {
        fields(instance->elementID);
        transfer(fields, *instance);
        write_track_instances(fields, *instance);
    }
}

void Sequence_DeserialisePlayback(IBuffer& in, CRoom& room) {
    for (int count = in.ReadCount(); count > 0; --count) {
        LayerElement* found = Layer_FindElementById(room, in.ReadInt32());
        auto* element = found ? found->As<SequenceElement>() : nullptr;
        if (!element || element->activated) throw ReadError("a sequence has no place in its room");
        SequenceElement_CreateInstance(*element);
        element->activated = true;
        room.AddSequenceElement(element->id);

        CSequenceInstance& instance = *SequenceInstance_Get(element->instance_id);
        transfer(SavedFieldReader{in}, instance);
        const CSequence* sequence = Sequence_Get(instance.sequence);
        if (sequence) show_again(*element, instance, *sequence);
        if (sequence && instance.started) SequenceInstance_CreateAudioEmitters(instance, *sequence);
        read_track_instances(SavedFieldReader{in}, instance);
    }
}

}  // namespace skl

#include "runtime/sequences/playback/elements.h"

#include "runtime/particles/system.h"
#include "runtime/sequences/playback/evaluation.h"
#include "runtime/sequences/playback/events.h"
#include "runtime/sequences/playback/track_instances.h"
#include "runtime/sequences/record_count.h"
#include "runtime/world/time/game_speed.h"

namespace skl {
namespace {

void start(CSequenceInstance& instance, int layer_id) {
    const CSequence* sequence = Sequence_Get(instance.sequence);
    if (!sequence) return;
    SequenceInstance_CreateTrackInstances(instance, *sequence, layer_id);
    if (instance.Exists()) SequenceInstance_CreateAudioEmitters(instance, *sequence);
}

void finish(CSequenceInstance& instance) {
    SequenceInstance_DetachInstances(instance);
    for (auto& [path, state] : instance.audioStates) state.StopSound();
}

// The particles of a sequence that has finished do not stand still in the air.
void live_on(const CSequenceInstance& instance) {
    for (const auto& [track, particles] : instance.particleSystems) ParticleSystem_Update(particles.system);
}

}  // namespace

void Room_CreateSequenceLayer(CRoom& room, DataReader& list) {
    const int count = Record_ReadCount(list);
    if (count == 0) return;
    RoomLayer& layer = Layer_Create(room, 0, "Sequence");
    Layer_SetHighestRoomDataId(layer.id);
    for (int i = 0; i < count; ++i) {
        auto element = std::make_unique<SequenceElement>();
        element->sequence = list.i32();
        if (Sequence_Exists(element->sequence)) Layer_AddElement(room, layer, std::move(element), false);
    }
}

void SequenceElement_CreateInstance(SequenceElement& element) {
    CSequenceInstance& instance = *SequenceInstance_Create();
    instance.sequence = element.sequence;
    instance.elementID = element.id;
    instance.headPosition = element.headPos;
    if (Sequence_Exists(element.sequence)) instance.speedScale = element.speedScale;
    element.instance_id = instance.index;
}

void SequenceElement_PerformCreateEvent(int instance_id) {
    Sequence_PerformEvent(*SequenceInstance_Get(instance_id), SequenceEvent::Create);
}

void SequenceElement_FreeInstance(int instance_id, bool events) {
    CSequenceInstance* instance = SequenceInstance_Get(instance_id);
    if (!instance) return;
    instance->destroyPerformed = true;  // too late for that
    if (events) {
        Sequence_PerformEvent(*instance, SequenceEvent::CleanUp);
    } else {
        for (auto& [path, entry] : instance->trackInstances) entry.created = false;
    }
    SequenceManager_DestroyInstance(*instance);
}

void SequenceElement_Destroy(CRoom& room, int element_id) {
    const LayerElement* element = Layer_FindElementById(room, element_id);
    const auto* sequence = element ? element->As<SequenceElement>() : nullptr;
    CSequenceInstance* instance = sequence ? SequenceInstance_OfElement(*sequence) : nullptr;
    if (instance && !std::exchange(instance->destroyPerformed, true))
        Sequence_PerformEvent(*instance, SequenceEvent::Destroy);
    Layer_DestroyElementById(room, element_id, true, false);
}

Matrix SequenceElement_GetPlacement(const SequenceElement& element, const CSequence& sequence) {
    return Sequence_BuildPlacement({sequence.xorigin, sequence.yorigin}, {element.xscale, element.yscale},
                                   element.angle,
                                   {element.x + element.layer->x, element.y + element.layer->y});
}

void SequenceInstance_Update(SequenceElement& element, bool only_if_changed) {
    CSequenceInstance* found = SequenceInstance_OfElement(element);
    if (!found) return;
    CSequenceInstance& instance = *found;
    const bool resting = instance.finished || (instance.paused && instance.started);
    if (instance.finished && !instance.paused && !only_if_changed) live_on(instance);
    if (element.changeFlags == 0 && (only_if_changed || resting)) return;
    if (!std::exchange(instance.started, true)) start(instance, element.layer->id);
    const CSequence* sequence = instance.Exists() ? Sequence_Get(instance.sequence) : nullptr;
    if (!sequence) return;

    const double fps = GameSpeed_GetFPS();
    instance.advanced = !only_if_changed && instance.IsPlaying();
    instance.lastHeadPosition = instance.headPosition;
    if (instance.advanced)
        instance.headPosition += instance.speedScale * instance.headDirection * sequence->GetStep(fps);
    const LoopResult loop = Sequence_ApplyLoopMode(*sequence, instance.headPosition, instance.headDirection);
    instance.wrapped = loop.wrapped;
    instance.startsAgain |= (loop.wrapped || instance.finished) && !loop.finished;

    Sequence_EvaluateTracks(element, *sequence, instance);
    if (instance.advanced) {
        instance.startsAgain = false;
        SequenceInstance_QueueEvents(instance, *sequence, fps);
    }
    if (loop.finished) finish(instance);
    instance.finished = loop.finished;
    element.changeFlags = 0;
}

void SequenceManager_Step(CRoom& room) {
    Room_ForEachSequenceElement(room,
                                [](SequenceElement& element) { SequenceInstance_Update(element, false); });
    Sequence_DispatchEvents();
}

void Sequence_FreeAllAssets() {
    Sequence_ClearEventQueues();
    SequenceInstance_ForgetAll();
    Sequence_DestroyAll();
    AnimCurve_FreeAll();
    SequenceTrack_ResetIds();
}

}  // namespace skl

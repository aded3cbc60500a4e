#include "runtime/sequences/playback/sequence_instance.h"

#include "runtime/audio/emitters.h"
#include "runtime/particles/system.h"
#include "runtime/sequences/playback/track_instances.h"
#include "runtime/sequences/properties/classes.h"
#include "runtime/sequences/rooted_table.h"
#include "runtime/world/layers/layer_element.h"

namespace skl {
namespace {

RootedTable<CSequenceInstance> g_instances;

}  // namespace

void TrackAudioState::StopSound() {
    if (sound != -1) Audio_StopSound(std::exchange(sound, -1));
}

CSequenceInstance::CSequenceInstance()
    : CSequenceBaseClass(SequenceObjectKind::kInstance, kSequenceInstanceClass) {}

void CSequenceInstance::SetHeadDirection(float direction) {
    if (direction > 0) headDirection = 1;
    if (direction < 0) headDirection = -1;
}

void CSequenceInstance::PreRelease() { g_instances.remove(*this); }

CSequenceInstance* SequenceInstance_Create() { return g_instances.create(); }
CSequenceInstance* SequenceInstance_Get(int index) { return g_instances.get(index); }

// An element that is no longer activated still holds the index, which another may have by now.
CSequenceInstance* SequenceInstance_OfElement(const SequenceElement& element) {
    CSequenceInstance* instance = g_instances.get(element.instance_id);
    return instance && instance->elementID == element.id ? instance : nullptr;
}

void SequenceManager_DestroyInstance(CSequenceInstance& instance) {
    g_instances.remove(instance);
    for (const auto& [path, state] : std::exchange(instance.audioStates, {})) {
        if (Audio_EmitterExists(state.emitter)) Audio_EmitterFree(state.emitter);
    }
    for (const auto& [track, particles] : std::exchange(instance.particleSystems, {}))
        ParticleSystem_Destroy(particles.system);
    SequenceInstance_ReleaseTrackInstances(instance);
}

void SequenceInstance_ForgetAll() { g_instances.clear(); }

void SequenceInstance_CreateAudioEmitters(CSequenceInstance& instance, const CSequence& sequence) {
    for (const auto& [key, path] : Sequence_ListKeys<CAudioTrackKey>(sequence)) {
        if (key->soundIndex == -1 || instance.audioStates.contains(path)) continue;
        const int emitter = Audio_CreateEmitter();
        if (Audio_EmitterExists(emitter)) instance.audioStates[path] = {.emitter = emitter};
    }
}

void SequenceInstance_Pause(CSequenceInstance& instance) {
    if (std::exchange(instance.paused, true)) return;
    for (const auto& [path, state] : instance.audioStates) {
        if (state.sound != -1 && !Audio_IsPaused(state.sound)) Audio_PauseSound(state.sound);
    }
    SequenceInstance_DetachInstances(instance);
}

void SequenceInstance_Play(CSequenceInstance& instance) {
    if (std::exchange(instance.paused, false)) {
        for (const auto& [path, state] : instance.audioStates) {
            if (state.sound != -1 && Audio_IsPaused(state.sound)) Audio_ResumeSound(state.sound);
        }
    }
    if (!std::exchange(instance.finished, false)) return;
    instance.startsAgain = true;
    if (instance.headDirection >= 0) return instance.JumpTo(0);
    if (const CSequence* sequence = Sequence_Get(instance.sequence)) instance.JumpTo(sequence->length - 1);
}

}  // namespace skl

// A sequence that is being played by a layer element, and the sounds, instances and particles that it has
// made.
#pragma once

#include "runtime/sequences/model/node_path.h"
#include "runtime/sequences/playback/eval_node.h"

namespace skl {

struct SequenceElement;

struct TrackAudioState {
    void StopSound();

    int emitter = -1;
    int sound = -1;  // the one that plays
    int direction = 0;
    bool reached = false;  // by the last evaluation
};

struct TrackInstance {
    int object = -1;  // to be made in place of the key's own
    int instance_id = -1;
    bool created = true;  // else a script has lent it, and it outlives the sequence
    bool placed = false;  // since the element has changed
};

struct TrackParticles {
    int system = -1;
    int asset = -1;
};

class CSequenceInstance final : public CSequenceBaseClass {
public:
    CSequenceInstance();

    // Any script may have destroyed it.
    bool Exists() const { return index >= 0; }
    bool IsPlaying() const { return !paused && !finished; }

    // Crosses no events.
    void JumpTo(float position) { headPosition = lastHeadPosition = position; }
    // By the sign; 0 changes nothing.
    void SetHeadDirection(float direction);

    void Trace(Tracer& tracer) const override { tracer.mark_all(activeTracks); }
    void PreRelease() override;

    int index = -1;
    int sequence = -1;
    int elementID = -1;
    float headPosition = 0, lastHeadPosition = 0;
    float headDirection = 1;
    float speedScale = 1;
    float volume = 1;
    bool paused = false, finished = false;
    bool started = false;           // its instances and emitters have been made
    bool advanced = false;          // in the last update, which else has only put things in their places
    bool wrapped = false;           // in the last update
    bool startsAgain = false;       // with the next step: after a lap, or after it had finished
    bool destroyPerformed = false;  // its Destroy event has begun

    NodeList activeTracks;
    std::map<NodePath, TrackAudioState> audioStates;
    std::map<NodePath, TrackInstance> trackInstances;
    std::map<NodePath, TrackParticles> particleSystems;  // by the path to the track
};

CSequenceInstance* SequenceInstance_Create();
CSequenceInstance* SequenceInstance_Get(int index);
// Null unless the element is activated.
CSequenceInstance* SequenceInstance_OfElement(const SequenceElement& element);

// Also destroys all that it has made, which runs scripts.
void SequenceManager_DestroyInstance(CSequenceInstance& instance);
// For the shutdown: this does not.
void SequenceInstance_ForgetAll();

void SequenceInstance_CreateAudioEmitters(CSequenceInstance& instance, const CSequence& sequence);

void SequenceInstance_Pause(CSequenceInstance& instance);
// One that has finished begins again.
void SequenceInstance_Play(CSequenceInstance& instance);

}  // namespace skl

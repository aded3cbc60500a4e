// Playing sounds and controlling them while they play.
//
// `id` is a sound, which stands for all its instances, or one instance. Times are seconds unless named
// otherwise, and gains are linear factors.
#pragma once

#include <variant>

#include "runtime/base/vector.h"

namespace skl {

struct AudioFalloff {
    float reference = 0;
    float maximum = 1;
    float factor = 1;
};

struct SoundPlayParams {
    struct Plain {};
    struct At {
        Vector3 position{};
        AudioFalloff falloff{};
    };
    struct OnEmitter {
        int emitter;
    };
    static constexpr float kNoOffset = -1;

    static SoundPlayParams InitPlain(int sound, float priority, bool loop) { return {sound, priority, loop}; }
    static SoundPlayParams InitAt(int sound, bool loop, float priority, const At& place) {
        return {sound, priority, loop, place};
    }
    // Takes the emitter's listener mask.
    static SoundPlayParams InitOnEmitter(int emitter, int sound, bool loop, float priority);

    int sound = -1;
    float priority = 0;  // when all voices are busy, one of lower priority is taken
    bool loop = false;
    std::variant<Plain, At, OnEmitter> place{};
    float gain = 1;
    float offset = kNoOffset;  // without one, the sound's own start position
    float pitch = 1;
    int listener_mask = 1;
};

// The id of the new instance, or -1.
int Audio_PlaySound(const SoundPlayParams& params);
inline int Audio_PlaySound(int sound, float priority, bool loop) {
    return Audio_PlaySound(SoundPlayParams::InitPlain(sound, priority, loop));
}

// Unless immediate, a stop mutes at once, which does not click, and frees the voice two ticks later.
void Audio_StopSound(int id);
void Audio_StopAll(bool immediate);

void Audio_PauseSound(int id);
void Audio_ResumeSound(int id);
void Audio_PauseAll();
void Audio_ResumeAll();

bool Audio_IsPlaying(int id);  // also while paused
bool Audio_IsPaused(int id);

// A sound's gain and pitch multiply those of its instances.
void Audio_SetSoundGain(int id, float gain, int milliseconds);
float Audio_GetSoundGain(int id);  // 0 for none
void Audio_SetSoundPitch(int id, float pitch);
float Audio_GetSoundPitch(int id);  // 1 for none

// Of a sound: where its new instances start. An instance reports a requested position until it is reached.
void Audio_SetTrackPosition(int id, float seconds);
float Audio_GetTrackPosition(int id);  // 0 for none

void Audio_SetLoop(int instance, bool loop);
bool Audio_GetLoop(int instance);
void Audio_SetLoopStart(int id, double seconds);
double Audio_GetLoopStart(int id);
void Audio_SetLoopEnd(int id, double seconds);  // 0 is the end of the sound
double Audio_GetLoopEnd(int id);

void Audio_SetSoundListenerMask(int instance, int mask);
int Audio_GetSoundListenerMask(int instance);

}  // namespace skl

// Positional sound: emitters that voices play on, the listener, and how loudness falls off between them.
#pragma once

#include <vector>

#include "runtime/audio/playback.h"
#include "runtime/base/slots.h"

namespace skl {

class AudioBus;

// An id that names no emitter raises a script error, except in Audio_EmitterExists.
int Audio_CreateEmitter();  // the lowest free id; -1 while audio is off
bool Audio_EmitterExists(int emitter);
void Audio_EmitterFree(int emitter);  // stops what plays on it

void Audio_SetEmitterPosition(int emitter, Vector3 position);
Vector3 Audio_GetEmitterPosition(int emitter);
void Audio_SetEmitterVelocity(int emitter, Vector3 velocity);
Vector3 Audio_GetEmitterVelocity(int emitter);
void Audio_SetEmitterFalloff(int emitter, const AudioFalloff& falloff);
void Audio_SetEmitterGain(int emitter, float gain);
float Audio_GetEmitterGain(int emitter);
void Audio_SetEmitterPitch(int emitter, float pitch);  // a negative one is ignored
float Audio_GetEmitterPitch(int emitter);
void Audio_SetEmitterListenerMask(int emitter, int mask);
int Audio_GetEmitterListenerMask(int emitter);

void Audio_SetEmitterBus(int emitter, AudioBus* bus);
AudioBus* Audio_GetEmitterBus(int emitter);
std::vector<int> Audio_GetBusEmitters(const AudioBus* bus);
// Puts them back on the main bus.
void Audio_ClearBusEmitters(const AudioBus* bus);

// Freed emitters keep their slots.
SlotUsage Audio_CountEmitters();

// Looking along +z with +y up, the listener has +x on the left.
struct AudioListener {
    Vector3 position;
    Vector3 velocity;
    Vector3 look_at{0, 0, 1};
    Vector3 up{0, 1, 0};
    float gain = 1;
};

// There is one listener, number 0; any other number changes nothing.
void Audio_SetListenerPosition(int listener, Vector3 position);
void Audio_SetListenerVelocity(int listener, Vector3 velocity);
void Audio_SetListenerOrientation(int listener, Vector3 look_at, Vector3 up);
void Audio_SetMasterGain(int listener, float gain);
float Audio_GetMasterGain(int listener);
// A new map, or -1.
int Audio_GetListenerData(int listener);
int Audio_GetListenerInfo(int listener);

// What new emitters start with.
void Audio_SetDefaultListenerMask(int mask);
int Audio_GetDefaultListenerMask();

// 0 is no falloff; 1 to 8 are the distance models of the audio layer. Voices keep the one they started with.
void Audio_SetFalloffModel(int model);

}  // namespace skl

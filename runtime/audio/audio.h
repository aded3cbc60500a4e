// The life of the audio system, and the header to include for playing sounds. Main thread only.
//
// Start-up: Audio_Settings, the chunk readers of sounds.h, Audio_Init, Audio_Prepare. While audio is off,
// every operation does nothing and gives its value for "no such sound".
#pragma once

#include "runtime/audio/playback.h"
#include "runtime/audio/sounds.h"
#include "runtime/base/bytes.h"
#include "runtime/core/values/value.h"
#include "runtime/platform/sound_device.h"

namespace skl {

enum class AudioOutput {
    System,  // the sound card, or Null when there is none
    Null,    // silent, in real time
    // These two start no thread, so a run can be repeated exactly.
    Clocked,  // silent; Audio_Tick mixes as much as the clock has made due
    Offline,  // mixes only in Audio_MixOffline
};

struct AudioSettings {
    AudioOutput output = AudioOutput::System;
    SoundFormat offline_format{};  // of Clocked and Offline
};
AudioSettings& Audio_Settings();

// Neither the game's options nor the command line have switched audio off.
bool Audio_IsEnabled();

void Audio_Init();
// Forgets everything but the settings, the sounds included. Call it before the core and the data file go.
void Audio_Shutdown();

// Once per frame.
void Audio_Tick();
// After each event stage: serves the streams when they have no threads.
void Audio_PollOgg();

// Tells the game, by a system event, that audio is available.
void Audio_PostSystemStatus();

// The next frames of an output without threads, in its format.
Bytes Audio_MixOffline(int frames);

// How many sounds can play at once. Stops everything when the count changes.
void Audio_SetChannelCount(int count);

// The struct behind audio_bus_main; undefined while audio is off.
RValue Audio_GetMainBus();

}  // namespace skl

// Start-up, shutdown and the frame's tick.
#include "runtime/audio/effects/bus.h"
#include "runtime/audio/end_of_playback.h"
#include "runtime/audio/recording.h"
#include "runtime/audio/state.h"
#include "runtime/core/reports/console.h"
#include "runtime/data/game_data.h"
#include "runtime/data/launch_options.h"
#include "runtime/storage/async.h"

namespace skl {

AudioState g_Audio;

namespace {

constexpr int kDefaultVoices = 128;
constexpr int kFewestVoices = 2;
constexpr int kMostVoices = 4096;
// Without threads the streams are served between blocks, which must be well below what they hold ahead.
constexpr int kOfflineBlockFrames = 1024;

AudioSettings g_settings;

std::unique_ptr<SoundOutput> open_output() {
    if (g_settings.output == AudioOutput::System) return al::ZVOpenAL_OpenOutputDevice();
    if (g_settings.output == AudioOutput::Null) return Sound_OpenNullOutput();
    auto output = std::make_unique<OfflineSoundOutput>(g_settings.offline_format);
    g_Audio.offline = output.get();
    if (g_settings.output == AudioOutput::Clocked) g_Audio.pacer.emplace(output->format().rate);
    return output;
}

void Audio_GenerateSources(int count) {
    g_Audio.sources.resize(count);
    for (int& source : g_Audio.sources) source = al::alGenSource();
    g_Audio.ogg.Init(g_Audio.sources, !g_Audio.offline);
}

void delete_sources() {
    Audio_StopAll(true);
    g_Audio.ogg.Shutdown();
    g_Audio.voices.clear();
    // Ids come back in the reverse order of their deletion.
    for (; !g_Audio.sources.empty(); g_Audio.sources.pop_back()) al::alDeleteSource(g_Audio.sources.back());
}

void catch_up_with_clock() {
    FramePacer& pacer = *g_Audio.pacer;
    while (const int frames = static_cast<int>(std::clamp<int64_t>(pacer.due(), 0, kOfflineBlockFrames))) {
        Audio_MixOffline(frames);
        pacer.consume(frames);
        if (frames < kOfflineBlockFrames) break;  // a real clock never stands still
    }
}

void update_streams() {
    g_Audio.ogg.Update();
    Audio_ReleaseEndedVoices();
}

}  // namespace

AudioSettings& Audio_Settings() { return g_settings; }

bool Audio_IsEnabled() { return g_GameData.options.audio_enabled && !g_Launch.no_audio; }

void Audio_Init() {
    if (!Audio_IsEnabled() || g_Audio.running) return;
    g_Audio.running = al::ZVOpenAL_Init(open_output());
    g_Audio.main_bus = GC_New<AudioBus>(AudioBusManager::Get().ShareMain());
    Audio_GenerateSources(kDefaultVoices);
    al::alDistanceModel(al::AL_INVERSE_DISTANCE);
    Audio_ApplyListener();
    al::Audio_ReportALError("Audio_Init");
}

void Audio_Shutdown() {
    // What the queues would report now, nobody is left to hear.
    for (CNoise& voice : g_Audio.voices) voice.sound_id = -1;
    delete_sources();
    for (int index = 0; index < std::ssize(g_Audio.recorders); ++index) Audio_StopRecording(index);
    g_Audio.groups.clear();  // waits for their loaders, which read the sounds
    al::ZVOpenAL_DestroyContext();
    g_Audio = {};
    AudioBusManager::Get().Reset();
    EndOfPlaybackManager_Reset();
}

void Audio_Tick() {
    if (!g_Audio.running) return;
    if (g_Audio.pacer) catch_up_with_clock();
    EndOfPlaybackManager_Dispatch();
    const int64_t now = Timing_GetMicroseconds();
    al::ZVOpenAL_SetFrameTime(now);
    AudioGroup_Tick(now);
    Audio_ApplyListener();
    al::Audio_ReportALError("Audio_Tick Start");

    update_streams();
    for (const auto* table : {&g_Audio.assets, &g_Audio.buffer_sounds, &g_Audio.queues, &g_Audio.streams})
        for (const auto& sound : *table)
            if (sound) sound->gain.Tick(now);
    Audio_TickVoices(now);
    Audio_TickRecorders();
    Audio_TickScriptSounds();
    al::Audio_ReportALError("Audio_Tick End");
}

void Audio_PollOgg() {
    if (g_Audio.ogg.IsPolling()) update_streams();
}

void Audio_PostSystemStatus() {
    Async_PostEvent(DS_Map_CreateWithPairs({{"event_type", "audio_system_status"}, {"status", "available"}}),
                    kAsyncSystem);
}

Bytes Audio_MixOffline(int frames) {
    if (!g_Audio.offline || frames <= 0) return {};
    const size_t frame_size = g_Audio.offline->format().frame_size();
    Bytes mixed(frames * frame_size);
    for (std::span<uint8_t> rest = mixed; !rest.empty();) {
        const size_t size = std::min(rest.size(), kOfflineBlockFrames * frame_size);
        g_Audio.ogg.Poll(true);
        g_Audio.offline->render(rest.first(size));
        rest = rest.subspan(size);
    }
    return mixed;
}

void Audio_SetChannelCount(int count) {
    count = std::clamp(count, 0, kMostVoices);
    count = std::max(count + count % 4, kFewestVoices);
    if (!g_Audio.running || count == std::ssize(g_Audio.sources)) return;
    g_ReleaseConsole.Output("Audio setting channel count to %d\n", count);
    delete_sources();
    EndOfPlaybackManager_FlushAll();
    Audio_GenerateSources(count);
}

RValue Audio_GetMainBus() { return *g_Audio.main_bus; }

}  // namespace skl

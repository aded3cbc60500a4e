#include "tests/runtime/audio/audio_test.h"

#include <numeric>

#include "runtime/data/container.h"
#include "runtime/data/launch_options.h"
#include "runtime/storage/async.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/files/areas.h"

namespace skl::test {
namespace {

std::vector<AsyncRecord> g_events;

void record_event(int event) {
    AsyncRecord& record = g_events.emplace_back(AsyncRecord{{"event", std::to_string(event)}});
    for (const char* key : {"sound_id", "asset_id", "was_stopped", "queue_id", "buffer_id", "queue_shutdown",
                            "type", "group_id", "data_len"}) {
        const RValue value = call("ds_map_find_value", Async_LoadMap(), key);
        if (!value.is_undefined()) record[key] = RValue_ToText(value);
    }
    if (event == kAsyncAudioRecording)
        record["position"] = std::to_string(Buffer_Get(std::stoi(record["buffer_id"]))->position());
}

}  // namespace

pack::Sound wav_sound(const std::vector<int16_t>& samples, int channels, int rate) {
    return {.name = "wav", .data = pack::wav_image(samples, channels, rate)};
}

pack::Sound steady_sound(int frames) { return wav_sound(std::vector<int16_t>(frames, 16384)); }

pack::Sound counting_sound(int frames) {
    std::vector<int16_t> samples(frames);
    std::iota(samples.begin(), samples.end(), 0);
    return wav_sound(samples);
}

Bytes test_stream(const std::string& name) {
    return LoadSave_ReadWholeFile(TEST_STREAMS_FOLDER + name + ".ogg").value();
}

pack::Sound ogg_sound(const std::string& name, pack::SoundKind kind) {
    return {name, kind, test_stream(name)};
}

AsyncRecord ended(int instance, int sound, bool was_stopped) {
    return {{"event", "80"},
            {"sound_id", std::to_string(instance)},
            {"asset_id", std::to_string(sound)},
            {"was_stopped", was_stopped ? "1" : "0"}};
}

AudioTest::AudioTest() {
    Timing_SetClock(&clock);
    Audio_Settings() = {.output = AudioOutput::Offline};
    LoadSave_SetAreas(bundle.path().string(), bundle / "saves");
    g_AsyncHooks.perform_event = record_event;
}

AudioTest::~AudioTest() {
    Audio_Shutdown();
    Async_Reset();
    g_AsyncHooks = {};
    Buffer_FreeAll();
    LoadSave_Reset();
    Timing_SetClock(nullptr);
    g_Launch = {};
}

void AudioTest::start(const std::vector<pack::Sound>& sounds, const std::vector<std::string>& groups) {
    pack::ImageWriter out;
    pack::write_sounds(out, sounds, groups);
    start_image(out.finish());
}

void AudioTest::start_image(Bytes image) {
    Audio_Shutdown();
    image_ = std::move(image);
    const Container file(image_);
    file.read("SOND", Audio_Load);
    file.read("AGRP", AudioGroup_Load);
    file.read("AUDO", [](Chunk chunk) { Audio_WAVs(chunk); });
    Audio_Init();
    Audio_Prepare();
}

Stereo AudioTest::mix(int frames) {
    const Bytes mixed = Audio_MixOffline(frames);
    Stereo out;
    for (ByteReader reader(mixed); reader.remaining() > 0;) {
        out.left.push_back(reader.f32());
        out.right.push_back(reader.f32());
    }
    return out;
}

void AudioTest::run(int ticks) {
    for (int tick = 0; tick < ticks; ++tick) {
        clock.advance(20000);
        if (Audio_Settings().output == AudioOutput::Offline) Audio_MixOffline(kTickFrames);
        Audio_Tick();
    }
}

std::vector<AsyncRecord> AudioTest::take_events() {
    Async_ProcessRequests();
    return std::exchange(g_events, {});
}

}  // namespace skl::test

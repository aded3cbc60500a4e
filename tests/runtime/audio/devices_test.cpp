// The real devices and their threads. These are the tests to run under ThreadSanitizer.
#include <cstdlib>
#include <random>
#include <thread>

#include "runtime/audio/al/capture.h"
#include "runtime/audio/al/mixer.h"
#include "runtime/audio/effects/bus.h"
#include "runtime/audio/emitters.h"
#include "runtime/audio/groups.h"
#include "runtime/audio/script_sounds.h"
#include "tests/runtime/audio/audio_test.h"

namespace {

thread_local size_t t_allocations = 0;

}  // namespace

// Counts what this program allocates.
[[gnu::noinline]] void* operator new(size_t size) {
    ++t_allocations;
    if (void* block = std::malloc(size ? size : 1)) return block;
    throw std::bad_alloc();
}
[[gnu::noinline]] void* operator new(size_t size, const std::nothrow_t&) noexcept {
    return std::malloc(size ? size : 1);
}
[[gnu::noinline]] void operator delete(void* block) noexcept { std::free(block); }
[[gnu::noinline]] void operator delete(void* block, size_t) noexcept { std::free(block); }

namespace skl::test {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

class Devices : public AudioTest {
public:
    void use_driver(const char* name) {
        setenv("SDL_AUDIODRIVER", name, 1);
        Audio_Settings().output = AudioOutput::System;
        Timing_SetClock(nullptr);
    }

    static void wait_a_moment() {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        Audio_Tick();
    }

    static bool tick_until(const std::function<bool()>& condition) {
        for (int tick = 0; tick < 15000 && !condition(); ++tick) wait_a_moment();
        return condition();
    }
};

TEST_F(Devices, WithoutASoundCardSoundsStillEnd) {
    use_driver("none_such");
    start({ogg_sound("mono")});
    EXPECT_THAT(take_console(), HasSubstr("Falling back to use dummy output."));
    const int instance = Audio_PlaySound({.sound = 0, .offset = 0.4f});
    ASSERT_TRUE(tick_until([&] { return !Audio_IsPlaying(instance); }));
    run(2);
    EXPECT_THAT(take_events(), ElementsAre(ended(instance, 0, false)));
}

TEST_F(Devices, AllThreadsAtOnceLoseNoEvent) {
    use_driver("dummy");
    std::vector<pack::Sound> sounds{steady_sound(500), ogg_sound("mono"),
                                    ogg_sound("mono", pack::SoundKind::Decompressed)};
    sounds[2].group = 1;
    bundle.write("audiogroup1.dat", as_text(pack::audio_group_file(sounds, 1)));
    start(sounds, {"default", "stage"});
    EXPECT_THAT(take_console(), testing::Not(HasSubstr("Falling back")));
    Audio_SetChannelCount(8);
    const int sync_group = Audio_CreateSyncGroup(true);
    Audio_PlayInSyncGroup(sync_group, 1);
    const int emitter = Audio_CreateEmitter();
    const Rooted effect(AudioEffect_CreateStruct(AudioEffectType::LPF2));

    std::mt19937 random(2);
    size_t plays = 0;
    int instance = -1;
    const std::function<void()> actions[] = {
        [&] { plays += (instance = Audio_PlaySound(random() % 3, random() % 5, random() % 2)) >= 0; },
        [&] {
            plays += (instance = Audio_PlaySound(SoundPlayParams::InitOnEmitter(emitter, 1, true, 9))) >= 0;
        },
        [&] { Audio_SetTrackPosition(instance, Audio_GetTrackPosition(instance) + 0.2f); },
        [&] { Audio_IsPaused(instance) ? Audio_ResumeAll() : Audio_PauseSound(instance); },
        [&] { random() % 8 ? Audio_StopSound(instance) : Audio_StopAll(true); },
        [&] { Audio_SetLoopEnd(instance, Audio_GetSoundLength(2) / 2); },
        [&] { AudioGroup_LoadGroup(1) || AudioGroup_UnloadGroup(1); },
        [&] {
            Audio_GetSyncGroupTrackPosition(sync_group) > 0.1f ? Audio_StopSyncGroup(sync_group)
                                                               : Audio_StartSyncGroup(sync_group);
        },
        [&] { effect->as<AudioEffectStruct>()->ClampParam(1, random() % 9000); },
        [&] {
            AudioBus* bus = Audio_CreateBus();
            bus->SetEffect(0, effect->as<AudioEffectStruct>());
            Audio_SetEmitterBus(emitter, bus);
            if (random() % 4 == 0) GC_CollectAll();
        },
    };
    for (int round = 0; round < 500; ++round) {
        actions[random() % std::size(actions)]();
        wait_a_moment();
    }

    Audio_StopAll(false);
    Audio_Tick();
    const std::vector<AsyncRecord> events = take_events();
    EXPECT_GT(plays, 20u);
    EXPECT_EQ(std::count_if(events.begin(), events.end(),
                            [](const AsyncRecord& event) { return event.contains("sound_id"); }),
              plays);
}

TEST_F(Devices, ShutdownWaitsForAGroupThatIsLoading) {
    use_driver("dummy");
    std::vector sounds(20, ogg_sound("stereo", pack::SoundKind::Decompressed));
    for (pack::Sound& sound : sounds) sound.group = 1;
    bundle.write("audiogroup1.dat", as_text(pack::audio_group_file(sounds, 1)));
    start(sounds, {"default", "stage"});
    ASSERT_TRUE(AudioGroup_LoadGroup(1));
    while (AudioGroup_GetProgress(1) == 0) std::this_thread::yield();
    Audio_Shutdown();
    EXPECT_THAT(take_events(), ElementsAre());
}

TEST_F(Devices, MixingAllocatesNothing) {
    start({steady_sound(100), steady_sound()});
    for (size_t type = 0; type < kAudioEffectTypeCount; ++type)
        Audio_GetMainBus().as<AudioBus>()->SetEffect(
            type, AudioEffect_CreateStruct(static_cast<AudioEffectType>(type)));
    for (int voice = 0; voice < 100; ++voice) Audio_PlaySound(voice % 2, 0, false);
    Bytes block(5000 * SoundFormat().frame_size());
    const size_t before = t_allocations;
    al::ZVOpenAL_Render(*al::ZVOpenAL_GetContext(), block);
    EXPECT_EQ(t_allocations, before);
    EXPECT_FALSE(Audio_IsPlaying(0));
}

TEST_F(Devices, RecordingsArriveAsBuffers) {
    use_driver("dummy");
    start({});
    EXPECT_EQ(call("audio_start_recording", 0), -1);
    EXPECT_THAT(take_console(), HasSubstr("device 0 not available"));
    ASSERT_GE(call("audio_get_recorder_count").real(), 1);
    EXPECT_EQ(call("ds_map_find_value", call("audio_get_recorder_info", 0), "sample_rate"), 16000);
    ASSERT_EQ(call("audio_start_recording", 0), 0);
    EXPECT_EQ(call("audio_start_recording", 0), -1);

    std::vector<AsyncRecord> events;
    ASSERT_TRUE(tick_until([&] { return !events.empty() || !(events = take_events()).empty(); }));
    EXPECT_EQ(events[0]["event"], "73");
    EXPECT_GT(std::stoi(events[0]["data_len"]), 3200);
    EXPECT_EQ(events[0]["position"], "0");
    EXPECT_EQ(call("audio_stop_recording", 0), 0);
    EXPECT_EQ(call("audio_stop_recording", 0), -1);
}

TEST(Capture, ALargePacketFillsTheRingWithWholeSamples) {
    al::CaptureDevice device;
    device.StartCapture();
    device.Receive(std::vector<float>(40000, 0.5f));
    EXPECT_EQ(device.AvailableSamples(), 31999);
    Bytes samples(70000);
    EXPECT_EQ(device.CaptureSamples(samples), 63998u);
    device.Receive(std::vector<float>(3, -1));
    EXPECT_EQ(device.CaptureSamples(samples), 6u);
    EXPECT_THAT((ByteReader(samples).read<std::array<int16_t, 4>>()),
                ElementsAre(-32767, -32767, -32767, 16383));
}

}  // namespace
}  // namespace skl::test

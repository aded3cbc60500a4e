// Audio groups, buffer sounds and play queues.
#include "runtime/audio/groups.h"
#include "runtime/audio/script_sounds.h"
#include "runtime/data/container.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "tests/runtime/audio/audio_test.h"

namespace skl::test {
namespace {

using ::testing::Each;
using ::testing::ElementsAre;
using ::testing::FloatNear;
using ::testing::HasSubstr;
using SoundSources = AudioTest;

constexpr PcmFormat kBytesMono{BufferType::U8, kRate, AudioChannels::Mono};

std::vector<pack::Sound> grouped_sounds() {
    std::vector<pack::Sound> sounds{steady_sound(), ogg_sound("mono")};
    for (pack::Sound& sound : sounds) sound.group = 1;
    return sounds;
}

int level_buffer(uint8_t level, int size = 100) { return Buffer_CreateFromMemory(Bytes(size, level)); }

AsyncRecord returned(int queue, int buffer, bool shutdown) {
    return {{"event", "74"},
            {"queue_id", std::to_string(queue)},
            {"buffer_id", std::to_string(buffer)},
            {"queue_shutdown", shutdown ? "1" : "0"}};
}

TEST_F(SoundSources, AGroupIsLoadedFadedAndUnloaded) {
    start(grouped_sounds(), {"default", "stage"});
    bundle.write("audiogroup1.dat", as_text(pack::audio_group_file(grouped_sounds(), 1)));
    EXPECT_EQ(Audio_PlaySound(0, 0, false), -1);
    EXPECT_THAT(take_console(), HasSubstr("Audio group for wav (1) is not loaded"));
    EXPECT_FALSE(AudioGroup_LoadGroup(0));
    ASSERT_TRUE(AudioGroup_LoadGroup(1));
    EXPECT_FALSE(AudioGroup_LoadGroup(1) || AudioGroup_IsLoaded(1));
    run(1);
    EXPECT_THAT(take_events(),
                ElementsAre(AsyncRecord{{"event", "72"}, {"type", "audiogroup_load"}, {"group_id", "1"}}));

    AudioGroup_SetGain(1, 0.5f, 0);
    Audio_PlaySound(0, 0, true);
    EXPECT_NEAR(mix(1).left[0], 0.25f * kCentre, 1e-6f);
    Audio_PlaySound(1, 0, true);
    run(1);
    ASSERT_TRUE(AudioGroup_UnloadGroup(1));
    run(1);
    EXPECT_FALSE(AudioGroup_LoadGroup(1)) << "its voices are still fading";
    run(3);
    EXPECT_THAT(take_console(), HasSubstr("Audio group 1 -> Unloaded"));
    EXPECT_EQ(Audio_GetSoundLength(1), -1);
    EXPECT_TRUE(AudioGroup_LoadGroup(1));
}

TEST_F(SoundSources, BadGroupFilesAreRefused) {
    start(grouped_sounds(), {"default", "stage"});
    EXPECT_FALSE(AudioGroup_LoadGroup(1));
    EXPECT_THAT(take_console(), HasSubstr("Failed to load audiogroup1.dat"));

    const std::string good(as_text(pack::audio_group_file(grouped_sounds(), 1)));
    const auto patched = [&](size_t offset) { return std::string(good).replace(offset, 1, "\x7F"); };
    // The tag, the count, an offset and a length; and a file cut short.
    for (const std::string& bad :
         {patched(8), patched(19), patched(23), patched(31), good.substr(0, 10), good.substr(0, 500)}) {
        bundle.write("audiogroup1.dat", bad);
        EXPECT_FALSE(AudioGroup_LoadGroup(1));
        EXPECT_EQ(take_console(), "Format error loading audiogroup1.dat\n");
    }
}

TEST_F(SoundSources, EntriesOutsideTheDataFileAreAbsent) {
    pack::ImageWriter out;
    pack::write_sounds(out, {steady_sound(), steady_sound(), steady_sound()});
    Bytes image = out.finish();
    const Container file(image);
    image[file.find("SOND")->body.position() + 7] = 0x7F;
    image[file.find("AUDO")->body.position() + 11] = 0x7F;
    start_image(image);
    EXPECT_FALSE(Audio_SoundExists(0));
    EXPECT_EQ(Audio_PlaySound(1, 0, false), -1);
    EXPECT_GT(Audio_PlaySound(2, 0, false), 0);
}

TEST_F(SoundSources, ABufferSoundOutlivesAResizeOfItsBuffer) {
    start({});
    const int buffer = level_buffer(192, kRate);
    const int sound = Audio_CreateBufferSound(buffer, {BufferType::U8, 96000, AudioChannels::Mono}, 0, 0);
    EXPECT_EQ(sound, kFirstBufferSoundId);
    EXPECT_EQ(Audio_GetSoundLength(sound), 1);
    EXPECT_EQ(Buffer_Get(buffer)->references, 1);

    const int instance = Audio_PlaySound(sound, 0, false);
    Buffer_Get(buffer)->Resize(1);
    EXPECT_THAT(mix(1000).left, Each(FloatNear(0.5f * kCentre, 1e-6f)));
    EXPECT_TRUE(Audio_FreeBufferSound(sound));
    EXPECT_FALSE(Audio_IsPlaying(instance));
    EXPECT_EQ(Buffer_Get(buffer)->references, 0);
}

TEST_F(SoundSources, BadBufferSoundsAreRefused) {
    start({});
    const int buffer = level_buffer(0, 6);
    EXPECT_THAT(error_of([&] { call("audio_create_buffer_sound", buffer, 8, kRate, 0, 0, 0); }),
                HasSubstr("unsupported format"));
    EXPECT_THAT(error_of([&] { call("audio_create_play_queue", 1, kRate, 3); }),
                HasSubstr("channels should be"));
    const auto refusal = [&](int index, int offset, int length) {
        EXPECT_EQ(
            Audio_CreateBufferSound(index, {BufferType::S16, kRate, AudioChannels::Stereo}, offset, length),
            -1);
        return take_console();
    };
    EXPECT_THAT(refusal(99, 0, 0), HasSubstr("Invalid buffer id: 99"));
    EXPECT_THAT(refusal(buffer, INT32_MAX, INT32_MAX), HasSubstr("not enough data"));
    EXPECT_THAT(refusal(buffer, 0, 0), HasSubstr("can't create buffer"));
    EXPECT_THAT(refusal(buffer, 0, -4), HasSubstr("can't create buffer"));
}

TEST_F(SoundSources, AQueuePlaysWithoutAGapAndHandsItsBuffersBack) {
    start({});
    const int queue = Audio_CreatePlayQueue(kBytesMono);
    const int buffers[] = {level_buffer(192), level_buffer(64), level_buffer(128)};
    for (const int buffer : buffers) Audio_QueueBufferSound(queue, buffer, 0, 0);
    Audio_PlaySound(queue, 0, false);
    const Stereo out = mix(150);
    EXPECT_NEAR(out.left[99], 0.5f * kCentre, 1e-6f);
    EXPECT_NEAR(out.left[100], -0.5f * kCentre, 1e-6f);
    Audio_Tick();
    EXPECT_THAT(take_events(), ElementsAre(returned(queue, buffers[0], false)));

    EXPECT_TRUE(Audio_FreePlayQueue(queue));
    EXPECT_THAT(take_events(),
                ElementsAre(returned(queue, buffers[1], true), returned(queue, buffers[2], true)));
    for (const int buffer : buffers) EXPECT_EQ(Buffer_Get(buffer)->references, 0);
}

TEST_F(SoundSources, OnlyAQueuePlaysVeryLowRates) {
    start({});
    const PcmFormat slow{BufferType::U8, 1000, AudioChannels::Mono};
    const int queue = Audio_CreatePlayQueue(slow), buffer = level_buffer(192, 1000);
    Audio_QueueBufferSound(queue, buffer, 0, 0);
    Audio_PlaySound(queue, 0, false);
    EXPECT_NEAR(mix(kRate).left[kRate - 48], 0.5f * kCentre, 1e-6f);
    EXPECT_EQ(mix(48).left[47], 0);
    EXPECT_EQ(Audio_GetSoundLength(Audio_CreateBufferSound(buffer, slow, 0, 0)), 0.125f);
}

TEST_F(SoundSources, AQueueWithoutAVoiceKeepsNoBuffer) {
    start({steady_sound()});
    Audio_SetChannelCount(1);
    const int queue = Audio_CreatePlayQueue(kBytesMono);
    const int buffer = level_buffer(192);
    Audio_QueueBufferSound(queue, buffer, 0, 0);
    Audio_PlaySound(queue, 0, false);
    run(1);
    // It has run empty, so its voice goes to another sound.
    for (int voice = 0; voice < 2; ++voice) ASSERT_GT(Audio_PlaySound(0, 50, false), 0);
    EXPECT_EQ(Audio_QueueBufferSound(queue, buffer, 0, 0), -1);
    EXPECT_EQ(Buffer_Get(buffer)->references, 0);
}

}  // namespace
}  // namespace skl::test

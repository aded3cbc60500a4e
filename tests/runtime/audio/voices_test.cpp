// Voices as scripts see them: ids, stealing, stopping, fades, emitters and the ended event.
#include "runtime/audio/debug_view.h"
#include "runtime/audio/emitters.h"
#include "runtime/data/launch_options.h"
#include "tests/runtime/audio/audio_test.h"

namespace skl::test {
namespace {

using ::testing::Each;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using Voices = AudioTest;

TEST_F(Voices, IdsAndLookups) {
    start({steady_sound(kRate / 2), steady_sound(), {}});
    EXPECT_EQ(Audio_GetSoundLength(0), 0.5f);
    EXPECT_EQ(Audio_FindSoundByName("wav"), 1);
    EXPECT_FALSE(Audio_SoundExists(2));
    EXPECT_FALSE(Audio_SoundExists(400001));
    EXPECT_EQ(Audio_PlaySound(400001, 0, false), -1);
    EXPECT_THAT(take_console(), HasSubstr("No sound found for asset index 400001"));
    EXPECT_EQ(Audio_PlaySound(0, 0, false), 400001);
    EXPECT_STREQ(Audio_GetName(400001), "wav");
    EXPECT_EQ(error_of([] { call("audio_play_sound", 0, 0); }),
              "audio_play_sound requires at least 3 arguments");
}

TEST_F(Voices, EveryPlayEndsInOneEvent) {
    start({steady_sound(100), steady_sound()});
    const int brief = Audio_PlaySound(0, 0, false);
    const int stopped = Audio_PlaySound(1, 0, false);
    mix(200);
    Audio_StopSound(brief);  // too late
    Audio_StopSound(1);
    EXPECT_FALSE(Audio_IsPlaying(stopped));
    run(5);
    EXPECT_THAT(take_events(), ElementsAre(ended(brief, 0, false), ended(stopped, 1, true)));
    EXPECT_EQ(Audio_GetTrackPosition(stopped), 0);
    EXPECT_EQ(Audio_GetSoundGain(brief), 0);
}

TEST_F(Voices, TheLowestPriorityIsStolen) {
    start({steady_sound(), ogg_sound("mono")});
    call("audio_channel_num", 1);
    EXPECT_THAT(take_console(), HasSubstr("channel count to 2"));
    const int stream = Audio_PlaySound(1, 1, false);
    const int first = Audio_PlaySound(0, 5, false);
    EXPECT_EQ(Audio_PlaySound(0, 5, false), -1) << "a stream is never taken for a plain sound";
    const int second = Audio_PlaySound(0, 6, false);
    EXPECT_FALSE(Audio_IsPlaying(first));

    Audio_StopSound(second);
    const int third = Audio_PlaySound(1, 0, false);
    EXPECT_TRUE(Audio_IsPlaying(stream)) << "a fading voice goes first";
    const int fourth = Audio_PlaySound(1, 0.5f, false);
    run(2);
    EXPECT_TRUE(Audio_IsPlaying(fourth));
    EXPECT_THAT(take_events(),
                ElementsAre(ended(first, 0, true), ended(second, 0, true), ended(third, 1, true)));
}

TEST_F(Voices, FadesEndExactlyOnTheirTarget) {
    start({steady_sound()});
    const int instance = Audio_PlaySound(0, 0, true);
    Audio_SetSoundGain(instance, -1, 1000);
    run(25);
    EXPECT_FLOAT_EQ(Audio_GetSoundGain(instance), 0.5f);
    run(25);
    EXPECT_EQ(Audio_GetSoundGain(instance), 0);
    Audio_SetSoundGain(instance, 1, 30);
    run(2);
    EXPECT_EQ(Audio_GetSoundGain(instance), 1);
}

TEST_F(Voices, PauseSeekAndLimits) {
    start({steady_sound(2 * kRate)});
    const int instance = RValue_ToInt32(call("audio_play_sound", 0, 1, false, RValue::undefined(), 0.5));
    Audio_PauseAll();
    EXPECT_THAT(mix(100).left, Each(0));
    EXPECT_TRUE(Audio_IsPaused(0) && Audio_IsPlaying(instance));
    EXPECT_EQ(Audio_GetTrackPosition(instance), 0.5f);
    Audio_SetTrackPosition(instance, 1);
    Audio_ResumeAll();
    mix(kRate / 4);
    EXPECT_EQ(Audio_GetTrackPosition(instance), 1.25f);

    Audio_SetSoundPitch(instance, 1000);
    EXPECT_EQ(Audio_GetSoundPitch(instance), 256);
    Audio_SetLoopEnd(0, -3);
    Audio_SetLoopStart(0, 99);
    EXPECT_EQ(Audio_GetLoopEnd(0), 0);
    EXPECT_EQ(Audio_GetLoopStart(instance), 2);
    Audio_SetLoopStart(0, 0);
    Audio_SetLoopEnd(0, 1);
    Audio_SetLoopEnd(instance, 0);
    Audio_SetLoopStart(0, 1.5);
    EXPECT_EQ(Audio_GetLoopStart(instance), 1) << "as the sound has it";
}

TEST_F(Voices, EmittersCarryTheirVoices) {
    start({steady_sound()});
    const int emitter = Audio_CreateEmitter();
    ZVObjectBase* request = Struct_Create();
    request->SetMember("sound", 0);
    request->SetMember("emitter", emitter);
    const int instance = RValue_ToInt32(call("audio_play_sound_ext", request));
    Audio_SetEmitterGain(emitter, 0.5f);
    Audio_SetEmitterPosition(emitter, {-500, 0, 0});
    run(1);
    mix(1);
    EXPECT_NEAR(mix(1).right[0], 0.25f, 1e-6f);
    Audio_SetEmitterListenerMask(emitter, 2);
    EXPECT_EQ(mix(1).right[0], 0);

    Audio_EmitterFree(emitter);
    EXPECT_FALSE(Audio_IsPlaying(instance));
    EXPECT_THAT(error_of([&] { Audio_GetEmitterGain(emitter); }), HasSubstr("index 0 does not exist"));
    EXPECT_EQ(call("audio_play_sound_on", emitter, 0, false, 0), -1);
    EXPECT_THAT(take_console(), HasSubstr("Emitter 0 is inactive"));
    EXPECT_EQ(Audio_CreateEmitter(), emitter);
    EXPECT_EQ(Audio_GetEmitterGain(emitter), 1);

    call("audio_play_sound_on", emitter, 0, false, 0);
    Audio_SetChannelCount(5);
    Audio_SetEmitterGain(emitter, 0);
    EXPECT_FALSE(Audio_IsPlaying(0));
}

TEST_F(Voices, TheClockedOutputFollowsTheClock) {
    Audio_Settings().output = AudioOutput::Clocked;
    start({ogg_sound("stereo")});
    const int music = Audio_PlaySound(0, 0, false);
    run(25);
    clock.advance(1000000);  // one very long frame
    Audio_Tick();
    EXPECT_EQ(Audio_GetTrackPosition(music), 1.5f);
}

TEST_F(Voices, WithoutAudioNothingPlays) {
    g_Launch.no_audio = true;
    start({steady_sound()});
    EXPECT_TRUE(call("audio_play_sound", 0, 0, false).is_undefined());
    EXPECT_EQ(Audio_PlaySound(0, 0, false), -1);
    EXPECT_EQ(call("audio_sound_is_playable", 0), 0);
    EXPECT_EQ(Audio_CreateEmitter(), -1);
}

TEST_F(Voices, TheOverlayListsSourcesAndSyncTracks) {
    struct Canvas : AudioDebugCanvas {
        int text_width(const std::string& text) override { return static_cast<int>(text.size()); }
        int line_height() override { return 10; }
        void text(int, int, const std::string& text, uint32_t, uint32_t) override { shown += text + "|"; }
        void rectangle(int, int, int, int, uint32_t) override {}
        std::string shown;
    } canvas;
    start({steady_sound(), ogg_sound("mono")});
    Audio_PlaySound(0, 0, false);
    call("audio_play_in_sync_group", call("audio_create_sync_group", 0), 1);
    mix(255);
    ZVOpenAL_DrawDebug(canvas);
    Audio_DrawSyncGroupDebug(canvas);
    EXPECT_THAT(canvas.shown,
                HasSubstr("Active Sources|1|1|0|0|65536|wav       |000000ff|Audio Sync Count 1"));
    EXPECT_THAT(canvas.shown, HasSubstr("Channel 0 : mono : 0 bytes 1 channels 48000 hz"));
}

}  // namespace
}  // namespace skl::test

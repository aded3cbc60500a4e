// Real Ogg streams, compared with the same files decoded in one piece.
#include <cmath>
#include <random>

#include "runtime/audio/ogg/channel.h"
#include "runtime/audio/ogg/decoder.h"
#include "runtime/audio/script_sounds.h"
#include "runtime/audio/state.h"
#include "tests/runtime/audio/audio_test.h"
#include "tests/support/ogg_pages.h"

namespace skl::test {
namespace {

using pack::SoundKind;
using ::testing::Each;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using Streams = AudioTest;

// The first channel.
std::vector<float> decoded(const std::string& name) {
    const Bytes image = test_stream(name);
    OggDecoder decoder;
    EXPECT_EQ(decoder.Open({name, "", image, nullptr}), 0);
    std::vector<float> samples;
    for (Bytes frame(decoder.FrameSize()); decoder.Read(frame) > 0;)
        samples.push_back(ByteReader(frame).i16() / 32768.0f);
    return samples;
}

// The first frame that is not `expected(frame)`, or -1.
int first_difference(const std::vector<float>& heard, const std::function<float(int)>& expected) {
    for (int frame = 0; frame < std::ssize(heard); ++frame)
        if (std::fabs(heard[frame] - expected(frame)) > 1e-4f) return frame;
    return -1;
}

TEST_F(Streams, EveryKindSoundsTheSame) {
    const std::vector<float> reference = decoded("stereo");
    ASSERT_EQ(reference.size(), 2u * kRate);
    EXPECT_NEAR(*std::max_element(reference.begin(), reference.end()), 0.5f, 0.05f);

    bundle.write("music.ogg", as_text(test_stream("stereo")));
    start({ogg_sound("stereo"),
           ogg_sound("stereo", SoundKind::Decompressed),
           {.name = "file", .kind = SoundKind::Streamed, .file = "music.ogg"}});
    for (const int sound : {0, 1, 2, Audio_CreateStream("music.ogg")}) {
        SCOPED_TRACE(sound);
        EXPECT_EQ(Audio_GetSoundLength(sound), 2);
        const int instance = Audio_PlaySound(sound, 0, false);
        EXPECT_EQ(
            first_difference(mix(2 * kRate - 1).left, [&](int frame) { return reference[frame] * kCentre; }),
            -1);
        run(4);
        EXPECT_FALSE(Audio_IsPlaying(instance));
        EXPECT_EQ(Audio_GetTrackPosition(instance), 0);
        EXPECT_THAT(take_events(), ElementsAre(ended(instance, sound, false)));
    }
}

TEST_F(Streams, ASeekHoldsFromTheMomentItIsAskedFor) {
    const std::vector<float> reference = decoded("stereo");
    start({ogg_sound("stereo")});
    const int music = Audio_PlaySound(0, 0, false);
    // The first comes in the frame of the play, with nothing to fade over from.
    for (const auto& [seconds, fade] : {std::pair{1.5f, 0}, {0.25f, SOggChannel::kFadeFrames}}) {
        Audio_SetTrackPosition(music, seconds);
        EXPECT_EQ(Audio_GetTrackPosition(music), seconds);
        const int from = static_cast<int>(seconds * kRate) + fade;
        mix(fade);
        EXPECT_EQ(first_difference(mix(kRate / 4 - fade).left,
                                   [&](int frame) { return reference[from + frame] * kCentre; }),
                  -1);
        EXPECT_EQ(Audio_GetTrackPosition(music), seconds + 0.25f);
    }
    Audio_SetTrackPosition(music, 99);
    run(1);
    EXPECT_FALSE(Audio_IsPlaying(music));
}

TEST_F(Streams, ASeekThatTheWorkerTakesLateNeitherClicksNorLosesTime) {
    const std::vector<float> reference = decoded("stereo");
    start({ogg_sound("stereo")});
    const int music = Audio_PlaySound(0, 0, false);
    constexpr int kLate = 700;
    // From the middle of a block, from near its end, and from where the whole stream is queued already.
    for (const auto& [played, to] : {std::pair{30000, 5011}, {11300, 80001}, {13000, 77}}) {
        mix(played);
        Audio_SetTrackPosition(music, static_cast<float>(to) / kRate);
        Bytes late(kLate * g_Audio.offline->format().frame_size());
        g_Audio.offline->render(late);
        std::vector<float> heard = mix(SOggChannel::kFadeFrames).left;
        heard.insert(heard.begin(), ByteReader(ByteView(late).last(2 * sizeof(float))).f32());
        // The tone itself moves by up to 0.037 from one sample to the next.
        for (size_t i = 1; i < heard.size(); ++i) ASSERT_LT(std::fabs(heard[i] - heard[i - 1]), 0.045f) << to;

        const int from = to + kLate + SOggChannel::kFadeFrames;
        EXPECT_EQ(
            first_difference(mix(200).left, [&](int frame) { return reference[from + frame] * kCentre; }),
            -1);
        EXPECT_FLOAT_EQ(Audio_GetTrackPosition(music), static_cast<float>(from + 200) / kRate);
    }
    const int from = 77 + kLate + SOggChannel::kFadeFrames + 200;
    EXPECT_EQ(first_difference(mix(kRate).left, [&](int frame) { return reference[from + frame] * kCentre; }),
              -1);
}

TEST_F(Streams, LoopPointsAreExact) {
    const std::vector<float> reference = decoded("stereo");
    start({ogg_sound("stereo")});
    Audio_SetLoopStart(0, 0.25);
    Audio_SetLoopEnd(0, 0.5);
    const int music = Audio_PlaySound(0, 0, true);
    const auto looped = [&](int frame) {
        return reference[frame < 12000 ? frame : 12000 + frame % 12000] * kCentre;
    };
    EXPECT_EQ(first_difference(mix(kRate + 6000).left, looped), -1);
    EXPECT_EQ(Audio_GetTrackPosition(music), 0.375f);

    Audio_SetLoop(music, false);
    run(110);
    EXPECT_FALSE(Audio_IsPlaying(music));
}

TEST_F(Streams, TheShortestLoopsAreExactToo) {
    const std::vector<float> reference = decoded("stereo");
    start({ogg_sound("stereo")});
    Audio_SetLoopStart(0, 0.25);
    for (const int length : {1, 7, 3001}) {
        Audio_SetLoopEnd(0, (12000.5 + length) / kRate);
        const int music = Audio_PlaySound(0, 0, true);
        const auto looped = [&](int frame) { return frame < 12000 ? frame : 12000 + frame % 12000 % length; };
        EXPECT_EQ(
            first_difference(mix(23998).left, [&](int frame) { return reference[looped(frame)] * kCentre; }),
            -1)
            << length;
        EXPECT_EQ(Audio_GetTrackPosition(music), static_cast<float>(looped(23998)) / kRate) << length;
        Audio_StopSound(music);
        run(5);
    }
}

TEST_F(Streams, ALoopWhoseEndMovesBehindThePositionGoesOnFromItsStart) {
    start({ogg_sound("stereo")});
    const int music = Audio_PlaySound(0, 0, true);
    mix(kRate);
    Audio_SetLoopStart(music, 0.25);
    Audio_SetLoopEnd(music, 0.5);
    mix(kRate + kRate / 8);
    EXPECT_EQ(Audio_GetTrackPosition(music), 0.375f);

    Audio_SetTrackPosition(music, 1);
    mix(kRate / 2);
    EXPECT_EQ(Audio_GetTrackPosition(music), 1.5f);
    run(30);
    EXPECT_FALSE(Audio_IsPlaying(music)) << "but whoever is set behind the loop plays to the end";
}

TEST_F(Streams, MusicThatIsPausedAndMovedFadesOutWhereItWas) {
    const std::vector<float> reference = decoded("stereo");
    start({ogg_sound("stereo")});
    const int music = Audio_PlaySound(0, 0, false);
    mix(12000);
    Audio_PauseSound(music);
    Audio_SetTrackPosition(music, 1);
    const auto fading = [&](int frame) {
        return reference[12000 + frame] * kCentre * (1 - static_cast<float>(frame) / 200);
    };
    EXPECT_EQ(first_difference(mix(200).left, fading), -1);
    EXPECT_THAT(mix(200).left, Each(0));
    Audio_ResumeSound(music);
    mix(kRate / 2);
    EXPECT_EQ(Audio_GetTrackPosition(music), 1.5f);
}

TEST_F(Streams, APauseHoldsThroughThePlayAndASeek) {
    start({ogg_sound("stereo")});
    const int music = Audio_PlaySound(0, 0, false);
    Audio_PauseSound(music);
    EXPECT_THAT(mix(2000).left, Each(0));
    Audio_SetTrackPosition(music, 1);
    EXPECT_THAT(mix(2000).left, Each(0));
    EXPECT_TRUE(Audio_IsPaused(music));
    Audio_ResumeSound(music);
    mix(kRate / 2);
    EXPECT_EQ(Audio_GetTrackPosition(music), 1.5f);
}

TEST_F(Streams, RunningDryIsNotTheEndAndEveryVoiceCanStream) {
    start({ogg_sound("stereo")});
    Audio_SetChannelCount(5);
    for (int voice = 0; voice < 6; ++voice) Audio_PlaySound({.sound = 0, .pitch = 16});
    run(3);
    EXPECT_THAT(take_events(), ElementsAre());
    run(20);
    EXPECT_EQ(take_events().size(), 6u);
}

TEST_F(Streams, WhatCannotBeOpenedEndsWithAMessage) {
    start({{"noise", SoundKind::Compressed, Bytes(500, 7)},
           ogg_sound("three_channels"),
           {"noise", SoundKind::Decompressed, Bytes(500, 7)},
           {.name = "lost", .kind = SoundKind::Streamed}});
    EXPECT_THAT(take_console(), HasSubstr("Error -132 opening ogg stream for noise"));
    for (const int sound : {0, 1}) {
        const int instance = Audio_PlaySound(sound, 0, false);
        run(2);
        EXPECT_THAT(take_console(), HasSubstr("Error (thread index 0): ov_open_callbacks returned -13"));
        EXPECT_THAT(take_events(), ElementsAre(ended(instance, sound, false)));
    }
    EXPECT_EQ(Audio_PlaySound(2, 0, false), -1);
    EXPECT_EQ(Audio_PlaySound(3, 0, false), -1);
    EXPECT_THAT(take_console(), HasSubstr("could not find audio file for sound lost"));
    run(2);
    EXPECT_THAT(take_events(), ElementsAre());
}

TEST_F(Streams, DamagedFilesStillEnd) {
    std::mt19937 random(1);
    for (int round = 0; round < 20; ++round) {
        pack::Sound sound = ogg_sound("stereo", round % 4 ? SoundKind::Compressed : SoundKind::Decompressed);
        sound.data[random() % sound.data.size()] ^= 0x55;
        if (round % 2) sound.data.resize(random() % sound.data.size());
        start({sound});
        const int instance = Audio_PlaySound({.sound = 0, .loop = true, .offset = 0.5f, .pitch = 4});
        run(20);
        Audio_SetLoop(instance, false);
        run(40);
        EXPECT_FALSE(Audio_IsPlaying(instance)) << round;
    }
}

TEST_F(Streams, ADestroyedStreamGivesUpItsIdOnceItIsSilent) {
    bundle.write("a.ogg", as_text(test_stream("mono")));
    start({});
    const int stream = Audio_CreateStream("a.ogg");
    Audio_PlaySound(stream, 0, true);
    run(1);
    EXPECT_TRUE(Audio_DestroyStream(stream));
    EXPECT_FALSE(Audio_SoundExists(stream));
    EXPECT_EQ(Audio_CreateStream("a.ogg"), stream + 1);
    run(1);
    EXPECT_EQ(Audio_CreateStream("a.ogg"), stream);
    EXPECT_EQ(Audio_CreateStream("b.ogg"), -1);
}

TEST_F(Streams, ASyncGroupMixesItsTracksInStep) {
    const std::vector<float> reference = decoded("mono");
    pack::Sound quiet = ogg_sound("mono");
    quiet.volume = 0.5f;
    start({ogg_sound("mono"), quiet, steady_sound()});
    const int group = Audio_CreateSyncGroup(true);
    EXPECT_EQ(Audio_PlayInSyncGroup(group, 0), 0);
    EXPECT_EQ(Audio_PlayInSyncGroup(group, 1), 1);
    EXPECT_EQ(Audio_PlayInSyncGroup(group, 2), -1);
    EXPECT_EQ(Audio_PlayInSyncGroup(group + 1, 0), -1);
    EXPECT_EQ(Audio_GetSyncGroupTrackPosition(group), -1);

    for (int round = 0; round < 2; ++round) {
        Audio_StartSyncGroup(group);
        EXPECT_EQ(
            first_difference(mix(45000).left, [&](int frame) { return 1.5f * reference[frame % 24000]; }),
            -1);
        // It fades out and in, as voices do.
        call("audio_pause_all");
        mix(100);
        EXPECT_THAT(mix(100).left, Each(0));
        EXPECT_TRUE(Audio_IsSyncGroupPaused(group));
        EXPECT_EQ(Audio_GetSyncGroupTrackPosition(group), 21000.0f / kRate);
        call("audio_resume_all");
        mix(1);
        EXPECT_NEAR(mix(1).left[0], 1.5f * reference[21001], 1e-4f);
        call("audio_stop_all");
        EXPECT_NE(mix(100).left[1], 0);
        EXPECT_THAT(mix(100).left, Each(0));
        EXPECT_FALSE(Audio_IsSyncGroupPlaying(group));
        EXPECT_EQ(Audio_GetSyncGroupTrackPosition(group), 0);
    }
}

TEST_F(Streams, ASyncGroupFollowsAllCommandsOfATick) {
    const std::vector<float> reference = decoded("mono");
    start({ogg_sound("mono")});
    const int group = Audio_CreateSyncGroup(true);
    Audio_PlayInSyncGroup(group, 0);
    const auto plays_from_its_start = [&] {
        return first_difference(mix(9000).left, [&](int frame) { return reference[frame]; }) == -1 &&
               Audio_GetSyncGroupTrackPosition(group) == 9000.0f / kRate;
    };
    Audio_StartSyncGroup(group);
    EXPECT_TRUE(plays_from_its_start());
    Audio_StopSyncGroup(group);
    Audio_StartSyncGroup(group);
    EXPECT_TRUE(plays_from_its_start());

    Audio_StopSyncGroup(group);
    Audio_PauseAll();
    Audio_ResumeAll();
    mix(100);
    EXPECT_THAT(mix(9000).left, Each(0));
    EXPECT_EQ(Audio_GetSyncGroupTrackPosition(group), 0);
    Audio_StartSyncGroup(group);
    Audio_PauseAll();
    EXPECT_THAT(mix(5000).left, Each(0));
    EXPECT_TRUE(Audio_IsSyncGroupPaused(group));
    Audio_ResumeAll();
    EXPECT_TRUE(plays_from_its_start());
}

TEST_F(Streams, ASyncGroupPlaysTracksOfAnyLengthAndRateButOneChannelCount) {
    const std::vector<float> reference = decoded("mono");
    pack::Sound slow = ogg_sound("mono");  // lasts twice as long
    slow.volume = 0.5f;
    constexpr int kRateInHeader = 40;
    const int half = kRate / 2, length = static_cast<int>(reference.size());
    std::memcpy(&slow.data[kRateInHeader], &half, sizeof half);
    mend_checksums(slow.data);
    start({ogg_sound("mono"), slow, ogg_sound("stereo")});
    const int group = Audio_CreateSyncGroup(true);
    EXPECT_EQ(Audio_PlayInSyncGroup(group, 0), 0);
    EXPECT_EQ(Audio_PlayInSyncGroup(group, 2), -1);
    EXPECT_THAT(take_console(),
                HasSubstr("stereo has 2 channels, and the first track of its sync group has 1"));
    EXPECT_EQ(Audio_PlayInSyncGroup(group, 1), 1);

    Audio_StartSyncGroup(group);
    const auto both = [&](int frame) {
        const int place = frame / 2 % length, next = (frame + 1) / 2 % length;
        return reference[frame % length] + (reference[place] + reference[next]) / 4;
    };
    EXPECT_EQ(first_difference(mix(3 * length).left, both), -1);
    EXPECT_EQ(Audio_GetSyncGroupTrackPosition(group), static_cast<float>(length) / kRate);
    mix(length + 480);
    EXPECT_EQ(Audio_GetSyncGroupTrackPosition(group), 0.01f);
}

TEST_F(Streams, ATracksGainIsRampedOverOneBlockOfItsGroup) {
    constexpr int kBlock = 8192;
    const std::vector<float> reference = decoded("mono");
    start({ogg_sound("mono")});
    const int group = Audio_CreateSyncGroup(true);
    Audio_PlayInSyncGroup(group, 0);
    Audio_StartSyncGroup(group);
    mix(100);
    Audio_SetSoundGain(0, 0, 0);
    Audio_Tick();
    // Two blocks are mixed ahead.
    EXPECT_EQ(first_difference(mix(4 * kBlock).left,
                               [&](int frame) {
                                   const float into_third = static_cast<float>(frame + 100) / kBlock - 2;
                                   return std::clamp(1 - into_third, 0.0f, 1.0f) *
                                          reference[(frame + 100) % reference.size()];
                               }),
              -1);
}

TEST_F(Streams, AnEmptyStreamEndsAlthoughItLoops) {
    start({ogg_sound("empty")});
    const int instance = Audio_PlaySound(0, 0, true);
    const int group = Audio_CreateSyncGroup(true);
    Audio_PlayInSyncGroup(group, 0);
    Audio_StartSyncGroup(group);
    take_console();
    run(25);
    EXPECT_FALSE(Audio_IsPlaying(instance) || Audio_IsSyncGroupPlaying(group));
    EXPECT_EQ(take_console(), "") << "it must end, not fail";
}

TEST_F(Streams, ASyncGroupEndsByItselfOrFails) {
    start({ogg_sound("mono"), {"noise", SoundKind::Compressed, Bytes(500, 7)}});
    const int group = Audio_CreateSyncGroup(false);
    Audio_PlayInSyncGroup(group, 0);
    Audio_StartSyncGroup(group);
    run(24);
    EXPECT_TRUE(Audio_IsSyncGroupPlaying(group));
    run(15);
    EXPECT_FALSE(Audio_IsSyncGroupPlaying(group));

    Audio_PlayInSyncGroup(group, 1);
    Audio_StartSyncGroup(group);
    run(1);
    EXPECT_THAT(take_console(), HasSubstr("failed to open stream file!"));
    EXPECT_EQ(Audio_CreateSyncGroup(false), group);
}

}  // namespace
}  // namespace skl::test

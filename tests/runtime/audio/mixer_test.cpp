// What comes out of the mixer, sample by sample, and the rules of the layer under it.
#include "runtime/audio/al/al.h"
#include "runtime/audio/emitters.h"
#include "tests/runtime/audio/audio_test.h"

namespace skl::test {
namespace {

using namespace al;
using ::testing::Each;
using ::testing::FloatNear;
using ::testing::Pointwise;
using Mixer = AudioTest;

// The sample numbers of a counting sound.
std::vector<float> counts(std::vector<float> samples) {
    for (float& sample : samples) sample *= 32768 / kCentre;
    return samples;
}

auto are_near(std::vector<float> expected) { return Pointwise(FloatNear(0.02f), expected); }

TEST_F(Mixer, LevelsOfPlainSounds) {
    pack::Sound quiet = steady_sound();
    quiet.volume = 0.5f;
    start({quiet, wav_sound({8192, -16384, 8192, -16384, 0, 0}, 2)});
    const int instance = Audio_PlaySound(0, 0, false);
    EXPECT_THAT(mix(8).right, Each(FloatNear(0.25f * kCentre, 1e-6f)));

    // A source's gain is capped at 1; the master gain is not.
    Audio_SetSoundGain(instance, 10, 0);
    Audio_SetMasterGain(0, 2);
    mix(8);
    EXPECT_THAT(mix(8).left, Each(FloatNear(kCentre, 1e-6f)));

    Audio_StopAll(true);
    Audio_PlaySound(1, 0, false);
    const Stereo out = mix(1);
    EXPECT_NEAR(out.left[0], 0.5f * kCentre, 1e-6f);
    EXPECT_NEAR(out.right[0], -kCentre, 1e-6f);
}

TEST_F(Mixer, AGainChangeIsRampedOverOneBlock) {
    start({steady_sound()});
    const int instance = Audio_PlaySound(0, 0, false);
    mix(4);
    Audio_StopSound(instance);
    const float full = 0.5f * kCentre;
    EXPECT_THAT(mix(4).left, Pointwise(FloatNear(1e-6f), {full, full * 0.75f, full * 0.5f, full * 0.25f}));
    EXPECT_THAT(mix(4).left, Each(0));
}

TEST_F(Mixer, PitchAndRateResampleLinearly) {
    start({counting_sound(100), wav_sound({0, 100, 200, 300}, 1, kRate / 4)});
    Audio_PlaySound({.sound = 0, .pitch = 1.5f});
    EXPECT_THAT(counts(mix(3).left), are_near({0, 1.5f, 3}));
    EXPECT_THAT(counts(mix(2).left), are_near({4.5f, 6}));
    Audio_StopAll(true);
    Audio_PlaySound(1, 0, false);
    EXPECT_THAT(counts(mix(6).left), are_near({0, 25, 50, 75, 100, 125}));
}

TEST_F(Mixer, LoopsWithoutAGapAtAnyPitch) {
    start({counting_sound(300)});
    Audio_SetLoopStart(0, 100.5 / kRate);
    Audio_SetLoopEnd(0, 200.5 / kRate);
    const int instance = Audio_PlaySound(0, 0, true);
    mix(198);
    Audio_SetSoundPitch(instance, 0.5f);
    EXPECT_THAT(counts(mix(6).left), are_near({198, 198.5f, 199, 149.5f, 100, 100.5f}));
    Audio_SetSoundPitch(instance, 250);  // more than twice around for each frame
    EXPECT_THAT(counts(mix(4).left), are_near({101, 151, 101, 151}));

    Audio_SetLoop(instance, false);
    mix(1);
    EXPECT_FALSE(Audio_IsPlaying(instance));
}

TEST_F(Mixer, ALoopWhoseEndMovesBehindThePositionGoesOnFromItsStart) {
    start({counting_sound(300)});
    Audio_SetLoopStart(0, 100.5 / kRate);
    Audio_PlaySound(0, 0, true);
    mix(290);
    Audio_SetLoopEnd(0, 200.5 / kRate);
    EXPECT_THAT(counts(mix(12).left), are_near({290, 291, 292, 293, 294, 295, 296, 297, 298, 299, 100, 101}));
    EXPECT_NEAR(counts(mix(98).left)[97], 199, 0.02f);
    EXPECT_THAT(counts(mix(2).left), are_near({100, 101}));
}

TEST_F(Mixer, ASoundThatIsSetBehindItsLoopEnds) {
    start({counting_sound(300)});
    Audio_SetLoopStart(0, 100.5 / kRate);
    Audio_SetLoopEnd(0, 200.5 / kRate);
    const int moved = Audio_PlaySound(0, 0, true);
    mix(250);
    Audio_SetTrackPosition(moved, 290.5f / kRate);
    EXPECT_THAT(counts(mix(12).left), are_near({290, 291, 292, 293, 294, 295, 296, 297, 298, 0, 0, 0}));
    EXPECT_FALSE(Audio_IsPlaying(moved));
    const int started_there = Audio_PlaySound({.sound = 0, .loop = true, .offset = 290.5f / kRate});
    mix(12);
    EXPECT_FALSE(Audio_IsPlaying(started_there));
}

TEST_F(Mixer, APauseIsRampedOverOneBlockAndLosesNothing) {
    start({steady_sound()});
    const int instance = Audio_PlaySound(0, 0, false);
    Audio_PauseSound(instance);
    EXPECT_THAT(mix(4).left, Each(0)) << "nothing of it has been heard yet";
    Audio_ResumeSound(instance);
    const float full = 0.5f * kCentre;
    EXPECT_THAT(mix(4).left, Each(FloatNear(full, 1e-6f)));

    Audio_PauseSound(instance);
    EXPECT_THAT(mix(4).left, Pointwise(FloatNear(1e-6f), {full, full * 0.75f, full * 0.5f, full * 0.25f}));
    EXPECT_THAT(mix(4).left, Each(0));
    EXPECT_EQ(Audio_GetTrackPosition(instance), 4.0f / kRate);
    Audio_ResumeSound(instance);
    EXPECT_THAT(mix(4).left, Pointwise(FloatNear(1e-6f), {0.0f, full * 0.25f, full * 0.5f, full * 0.75f}));
    EXPECT_NEAR(mix(1).left[0], full, 1e-6f);
}

TEST_F(Mixer, ASoundThatIsPausedAndMovedFadesOutWhereItWas) {
    start({counting_sound(300)});
    const int instance = Audio_PlaySound(0, 0, false);
    const auto pause = [&] { Audio_PauseSound(instance); };
    const auto move = [&] { Audio_SetTrackPosition(instance, 200.5f / kRate); };
    for (const bool pause_first : {true, false}) {
        Audio_SetTrackPosition(instance, 0);
        Audio_ResumeSound(instance);
        mix(100);
        pause_first ? pause() : move();
        pause_first ? move() : pause();
        EXPECT_THAT(counts(mix(4).left), are_near({100, 101 * 0.75f, 102 * 0.5f, 103 * 0.25f}));
        EXPECT_THAT(mix(4).left, Each(0));
        EXPECT_EQ(Audio_GetTrackPosition(instance), 200.0f / kRate);
    }
}

TEST_F(Mixer, AnOffsetAtTheEndMakesNothing) {
    start({steady_sound(100)});
    const int instance = Audio_PlaySound({.sound = 0, .loop = true, .offset = 5});
    EXPECT_THAT(mix(16).left, Each(0));
    EXPECT_FALSE(Audio_IsPlaying(instance));
}

TEST_F(Mixer, ASoundStartsAsLateInTheBlockAsItsFrameCame) {
    start({steady_sound()});
    mix(1);
    clock.advance(1000);
    Audio_Tick();
    Audio_PlaySound(0, 0, false);
    const Stereo out = mix(100);
    EXPECT_EQ(out.left[47], 0);
    EXPECT_GT(out.left[48], 0);
}

TEST_F(Mixer, PanningAndFalloff) {
    struct Case {
        int model;
        float x;
        float left;
        float right;
    };
    // Reference distance 10, maximum 50, factor 1. The listener starts with +x on the left.
    const Case cases[] = {
        {0, 20, 1, 0},       {0, -20, 0, 1},    {0, 0, kCentre, kCentre},
        {1, 100, 0.1f, 0},   {2, 100, 0.2f, 0}, {3, 30, 0.5f, 0},
        {4, 100, 0, 0},      {5, 100, 0.1f, 0}, {6, 100, 0.2f, 0},
        {7, 25, 0.3162f, 0}, {8, 50, 0, 0},     {0, NAN, kCentre, kCentre},
    };
    start({steady_sound()});
    for (const Case& test : cases) {
        SCOPED_TRACE(testing::Message() << "model " << test.model << " at " << test.x);
        Audio_SetFalloffModel(test.model);
        call("audio_play_sound_at", 0, test.x, 0, 0, 10, 50, 1, false, 0);
        const Stereo out = mix(1);
        EXPECT_NEAR(out.left[0], test.left / 2, 1e-4f);
        EXPECT_NEAR(out.right[0], test.right / 2, 1e-4f);
        Audio_StopAll(true);
    }

    // The source is used again, without the falloff it had.
    Audio_SetFalloffModel(4);
    call("audio_play_sound_at", 0, 100, 0, 0, 10, 50, 1, false, 0);
    Audio_StopAll(true);
    Audio_PlaySound(0, 0, false);
    EXPECT_NEAR(mix(1).left[0], kCentre / 2, 1e-6f);
}

TEST_F(Mixer, AnApproachingEmitterSoundsHigher) {
    start({counting_sound(100)});
    const int emitter = Audio_CreateEmitter();
    Audio_SetEmitterPosition(emitter, {200, 0, 0});
    Audio_SetEmitterVelocity(emitter, {-343.3f / 2, 0, 0});
    Audio_PlaySound(SoundPlayParams::InitOnEmitter(emitter, 0, false, 0));
    EXPECT_NEAR(mix(11).left[10] * 32768, 20, 0.01f);
}

TEST_F(Mixer, SixteenBitSurroundOutputClips) {
    Audio_Settings().offline_format = {kRate, 6, 2};
    start({wav_sound({32767, -32768, 0, 0}, 2)});
    Audio_SetMasterGain(0, 10);
    Audio_PlaySound(0, 0, false);
    const Bytes out = Audio_MixOffline(1);
    const auto frame = ByteReader(out).read<std::array<int16_t, 6>>();
    EXPECT_THAT(frame, testing::ElementsAre(32767, -32768, testing::AllOf(testing::Ge(-4), testing::Le(0)), 0,
                                            32767, -32768));
}

TEST_F(Mixer, TheLayerRefusesBadValues) {
    start({});
    const int source = alGenSource();
    const int buffer = alGenBuffer();
    const Bytes samples(6);
    const std::pair<std::function<void()>, int> cases[] = {
        {[&] { alSourcef(source, AL_PITCH, -1); }, AL_INVALID_VALUE},
        {[&] { alSourcef(source, AL_MIN_GAIN, 1.5f); }, AL_INVALID_VALUE},
        {[&] { alSourcef(source, AL_LOOPING, 1); }, AL_INVALID_ENUM},
        {[&] { alGetSourcei(source + 1, AL_LOOPING); }, AL_INVALID_NAME},
        {[&] { alSourceUnqueueBuffer(source); }, AL_INVALID_VALUE},
        {[&] { alBufferData(buffer, AL_FORMAT_STEREO16, samples, kRate); }, AL_INVALID_VALUE},
        {[&] { alBufferData(buffer, 0x1204, samples, kRate); }, AL_INVALID_ENUM},
        {[&] { alSourcePlay(source), alSourcei(source, AL_BUFFER, buffer); }, AL_INVALID_VALUE},
    };
    for (const auto& [action, error] : cases) {
        action();
        EXPECT_EQ(alGetError(), error);
        EXPECT_EQ(alGetError(), AL_NO_ERROR);
    }
}

TEST_F(Mixer, WavImagesAreCheckedNotTrusted) {
    start({});
    const Bytes good = wav_sound({1, 2, 3, 4}, 2, 44100).data;
    const auto patched = [&](size_t offset, uint8_t value) {
        Bytes image = good;
        image[offset] = value;
        return image;
    };
    Bytes extra_chunk = good;
    const ByteView odd_chunk = as_bytes(std::string_view("note\1\0\0\0x\0", 10));
    extra_chunk.insert(extra_chunk.begin() + 36, odd_chunk.begin(), odd_chunk.end());
    EXPECT_EQ(alGetBufferi(ZVOpenAL_LoadWavFromMemory(extra_chunk), AL_SIZE), 8);

    // The tag, no format before the data, a short format, floats, 3 channels, 24 bits, half a frame, too
    // long.
    for (const Bytes& bad :
         {patched(0, 'X'), patched(12, 'x'), patched(16, 14), patched(20, 3), patched(22, 3), patched(34, 24),
          patched(40, 6), patched(43, 0xFF), wav_sound({1, 2}, 1, 0).data})
        EXPECT_EQ(ZVOpenAL_LoadWavFromMemory(bad), 0);
    for (size_t size = 0; size < good.size(); ++size)
        EXPECT_EQ(ZVOpenAL_LoadWavFromMemory(ByteView(good).first(size)), 0);
}

}  // namespace
}  // namespace skl::test

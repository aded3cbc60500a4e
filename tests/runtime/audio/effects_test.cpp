// Each effect on its samples, and buses as scripts use them.
#include <cmath>

#include "runtime/audio/effects/bus.h"
#include "runtime/audio/emitters.h"
#include "runtime/core/values/variables.h"
#include "tests/runtime/audio/audio_test.h"

namespace skl::test {
namespace {

using ::testing::Each;
using ::testing::FloatNear;
using ::testing::HasSubstr;
using ::testing::Pointwise;
using Type = AudioEffectType;
using Samples = std::vector<float>;

RValue get(ZVObjectBase& object, const char* name, int index = kNoIndex) {
    return Variable_ReadSlot(object, Code_Variable_MemberSlot(name), index);
}

void set(ZVObjectBase& object, const char* name, RValue value, int index = kNoIndex) {
    Variable_WriteSlot(object, Code_Variable_MemberSlot(name), index, std::move(value));
}

Samples impulse(int frames) {
    Samples samples(frames);
    samples[0] = 1;
    return samples;
}

class Effects : public AudioTest {
public:
    // One side of a mono signal that went through one effect on the main bus.
    Samples through(Type type, std::map<std::string, double> params, const Samples& input,
                    Samples Stereo::*side = &Stereo::left) {
        std::vector<int16_t> samples;
        for (const float sample : input) samples.push_back(static_cast<int16_t>(sample * 16384));
        samples.push_back(0);
        start({wav_sound(samples)});
        Audio_SetMasterGain(0, 2 / kCentre);
        ZVObjectBase* initial = Struct_Create();
        for (const auto& [name, value] : params) initial->SetMember(name, value);
        set(*Audio_GetMainBus().object(), "effects", AudioEffect_CreateStruct(type, initial), 0);
        Audio_PlaySound(0, 0, false);
        return mix(static_cast<int>(input.size())).*side;
    }
};

auto are_near(const Samples& expected) { return Pointwise(FloatNear(1e-3f), expected); }

TEST_F(Effects, GainAndBypass) {
    EXPECT_THAT(through(Type::Gain, {}, {1, -0.5f}), are_near({0.5f, -0.25f}));
    for (size_t type = 0; type < kAudioEffectTypeCount; ++type)
        EXPECT_THAT(through(static_cast<Type>(type), {{"bypass", 1}}, {1, -0.3f, 0.2f}),
                    are_near({1, -0.3f, 0.2f}));
}

TEST_F(Effects, BitcrusherRoundsAndHolds) {
    EXPECT_THAT(through(Type::Bitcrusher, {{"factor", 1}, {"resolution", 2}, {"mix", 1}},
                        {0.4f, 0.6f, -0.2f, -0.6f, -0.9f}),
                are_near({0, 1, 0, -0.5f, -1}));
    EXPECT_THAT(
        through(Type::Bitcrusher, {{"factor", 3}, {"resolution", 16}, {"mix", 1}}, {0.1f, 0.2f, 0.3f, 0.4f}),
        are_near({0.1f, 0.1f, 0.1f, 0.4f}));
}

TEST_F(Effects, DelayEchoes) {
    EXPECT_THAT(through(Type::Delay, {{"time", 2.0 / kRate}, {"feedback", 0.5}, {"mix", 0.5}}, impulse(7)),
                are_near({0.5f, 0, 0, 0.5f, 0, 0, 0.25f}));
    EXPECT_THAT(through(Type::Delay, {{"time", 5}, {"mix", 1}}, impulse(7)), Each(0));
}

TEST_F(Effects, FiltersPassTheirOwnEnd) {
    const Samples steady(4000, 1);
    Samples highest(4000, 1);
    for (size_t i = 0; i < highest.size(); i += 2) highest[i] = -1;
    EXPECT_NEAR(through(Type::LPF2, {}, steady).back(), 1, 1e-3f);
    EXPECT_NEAR(through(Type::LPF2, {}, highest).back(), 0, 1e-3f);
    EXPECT_NEAR(through(Type::HPF2, {}, steady).back(), 0, 1e-3f);
    EXPECT_NEAR(through(Type::HPF2, {}, highest).back(), 1, 1e-3f);
}

TEST_F(Effects, ReverbAnswersAfterItsShortestComb) {
    const Samples tail = through(Type::Reverb1, {{"mix", 1}}, impulse(20000));
    EXPECT_THAT(Samples(tail.begin(), tail.begin() + 1116), Each(0));
    EXPECT_NEAR(tail[1116], 0.015f, 1e-5f);
    EXPECT_GT(*std::max_element(tail.end() - 1000, tail.end()), 1e-4f);

    const Samples right = through(Type::Reverb1, {{"mix", 1}}, impulse(1200), &Stereo::right);
    EXPECT_EQ(right[1116], 0) << "the sides differ, which widens the room";
    EXPECT_NEAR(right[1139], 0.015f, 1e-5f);
}

TEST_F(Effects, TremoloSwitchesAtItsRate) {
    const Samples out = through(Type::Tremolo, {{"rate", 10}, {"shape", 3}}, Samples(9600, 1));
    EXPECT_THAT((Samples{out[1200], out[3600], out[6000], out[8400]}), are_near({0, 1, 0, 1}));
}

TEST_F(Effects, ParametersAreClampedAndSlotsChecked) {
    Audio_Settings().offline_format.rate = 32000;
    start({});
    ZVObjectBase& crusher = *call("audio_effect_create", 0).object();
    ZVObjectBase& filter = *call("audio_effect_create", 4).object();
    set(crusher, "factor", 3.7);
    set(crusher, "mix", 2);
    set(filter, "cutoff", 30000);
    EXPECT_EQ(array_of(get(crusher, "factor"), get(crusher, "mix"), get(filter, "cutoff")),
              array_of(3, 1, 16000));
    EXPECT_EQ(get(filter, "type"), RValue::int32(4));
    EXPECT_TRUE(call("audio_effect_create", 7).is_undefined());

    AudioBus& bus = *Audio_CreateBus();
    EXPECT_EQ(get(bus, "effects").array()->GetLength(), 8);
    EXPECT_EQ(error_of([&] { set(bus, "effects", &filter, 8); }), "Invalid index 8 for array of size 8.");
    EXPECT_EQ(error_of([&] { get(bus, "effects", -1); }), "Invalid index -1 for array of size 8.");
    EXPECT_THAT(error_of([&] { set(bus, "effects", 1, 0); }), HasSubstr("must be either"));
    EXPECT_THAT(error_of([&] { set(bus, "effects", 1); }), HasSubstr("Cannot overwrite"));
}

TEST_F(Effects, AnEmitterKeepsItsBusAndPlaysThroughIt) {
    start({steady_sound()});
    const int emitter = Audio_CreateEmitter();
    Audio_PlaySound(SoundPlayParams::InitOnEmitter(emitter, 0, true, 0));
    const auto level = [&] { return mix(1).left[0] / (0.5f * kCentre); };
    AudioBus& bus = *Audio_CreateBus();
    set(bus, "effects", AudioEffect_CreateStruct(Type::Gain), 3);
    set(bus, "gain", 0.5);
    Audio_SetEmitterBus(emitter, &bus);
    GC_CollectAll();
    ASSERT_EQ(Audio_GetEmitterBus(emitter), &bus);
    EXPECT_NEAR(level(), 0.25f, 1e-6f);
    set(*get(bus, "effects", 3).object(), "gain", 4);
    EXPECT_NEAR(level(), 2, 1e-6f);
    set(bus, "bypass", true);
    EXPECT_NEAR(level(), 1, 1e-6f);

    const size_t objects = GC_ObjectCount();
    Audio_EmitterFree(emitter);
    GC_CollectAll();
    EXPECT_LT(GC_ObjectCount(), objects);
}

}  // namespace
}  // namespace skl::test

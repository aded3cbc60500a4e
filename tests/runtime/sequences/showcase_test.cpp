// One sequence with every kind of track that acts, from the data file and from a script, in every way of
// playing.
#include "runtime/audio/emitters.h"
#include "runtime/particles/system.h"
#include "runtime/storage/ds/registry.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"
#include "tests/runtime/sequences/sequence_test.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

using pack::Sequence;

constexpr int kLength = 20;
constexpr int kInner = 0, kOuter = 1;

pack::CurveChannel line(float from, float to) { return {{{0, from}, {1, to}}}; }

// Most things lie at x = 10 + 2 * head, each in a row of its own.
Track marching(float y) { return parameter(Track::kPosition, {{0, {10, y}}, {kLength, {50, y}}}); }

Sequence showcase(Sequence::LoopMode mode) {
    constexpr int kDot = SequenceTest::kDot;
    const Track along_curve{Track::kReal,
                            {{0, kLength, {{.curve = {{"", {line(10, 50), line(10, 10)}}}}}}},
                            {},
                            Track::kPosition};
    const Track red_to_green{Track::kColour, {{0, kLength, {{.curve_index = 0}}}}, {}, Track::kBlendMultiply};
    const Track blue{Track::kColour, {{0, 1, {{.colour = kOpaqueBlue}}}}, {}, Track::kBlendMultiply};
    const Track bar = showing(Track::kGraphic, kDot, 0, kLength,
                              {placed_at(64, 60), parameter(Track::kScale, {{0, {32, 1}}}), blue});
    const Track window = showing(Track::kGraphic, kDot, 0, kLength, {marching(60)});
    return {
        .length = kLength,
        .tracks = {showing(Track::kGraphic, kDot, 0, kLength, {along_curve, red_to_green}),
                   holding(Track::kGroup,
                           {placed_at(0, 20), blue,
                            showing(Track::kInstance, SequenceTest::kActor, 5, 10, {marching(0)})}),
                   showing(Track::kAudio, SequenceTest::kBeep, 8, 4,
                           {marching(0), parameter(Track::kGain, {{0, {0.5}}})}),
                   showing(Track::kSequence, kInner, 4, 12, {placed_at(0, 40)}),
                   holding(Track::kClipMask,
                           {holding(Track::kMask, {window}), holding(Track::kSubject, {bar})}),
                   {Track::kText, {{0, 10, {{.text = "Hello"}}}}, {placed_at(0, 90)}},
                   showing(Track::kParticle, 0, 12, 6, {marching(80)})},
        .loop_mode = mode,
        .speed = 60,
        .speed_per_game_frame = false,
        .volume = 0.5,
        .messages = {message_at(0, {"start"}), message_at(10, {"mid", "way"}), message_at(kLength, {"end"})},
        .moments = {{15, 0, {{.text = "moment"}}}}};
}

struct Play {
    const char* name;
    Sequence::LoopMode mode;
    int direction;
    int (*head_after)(int steps);
    const char* events;  // each with the head at which it came
};

const Play kPlays[] = {
    {"Forwards", Sequence::kOnce, 1, [](int steps) { return std::min(steps, kLength); },
     "start@1 mid@11 way@11 moment@16 end@20 "},
    {"Backwards", Sequence::kOnce, -1, [](int steps) { return std::max(kLength - steps, 0); },
     "end@19 moment@14 mid@9 way@9 start@0 "},
    {"Looping", Sequence::kLoop, 1, [](int steps) { return steps % kLength; },
     "start@1 mid@11 way@11 moment@16 end@0 start@1 mid@11 way@11 moment@16 end@0 start@1 "},
    {"PingPong", Sequence::kPingPong, 1,
     [](int steps) { return kLength - std::abs(kLength - steps % (2 * kLength)); },
     "start@1 mid@11 way@11 moment@16 end@19 moment@14 mid@9 way@9 start@1 "},
};

class Showcase : public SequenceTest, public testing::WithParamInterface<std::tuple<Play, bool>> {
public:
    Showcase() {
        open_window();
        script("moment", [this](ZVObjectBase& self) {
            log.push_back(&self == &instance(element) ? "moment" : "stranger");
        });
        game.curves = {{"c_fade", {line(255, 255), line(255, 0), line(0, 255), line(0, 0)}}};
        game.particle_emitters = {{.mode = pack::ParticleEmitter::kBurst, .sprite = kDot}};
        game.particle_systems = {{.emitters = {0}}};
        const Track stride = parameter(Track::kPosition, {{0, {10, 0}}, {4, {50, 0}}});
        game.sequences = {
            {"q_inner", 4, {showing(Track::kGraphic, kDot, 0, 4, {stride})}, Sequence::kLoop, 30, false}};
    }

    void start(const Sequence& sequence, bool by_script) {
        if (!by_script) {
            game.sequences.push_back(sequence);
            game.rooms[0].layers.push_back({"Placed", 1, pack::AssetLayer{.sequences = {{.asset = kOuter}}}});
        }
        boot();
        element = by_script ? play(build(sequence)) : g_World.room->sequence_elements.at(0);
    }

    // The row is empty but for one dot.
    static void expect_dot(bool shown, int x, int y, uint32_t colour) {
        EXPECT_EQ(lit_pixels({0, y - 4, kSide, 8}), shown ? 16 : 0) << "row " << y;
        for (const int corner : {-2, 1})
            EXPECT_THAT(pixel(x + corner, y + corner), IsColour(shown ? colour : kOpaqueBlack, 2))
                << "row " << y;
    }

    static void expect_picture(int head) {
        const int x = 10 + 2 * head, green = 255 * head / kLength;
        redraw();
        expect_dot(true, x, 10, Colour_FromRGB(255 - green, green, 0) | kAlphaMask);
        expect_dot(head >= 5 && head < 15, x, 20, kOpaqueBlue);
        expect_dot(head >= 4 && head < 16, 10 + (head + 4) % 8 * 5, 40, kOpaqueWhite);
        expect_dot(true, x, 60, kOpaqueBlue);
        expect_dot(head >= 12 && head < 18, x, 80, kOpaqueWhite);
        EXPECT_EQ(lit_pixels({0, 90, kSide, 38}) > 100, head < 10);
    }

    void expect_world(int head) {
        const CInstance& actor = *Object_Get(kActor)->instances.front();
        EXPECT_EQ(actor.HasFlag(InstanceFlag::kVisible), head >= 5 && head < 15);
        if (actor.HasFlag(InstanceFlag::kVisible)) {
            EXPECT_FLOAT_EQ(actor.i_x + actor.i_y, 10 + 2 * head + 20);
        }
        EXPECT_EQ(ParticleSystem_CountExisting().count, head >= 12 && head < 18);

        const TrackEvalNode& audio = node(element, 2);
        const bool sounding = head >= 8 && head < 12;
        EXPECT_EQ(Audio_IsPlaying(kBeep), sounding);
        if (!sounding) return;
        EXPECT_FLOAT_EQ(Audio_GetEmitterPosition(audio.emitterIndex).x, 10 + 2 * head);
        EXPECT_EQ(Audio_GetEmitterGain(audio.emitterIndex), 0.25f);
        if (last_head >= 8 && last_head < 12) {
            EXPECT_EQ(audio.soundIndex, sound) << "it must not begin again";
        }
        sound = audio.soundIndex;
    }

    int element = -1;
    int last_head = -1;
    int sound = -1;
};

TEST_P(Showcase, IsRightAtEveryHead) {
    const auto& [how, by_script] = GetParam();
    start(showcase(how.mode), by_script);
    call("layer_sequence_headpos", element, how.head_after(0));
    call("layer_sequence_headdir", element, how.direction);
    std::string events;
    for (int steps = 1; steps <= 2 * kLength + 2; ++steps) {
        step();
        GC_CollectAll();
        const int head = how.head_after(steps);
        SCOPED_TRACE(format("step %d, head %d", steps, head));
        ASSERT_EQ(call("layer_sequence_get_headpos", element), head);
        EXPECT_EQ(call("layer_sequence_is_finished", element),
                  how.mode == Sequence::kOnce && steps >= kLength);
        expect_picture(head);
        expect_world(head);
        if (HasFailure()) return;
        for (const std::string& event : take_log()) events += format("%s@%d ", event.c_str(), head);
        last_head = head;
    }
    EXPECT_EQ(events, how.events);
}

INSTANTIATE_TEST_SUITE_P(Sequences, Showcase, testing::Combine(testing::ValuesIn(kPlays), testing::Bool()),
                         [](const auto& test) {
                             return std::string(std::get<Play>(test.param).name) +
                                    (std::get<bool>(test.param) ? "ByScript" : "Packed");
                         });

class Lifetime : public Showcase {};

TEST_F(Lifetime, ThousandsOfFramesLeaveNothingBehind) {
    setup.window = WindowKind::None;
    boot();
    const auto census = [this] {
        step(3);
        GC_CollectAll();
        return std::vector<size_t>{GC_ObjectCount(),
                                   g_World.instances_by_id.size(),
                                   g_World.room->layers.element_by_id.size(),
                                   g_World.room->layers.by_id.size(),
                                   Audio_EmitterExists(0),
                                   size_t(ParticleSystem_CountExisting().count),
                                   size_t(DS_GetUsage(DsKind::Map).count),
                                   Audio_IsPlaying(kBeep)};
    };
    const auto churn = [this](int frames) {
        std::map<int, std::pair<int, RValue>> due;  // each lives to another head
        Sequence record = showcase(Sequence::kLoop);
        record.moments.clear();
        for (int frame = 0; frame < frames || !due.empty(); ++frame) {
            if (frame < frames && frame % 3 == 0 && !due.contains(frame + frame % 29)) {
                const RValue sequence = build(record);
                due[frame + frame % 29] = {play(sequence), sequence};
            }
            if (const auto ending = due.extract(frame)) {
                call("layer_sequence_destroy", ending.mapped().first);
                call("sequence_destroy", ending.mapped().second);
            }
            step();
        }
        for (int curve = 1; curve < frames; ++curve) call("animcurve_destroy", curve);
    };
    churn(60);
    const std::vector<size_t> before = census();
    churn(3000);
    EXPECT_EQ(census(), before);
    EXPECT_LT(Audio_CountEmitters().capacity, 20);
}

}  // namespace
}  // namespace skl::test

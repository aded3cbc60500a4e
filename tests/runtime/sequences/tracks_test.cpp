// Reading tracks from the data file, and evaluating them.
#include <set>

#include "runtime/audio/playback.h"
#include "runtime/sequences/model/parameter_track.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"
#include "tests/runtime/sequences/sequence_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Tracks : public SequenceTest {
public:
    // The first track of a sequence's record.
    template <typename Class = CSequenceBaseTrack>
    Class& load_track(Track track) {
        game.sequences = {{.tracks = {std::move(track)}}};
        load();
        return dynamic_cast<Class&>(*Sequence_Get(0)->tracks().at(0));
    }

    // Plays it for so many frames.
    TrackEvalNode& evaluate(Track track, int frames = 1) {
        element = boot_with({.length = 20, .tracks = {std::move(track)}});
        step(frames);
        return node(element);
    }

    int element = -1;
};

const pack::Curve kRamp{"", {{{{0, 0}, {1, 100}}}}};

TEST_F(Tracks, KeyframesCoverTheirSpans) {
    const CKeyFrameStore& store =
        *load_track({Track::kBool, {{90, 10}, {0, 5}, {10, 1, {}, true}, {30, 5}, {30, 50}}}).keyframeStore;
    EXPECT_EQ(store.GetKeyframeCount(), 4);
    const std::pair<float, int> cases[] = {{-1, -1}, {0, 0},   {5, -1},  {29.9, 1},
                                           {30, 2},  {40, -1}, {100, 3}, {100.5, -1}};
    for (const auto& [position, index] : cases)
        EXPECT_EQ(store.FindKeyframeAt(position, 100), index) << position;
}

TEST_F(Tracks, RealValuesFollowKeysAndCurves) {
    const pack::Keyframe ten{10, 1, {{.value = 10}}};
    const struct {
        std::vector<pack::Keyframe> keyframes;
        bool interpolate;
        std::vector<Point> expected;
    } cases[] = {
        {{{0, 1, {{}}}, ten}, false, {{5, 0}, {-3, 0}, {10, 10}, {20, 10}}},
        {{{0, 1, {{}}}, ten}, true, {{5, 5}}},
        {{{0, 4, {{}}}, ten}, true, {{4, 0}, {7, 5}}},
        {{{0, 1, {{}}, true}, ten}, true, {{9.5, 0}, {10, 10}}},
        {{{20, 10.9, {{.curve = kRamp}}}}, true, {{25, 50}, {30, 100}}},
        {{{11, 1, {{.curve = kRamp}}, true}}, true, {{21, 50}}},  // to one past the end
    };
    for (const auto& [keyframes, interpolate, expected] : cases) {
        auto& track = load_track<CSequenceRealTrack>(
            {.type = Track::kReal, .keyframes = keyframes, .interpolate = interpolate});
        for (const auto [head, value] : expected) EXPECT_EQ(track.EvaluateRow(0, head, 30), value) << head;
    }

    auto& lost = load_track<CSequenceRealTrack>({Track::kReal, {{0, 5, {{.curve_index = 4}}}}});
    take_console();
    EXPECT_EQ(lost.EvaluateRow(0, 0, 30), std::nullopt);
    EXPECT_EQ(take_console(), "Could not find anim curve.\n");

    auto& speed = load_track<CSequenceRealTrack>(parameter(Track::kImageSpeed, {{2, {1}}, {6, {3}}}));
    speed.EvaluateRow(0, 0, 30);
    EXPECT_EQ(speed.IntegrateRow(0, 0, 8), 2 + 8 + 6);
    EXPECT_EQ(speed.IntegrateRow(0, 4, 5), 2.25);
}

TEST_F(Tracks, RowsFollowTheirCurveButNotTheirKeys) {
    game.curves = {kRamp};
    auto& track = load_track<CSequenceRealTrack>(
        {Track::kReal, {{0, 10, {{.curve_index = 0}}}, {20, 1, {{.value = 7}}}}});
    EXPECT_EQ(track.EvaluateRow(0, 5, 30), 50);
    for (const int top : {200, 300}) {
        set(*AnimCurve_Get(0)->channels[0]->points[1], "value", top);
        EXPECT_EQ(track.EvaluateRow(0, 5, 30), top / 2);
    }
    set(*track.keyframeStore->keyframes[1]->channels[0], "value", 8);
    EXPECT_EQ(track.EvaluateRow(0, 20, 30), 7);
}

TEST_F(Tracks, ColoursFollowTheirCurveAndPartsOutOfRangeAreFull) {
    const auto level = [](float value) { return pack::CurveChannel{{{0, value}}}; };
    const pack::Curve curve{"", {level(0), level(-30), level(300), level(16.5)}};
    game.curves = {curve};
    for (const pack::Key& key : {pack::Key{.curve = curve}, pack::Key{.curve_index = 0}}) {
        EXPECT_EQ(load_track<CSequenceColorTrack>({Track::kColour, {{0, 1, {key}}}}).Evaluate(0, 1),
                  0x0010FFFFu);
    }
    auto& track = load_track<CSequenceColorTrack>({Track::kColour, {{0, 1, {{.curve_index = 0}}}}});
    track.Evaluate(0, 1);
    set(*AnimCurve_Get(0)->channels[0]->points[0], "value", 64);
    EXPECT_EQ(track.Evaluate(0, 1), 0x4010FFFFu);
}

TEST_F(Tracks, LinksCountTheTracksOfTheWholeFile) {
    const auto labelled = [](const char* label, const char* link,
                             std::vector<pack::Keyframe> keyframes = {}) {
        return Track{
            .type = Track::kString, .keyframes = keyframes, .name = label, .label = label, .link = link};
    };
    add_sprite({.name = "timed", .sequence = pack::Sequence{.tracks = {{Track::kSpriteFrames}}}});
    const auto& tracks =
        load_track(
            holding(Track::kGroup, {labelled("a", "", {{1}}), labelled("b", "a", {{2}}), labelled("c", "b"),
                                    labelled("into", "x"), labelled("x", "y"), labelled("y", "x")}))
            .tracks();
    std::string sources;
    for (CSequenceBaseTrack* track : tracks)
        sources += track->name + ">" + track->GetSourceTrack().name + " ";
    EXPECT_EQ(sources, "y>y x>x into>x c>a b>a a>a ");
    EXPECT_EQ(get(*tracks[3], "linkedTrack"), tracks[4]);
    EXPECT_EQ(get(*tracks[3], "keyframes").array()->GetLength(), 2) << "b has added its own to a's";
}

TEST_F(Tracks, OwnedCurvesLeaveTheTableWithTheirTrack) {
    game.curves = {kRamp};
    CSequenceBaseTrack& track = load_track({.visible = false, .enabled = false, .owned_curves = {kRamp}});
    EXPECT_FALSE(track.IsVisible() || track.IsEnabled());
    EXPECT_EQ(AnimCurve_Get(1), track.curves.at(0));
    set(*Sequence_Get(0), "tracks", array_of());
    GC_CollectAll();
    EXPECT_TRUE(AnimCurve_Exists(0) && !AnimCurve_Exists(1));
}

TEST_F(Tracks, DamagedRecordsAreRefused) {
    const auto refusal = [&]() -> std::string {
        try {
            load();
        } catch (const StartupError& error) {
            return error.what();
        }
        return "";
    };
    Track deep;
    for (int level = 0; level < 100; ++level) deep = holding(Track::kGroup, {deep});
    game.sequences = {{.tracks = {deep}}};
    EXPECT_THAT(refusal(), HasSubstr("nested deeper"));

    game.sequences = {{.tracks = {{}}}};
    setup.image = pack::write_game_file(game);
    setup.image->at(as_text(*setup.image).find("GroupTrack")) = 'X';
    EXPECT_THAT(refusal(), HasSubstr("no known type"));
}

TEST_F(Tracks, ChildrenInheritFromTheirGroup) {
    const auto settings = [](float value) {
        return std::vector{parameter(Track::kGain, {{0, {value}}}),
                           parameter(Track::kImageIndex, {{0, {value}}})};
    };
    for (const int traits : {0, 1}) {
        Track group = holding(Track::kGroup, settings(2));
        group.traits = traits;
        group.children.push_back(parameter(Track::kOrigin, {{0, {8, 0}}}));
        group.children.push_back(parameter(Track::kPitch, {{0, {4}}}));
        group.children.push_back(showing(Track::kGraphic, kDot, 0, 20, settings(3)));
        const TrackEvalNode& child = *evaluate(group, 3).activeTracks.at(0);
        EXPECT_THAT((std::array{child.gain, child.imageindex, child.pitch}), ElementsAre(6, 5, 4));
        EXPECT_EQ(child.matrix[12], traits ? -2 : 6);
    }
}

TEST_F(Tracks, TheOriginDoesNotGrowWhileTheHeadStandsStill) {
    const TrackEvalNode& dot = evaluate(showing(Track::kGraphic, kDot, 0, 20));
    call("layer_sequence_speedscale", element, 0);
    step(3);
    EXPECT_EQ(dot.xorigin, 2);
}

TEST_F(Tracks, AnInstanceGetsWhatIsAnimatedAndKeepsTheRest) {
    Track once = parameter(Track::kPosition, {{0, {10, 0}}, {20, {30, 0}}});
    once.apply_once = true;
    CInstance& member = actor(evaluate(
        showing(Track::kInstance, kActor, 0, 20,
                {once, parameter(Track::kScale, {{0, {-1, 1}}}), parameter(Track::kRotation, {{0, {0}}})})));
    EXPECT_THAT((std::array{member.i_x, member.i_imageangle, member.i_imagescalex, member.i_imagescaley}),
                ElementsAre(11, -360, -1, 1));
    member.SetHSpeed(5);
    step(2);
    EXPECT_EQ(member.i_x, 21);
}

TEST_F(Tracks, TheElementPlacesTheSequenceAboutItsOrigin) {
    game.rooms[0].layers[0].x = 10;
    element = boot_with(
        {.length = 9, .tracks = {showing(Track::kInstance, kActor, 0, 9, {placed_at(8, 0)})}, .origin_x = 3});
    for (const auto& [name, value] : {std::pair{"x", 100}, {"y", 50}, {"angle", 90}, {"xscale", 2}})
        call(std::string("layer_sequence_") + name, element, value);
    step();
    const CInstance& member = actor(node(element));
    EXPECT_THAT((std::array{member.i_x, member.i_y, member.i_imageangle, member.i_imagescalex}),
                testing::Pointwise(testing::FloatNear(1e-3), std::array{110.f, 40.f, 90.f, 2.f}));
}

TEST_F(Tracks, AnInstanceAppearsWhereTheSequenceWasPlaced) {
    game.sequences = {
        {.length = 20,
         .tracks = {showing(Track::kInstance, kActor, 0, 20), showing(Track::kInstance, kActor, 3, 17)}}};
    const pack::PlacedAssetRecord placed{.asset = 0, .x = 30, .y = 40, .xscale = 2, .angle = 90};
    game.rooms[0].layers.push_back({"Placed", 1, pack::AssetLayer{.sequences = {placed}}});
    boot();
    step();
    element = g_World.room->sequence_elements.at(0);
    const auto placement = [&](int track) {
        const CInstance& member = actor(node(element, track));
        return std::array{member.i_x, member.i_y, member.i_imageangle, member.i_imagescalex};
    };
    EXPECT_THAT(placement(0), ElementsAre(30, 40, 90, 2));
    actor(node(element)).SetPosition(7, 7);
    step(3);
    EXPECT_THAT(placement(0), ElementsAre(7, 7, 90, 2)) << "it may move by itself";
    EXPECT_THAT(placement(1), ElementsAre(30, 40, 90, 2));
}

TEST_F(Tracks, ASoundInALoopingNestedSequenceBeginsOnceALapAndEndsWithIt) {
    game.sequences = {
        {.length = 4, .tracks = {showing(Track::kAudio, kBeep, 0, 4)}, .loop_mode = pack::Sequence::kLoop}};
    Track nested = showing(Track::kSequence, 0, 0, 1, {holding(Track::kGroup, {})});
    nested.keyframes[0].stretch = true;
    nested.keyframes.push_back({.frame = 13});
    const TrackEvalNode& audio = *evaluate(nested).activeTracks.at(1);
    std::set<int> sounds;
    for (int frame = 1; frame < 12; ++frame, step()) sounds.insert(audio.soundIndex);
    EXPECT_EQ(sounds.size(), 3u);
    EXPECT_TRUE(Audio_IsPlaying(kBeep) && !Audio_GetLoop(audio.soundIndex));
    step();
    EXPECT_FALSE(Audio_IsPlaying(kBeep));
}

TEST_F(Tracks, KeysOfAnotherClassAreAbsent) {
    boot();
    const RValue sequence = build({.length = 9});
    std::vector<RValue> tracks;
    for (const int type : {1, 2, 3, 4, 7, 14, 17, 18}) {
        const RValue keyframe = call("sequence_keyframe_new", type);
        set(*keyframe.object(), "length", 9);
        set(*keyframe.object(), "channels", array_of(call("sequence_keyframedata_new", 5)));
        tracks.push_back(call("sequence_track_new", type));
        set(*tracks.back().object(), "name", type == 4 ? "blend_add" : "position");
        set(*tracks.back().object(), "keyframes", array_of(keyframe));
        for (const char* list : {"messageEventKeyframes", "momentKeyframes"})
            set(*sequence.object(), list, array_of(keyframe));
    }
    set(*sequence.object(), "tracks", RValue_MakeArray(tracks));
    set(*tracks[0].object(), "tracks", array_of(tracks[2], tracks[3]));
    element = play(sequence);
    step(2);
    EXPECT_EQ(get(node(element), "spriteIndex"), -1);
    EXPECT_EQ(g_World.instances_by_id.size(), 1u);
    EXPECT_THAT(take_log(), testing::IsEmpty());
}

}  // namespace
}  // namespace skl::test

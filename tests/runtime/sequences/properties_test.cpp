// What scripts see of sequences and their parts.
#include "tests/runtime/sequences/sequence_test.h"

namespace skl::test {
namespace {

class Properties : public SequenceTest {
public:
    Properties() {
        const int element =
            boot_with({.length = 60, .tracks = {showing(Track::kGraphic, kDot, 0, 60), {Track::kText}}});
        step();
        sequence = call("sequence_create");
        playing = &instance(element);
        graphic = &node(element);
        text = &node(element, 1);
        take_console();
    }

    static RValue track(int type) { return call("sequence_track_new", type); }
    static RValue key(int type) { return call("sequence_keyframedata_new", type); }

    RValue sequence;
    RValue playing, graphic, text;
};

TEST_F(Properties, WritesAreConvertedAndLimited) {
    const RValue real = key(Track::kReal), colour = key(Track::kColour), words = key(Track::kText);
    const struct {
        RValue object;
        const char* name;
        RValue written, read;
        const char* printed = "";
    } cases[] = {
        {sequence, "loopmode", 2.7, 2},
        {sequence, "loopmode", -1, 2,
         "Trying to set loopmode property of sequence to out-of-bounds value -1.000000\n"},
        {sequence, "length", -5, 0},
        {sequence, "volume", NAN, 0},
        {sequence, "name", 12, "12"},
        {sequence, "tracks", "no array", array_of()},
        {playing, "headPosition", 1000, 60},
        {playing, "headDirection", -0.5, -1},
        {playing, "headDirection", 0, -1},
        {playing, "sequence", 99, Sequence_Get(0), "sequence property - specified sequence does not exist\n"},
        {playing, "sequence", real, Sequence_Get(0),
         "sequence property - specified object is not a sequence\n"},
        {playing, "sequence", sequence, sequence, "setting sequence ID 1!!!\n"},
        {track(Track::kGroup), "traits", 3.5, RValue::int32(3)},
        {track(Track::kReal), "interpolation", 2, 0,
         "Trying to set interpolation property of track to out-of-bounds value 2.000000\n"},
        {colour, "colour", array_of(1, 2, 0, 0), array_of(1, 254 / 255.f, 0, 0)},
        {colour, "color", 0xFF, array_of(0, 1, 0, 0)},
        {words, "alignmentV", 0x102, RValue::int32(2)},
        {words, "alignmentH", 3, RValue::int32(3)},
        {key(Track::kMessage), "events", array_of("a", "b"), array_of("a", "b")},
        {key(Track::kSequence), "sequence", 1, sequence},
        {graphic, "colormultiply", 0x40FF0000, array_of(64 / 255.f, 1, 0, 0)},
        {graphic, "colouradd", array_of(0.5, 1, 0, 0.25), array_of(0.5, 1, 0, 0.25)},
        {graphic, "frameSizeX", 100, -1},
        {text, "frameSizeX", 100, 100},
    };
    for (const auto& [object, name, written, read, printed] : cases) {
        set(*object.object(), name, written);
        EXPECT_EQ(get(*object.object(), name), read) << name;
        EXPECT_EQ(take_console(), printed);
    }
    EXPECT_EQ(get(*words.object(), "alignmentV"), RValue::int32(2));
    EXPECT_EQ(get(*text.object(), "instanceID"), -4);
    set(*graphic.object(), "posx", 30);
    EXPECT_EQ(get(*graphic.object(), "matrix", 12), 28);
}

TEST_F(Properties, BadWritesRaise) {
    const RValue group = track(Track::kGroup), keyframe = call("sequence_keyframe_new", 1);
    const struct {
        RValue object;
        const char* name;
        RValue written;
        const char* error;
        int index = kNoIndex;
    } cases[] = {
        {playing, "paused", 1, "Unable to set property"},
        {sequence, "name", 1, "trying to index a property which is not an array", 0},
        {sequence, "tracks", group, "Can't currently set an individual element of the tracks property", 0},
        {sequence, "tracks", array_of(group, 1), "Entry 1 in array passed to tracks property is not a track"},
        {sequence, "momentKeyframes", array_of(group),
         "Invalid value found in keyframe array passed to keyframes property"},
        {group, "keyframes", array_of(), "Track data is corrupted"},
        {group, "tracks", array_of(group), "Can't make a track a child of itself"},
        {track(Track::kClipMask), "subject", track(Track::kMask),
         "Attempting to set subject track to an invalid value"},
        {keyframe, "channels", array_of(group),
         "Entry 0 in array passed to channels property is not an keyframe channel"},
        {key(Track::kColour), "color", array_of(1, 1, 1), "Invalid array passed to color property"},
        {key(Track::kReal), "curve", 99, "Invalid curve passed to curve property of keyframe channel"},
        {key(Track::kMessage), "events", array_of("a", 2),
         "Entry 1 in array passed to events property is not a string"},
        {graphic, "matrix", array_of(1), "Invalid array passed to matrix property"},
        {graphic, "matrix", 1, "Trying to access index 16 from an array with 16 elements", 16},
        {graphic, "coloradd", array_of(1), "Invalid array passed to colorAdd property"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(error_of([&] { set(*test.object.object(), test.name, test.written, test.index); }),
                  test.error);
    EXPECT_EQ(error_of([&] { get(*sequence.object(), "tracks", 5); }),
              "trying to access index 5 from an array with 0 elements");
}

TEST_F(Properties, ATrackLiesInOneListAtATime) {
    const RValue a = track(Track::kGroup), b = track(Track::kGroup), c = track(Track::kGroup);
    set(*sequence.object(), "tracks", array_of(a, b, c));
    EXPECT_EQ(get(*sequence.object(), "tracks"), array_of(c, b, a));
    set(*a.object(), "tracks", array_of(b, c));
    EXPECT_EQ(get(*a.object(), "tracks"), array_of(b, c));
    EXPECT_EQ(get(*sequence.object(), "tracks"), array_of(a));
    EXPECT_NE(error_of([&] { set(*c.object(), "tracks", array_of(a)); }), "");
}

TEST_F(Properties, AKeyframeHasOneKeyForEachChannel) {
    const RValue keyframe = call("sequence_keyframe_new", 3);
    std::vector<RValue> keys;
    for (const int channel : {3, 0, 3, 1})
        set(*keys.emplace_back(key(Track::kReal)).object(), "channel", channel);
    set(*keyframe.object(), "channels", RValue_MakeArray(keys));
    EXPECT_EQ(get(*keyframe.object(), "channels"), array_of(keys[1], keys[3], keys[2]));

    ZVObjectBase& real = *keys[0].object();
    const RValue outside = call("animcurve_create");
    call("animcurve_destroy", outside);
    set(real, "curve", outside);
    EXPECT_EQ(get(real, "curve"), outside);
    set(real, "value", 1);
    EXPECT_EQ(get(real, "curve"), -1);
}

}  // namespace
}  // namespace skl::test

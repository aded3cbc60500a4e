#include "runtime/base/bytes.h"
#include "tests/runtime/skeletons/rig_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Tracks : public testing::Test {
protected:
    const rig::Animation& named(const char* name) {
        return *rig::find_named(skeleton.data().animations, name);
    }
    void play(const char* name, int track = 0, bool loop = true) {
        state.set_animation(track, named(name), loop);
    }

    // Gives the texts of the events.
    std::string advance(float seconds) {
        std::string heard;
        state.update(seconds);
        state.apply(skeleton, [&](int, const rig::Event& event) { heard += event.text; });
        return heard;
    }

    rig::Skeleton skeleton = skeleton_of(R"(
        "bones": [{"name": "b", "x": 100, "scaleX": 2}],
        "slots": [{"name": "s", "bone": "b", "attachment": "red"}, {"name": "t", "bone": "b"},
                  {"name": "u", "bone": "b"}],
        "ik": [{"name": "ik", "bones": ["b"], "target": "b"}],
        "skins": [{"name": "default", "attachments": {"s": {"red": {}, "green": {}}}}],
        "events": {"e": {"string": "a"}},
        "animations": {
          "keys": {"bones": {"b": {
            "translate": [{"curve": [0,0,1,0, 0,0,0,0]}, {"time": 1, "x": 8, "y": 8}],
            "scalex": [{"time": 0.5, "value": 2, "curve": "stepped"}, {"time": 1, "value": 3}],
            "rotate": [{}, {"time": 1, "value": 720}]}}},
          "left": {"bones": {"b": {"translatex": [{"value": -8}], "translatey": [{"value": 4}],
                                   "rotate": [{"value": 170}]}}},
          "right": {"bones": {"b": {"translatex": [{"value": 8}], "scalex": [{"value": 3}],
                                    "rotate": [{"value": -170}]}}},
          "slots": {"slots": {"s": {"attachment": [{"time": 0.25, "name": "green"}, {"time": 0.75}],
                      "rgba2": [{"light": "ff000000", "dark": "000000"},
                                {"time": 1, "light": "0000ffff", "dark": "00ff00"}]}},
                    "ik": {"ik": [{"mix": 0, "bendPositive": false}, {"time": 1}]},
                    "drawOrder": [{"time": 0.5, "offsets": [{"slot": "s", "offset": 2}]}]},
          "beat": {"events": [{"name": "e"}, {"time": 0.5, "name": "e", "string": "b"},
                              {"time": 1, "name": "e", "string": "c"}]}})");
    rig::AnimationState state;
    const rig::Transform& bone = skeleton.bones[0].local;
};

TEST_F(Tracks, KeysAreLinearSteppedOrBezierAndCountFromTheSetup) {
    play("keys");
    advance(0.125f);
    EXPECT_NEAR(bone.y, 1, 0.01);  // handles on the first key make a straight line
    EXPECT_EQ(bone.scale_x, 2);    // before its first key
    advance(0.375f);
    EXPECT_NEAR(bone.x, 101, 0.01);  // half way in time is half way along this curve: 8 / 2^3
    EXPECT_EQ(bone.rotation, 360);
    advance(0.25f);
    EXPECT_EQ(bone.scale_x, 4);
    advance(-1);
    EXPECT_EQ(bone.rotation, 540);

    play("keys", 0, /*loop=*/false);
    advance(5);
    EXPECT_EQ(bone.scale_x, 6);
}

TEST_F(Tracks, AMixCrossesOverAndFadesWhatOnlyOneSideKeys) {
    state.mixes[{&named("left"), &named("right")}] = 1;
    play("left");
    advance(0);
    play("right");
    advance(0.25f);
    EXPECT_FLOAT_EQ(bone.x, 96);
    EXPECT_FLOAT_EQ(bone.y, 3);
    EXPECT_FLOAT_EQ(bone.scale_x, 3);
    EXPECT_FLOAT_EQ(bone.rotation, 175);  // the short way round

    // Fading out in the middle of that fade, with time running backwards.
    state.set_empty_animation(0, 0.5f);
    advance(-0.25f);
    EXPECT_FLOAT_EQ(bone.x, 100);
    EXPECT_FLOAT_EQ(bone.y, 1);
    advance(0.25f);
    EXPECT_EQ(bone.y, 0);
    EXPECT_EQ(bone.scale_x, 2);
}

TEST_F(Tracks, AHigherTrackOverridesOnlyWhatItKeys) {
    skeleton.bones[0].local.shear_x = 7;
    play("right", 5);
    play("left", 0);
    advance(0);
    EXPECT_EQ(bone.x, 108);
    EXPECT_EQ(bone.y, 4);
    EXPECT_EQ(bone.shear_x, 7);
    state.clear_track(5);
    advance(0);
    EXPECT_EQ(bone.x, 92);
}

TEST_F(Tracks, SlotsAndConstraintsFollowTheirKeysAndReturnAfterwards) {
    const rig::Slot& slot = skeleton.slots[0];
    play("slots");
    advance(0.5f);
    EXPECT_EQ(slot.attachment->name, "green");
    EXPECT_THAT((std::array{slot.tint.red, slot.tint.green, slot.tint.alpha, slot.tint.dark_green}),
                ElementsAre(0.5, 0, 0.5, 0.5));
    EXPECT_THAT(skeleton.draw_order, ElementsAre(1, 2, 0));
    EXPECT_EQ(skeleton.constraints[0].mix_rotate, 0.5);
    EXPECT_EQ(skeleton.constraints[0].bend_positive, 0);
    advance(0.25f);
    EXPECT_EQ(slot.attachment, nullptr);

    play("left");
    advance(0);
    EXPECT_EQ(slot.attachment->name, "red");
    EXPECT_EQ(slot.tint.green, 1);
    EXPECT_THAT(skeleton.draw_order, ElementsAre(0, 1, 2));
}

TEST_F(Tracks, EventsComeOnceEachTimeTheyArePassed) {
    play("beat");
    EXPECT_EQ(advance(0), "a");
    EXPECT_EQ(advance(0), "");
    EXPECT_EQ(advance(0.5f), "b");
    EXPECT_EQ(advance(0.25f), "");
    EXPECT_EQ(advance(0.75f), "cab");
    EXPECT_EQ(advance(-0.75f), "ac");
    state.current(0)->set_time(0.25);
    EXPECT_EQ(advance(0.125f), "");
    EXPECT_EQ(advance(1e9).size(), 3u);

    play("beat", 0, /*loop=*/false);
    EXPECT_EQ(advance(1), "abc");
    EXPECT_EQ(advance(1), "");
}

TEST(RigFiles, AnErrorSaysWhatIsWrong) {
    const std::string start = R"("bones": [{"name": "b"}], "slots": [{"name": "s", "bone": "b"}], )";
    const auto showing = [&](const std::string& attachment) {
        return start + R"("skins": [{"name": "default", "attachments": {"s": {"red": )" + attachment + "}}}]";
    };
    const auto playing = [&](const std::string& timelines) {
        return showing("{}") + R"(, "animations": {"a": {)" + timelines + "}}";
    };
    const std::pair<std::string, const char*> cases[] = {
        {R"("bones": [)", "invalid JSON"},
        {"", "no bones"},
        {R"("bones": [{"name": "b", "parent": "b"}])", "parent bone not found: b"},
        {R"("bones": [{"x": 1e99}])", "\"x\" is out of range"},
        {start + R"("ik": [{"bones": ["b", "b"], "target": "b"}])", "a bone and its child"},
        {showing(R"({"path": "mauve"})"), "region not found: mauve"},
        {showing(R"({"color": "ff00gg"})"), "not a colour"},
        {showing(R"({"type": "mesh", "uvs": [0,0], "vertices": [0,0], "triangles": [0,0,1]})"), "no vertex"},
        {showing(R"({"type": "boundingbox", "vertexCount": 1, "vertices": [1, 1,0,0,1]})"), "no bone"},
        {showing(R"({"type": "linkedmesh", "parent": "red"})"), "parent mesh not found"},
        {playing(R"("bones": {"b": {"rotate": [{"time": 2}, {"time": 1}]}})"), "out of order"},
        {playing(R"("bones": {"b": {"scale": [{"curve": [0,0,1,1]}, {}]}})"), "lacks handles"},
        {playing(R"("drawOrder": [{"offsets": [{"slot": "s", "offset": -1}]}])"), "not an order"},
        {playing(R"("deform": {"default": {"s": {"red": [{"offset": 8, "vertices": [1]}]}}})"),
         "more vertices"},
    };
    for (const auto& [json, complaint] : cases)
        EXPECT_THAT([&json = json] { skeleton_of(json); },
                    testing::ThrowsMessage<ReadError>(HasSubstr(complaint)));
}

TEST(Atlases, HavePagesAndRegionsInEitherSpelling) {
    const rig::Atlas atlas = rig::Atlas_Read(
        "a.png\r\npma:true\r\nold\r\n rotate: true\r\n xy: 1, 2\r\n size: 3, 4\r\n orig: 5, 6\r\n offset: 1, "
        "0\r\n"
        "\r\nb.png\nsize:7,8\nnew\nbounds:10,20,3,4\nrotate:180");
    ASSERT_EQ(atlas.regions.size(), 2u);
    EXPECT_TRUE(atlas.pages[0].premultiplied);
    EXPECT_EQ(atlas.pages[atlas.regions[1].page].height, 8);
    EXPECT_THAT(atlas.regions[0].on_page({1, 2}), IsAt(1, 5));
    EXPECT_THAT(atlas.regions[1].on_page({0, 0}), IsAt(13, 24));
    for (const char* bad : {"p\nr\nbounds: 1, 2, 3", "p\nr\nsize: -1, 1", "p\nr\nrotate: 45"})
        EXPECT_THROW(rig::Atlas_Read(bad), ReadError) << bad;
}

}  // namespace
}  // namespace skl::test

#include "runtime/skeletons/rig/clipper.h"
#include "tests/runtime/skeletons/rig_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;

struct PoseCase {
    std::string settings;
    Point expected, also;
};

TEST(Bones, EachTransformModeInheritsItsPart) {
    // The parent turns by 90 degrees, doubles its x axis, and triples and reflects its y axis. The child is
    // turned by 90 itself. Expected are the ends of its two axes, from its origin at (10 + 3, 2).
    const PoseCase cases[] = {{"normal", {3, 0}, {0, -2}},
                              {"onlyTranslation", {0, 1}, {-1, 0}},
                              {"noRotationOrReflection", {0, 2}, {-3, 0}},
                              {"noScale", {1, 0}, {0, -1}},
                              {"noScaleOrReflection", {1, 0}, {0, 1}}};
    for (const auto& [mode, x_axis, y_axis] : cases) {
        const rig::Skeleton skeleton = skeleton_of(R"("bones": [
            {"name": "parent", "x": 10, "rotation": 90, "scaleX": 2, "scaleY": -3},
            {"name": "child", "parent": "parent", "x": 1, "y": 1, "rotation": 90, "transform": ")" +
                                                   mode + "\"}]");
        EXPECT_THAT(on_bone(skeleton, "child", {1, 0}), IsAt(13 + x_axis.x, 2 + x_axis.y)) << mode;
        EXPECT_THAT(on_bone(skeleton, "child", {0, 1}), IsAt(13 + y_axis.x, 2 + y_axis.y)) << mode;
    }
}

TEST(Bones, ShearTurnsOneAxisAndTheWorldHasYDown) {
    rig::Skeleton skeleton = skeleton_of(R"("bones": [{"name": "a", "y": 5, "shearY": -60, "scaleY": 2}])");
    skeleton.position = {100, 50};
    skeleton.scale = {-1, 2};
    skeleton.update_world();
    EXPECT_THAT(on_bone(skeleton, "a", {1, 1}), IsAt(1 + 1.732, 5 + 1));
    EXPECT_THAT(skeleton.bones[0].in_world.map({1, 1}), IsAt(100 - 2.732, 50 - 12));
    EXPECT_THAT(skeleton.bones[0].in_world.unmap({100 - 2.732, 50 - 12}), IsAt(1, 1));
}

TEST(Ik, OneBoneAimsAndTwoBend) {
    // The bones are 3 and 4 long. Expected are the tip of each.
    const auto limb = [](const char* target, const char* settings, const char* upper = "") {
        return R"("bones": [{"name": "root"}, {"name": "goal", "parent": "root", )" + std::string(target) +
               R"(}, {"name": "upper", "parent": "root", "length": 3)" + upper +
               R"(}, {"name": "lower", "parent": "upper", "x": 3, "length": 4}],
               "ik": [{"name": "ik", "target": "goal", "bones": )" +
               settings + "}]";
    };
    const PoseCase cases[] = {
        {limb(R"("y": 9)", R"(["upper"])"), {0, 3}, {0, 7}},
        {limb(R"("y": 9)", R"(["upper"], "mix": 0.5)"), {2.121, 2.121}, {4.95, 4.95}},
        {limb(R"("y": 9)", R"(["upper"], "stretch": true)"), {0, 9}, {0, 21}},
        {limb(R"("y": 1.5)", R"(["upper"], "compress": true)"), {0, 1.5}, {0, 3.5}},
        {limb(R"("x": 5)", R"(["upper", "lower"])"), {1.8, -2.4}, {5, 0}},
        {limb(R"("x": 5)", R"(["upper", "lower"], "bendPositive": false)"), {1.8, 2.4}, {5, 0}},
        {limb(R"("y": 14)", R"(["upper", "lower"])"), {0, 3}, {0, 7}},
        {limb(R"("y": 14)", R"(["upper", "lower"], "stretch": true)"), {0, 6}, {0, 14}},
        // A target at full reach is missed by a quarter of the softness.
        {limb(R"("x": 7)", R"(["upper", "lower"], "softness": 4)"), {2.417, -1.778}, {6, 0}},
        // Twice as long along the upper bone, so at a right angle the sides are 6 and 4.
        {limb(R"("x": 6, "y": 4)", R"(["upper", "lower"])", R"(, "scaleX": 2)"), {6, 0}, {6, 4}},
    };
    for (const auto& [json, elbow, tip] : cases) {
        const rig::Skeleton skeleton = skeleton_of(json);
        EXPECT_THAT(on_bone(skeleton, "lower"), IsAt(elbow.x, elbow.y)) << json;
        EXPECT_THAT(on_bone(skeleton, "lower", {4, 0}), IsAt(tip.x, tip.y)) << json;
    }
}

TEST(TransformConstraints, CopyInTheRigOrLocallyAndCarryChildrenAlong) {
    // The model stands at (10, 20) of the rig, turned by 90 and twice as long. Expected are the follower's
    // origin and its child's.
    const PoseCase cases[] = {
        {"", {10, 20}, {10, 22}},
        {R"(, "x": 1, "rotation": 90, "scaleX": 1)", {10, 22}, {7, 22}},
        {R"(, "mixX": 0.5, "mixRotate": 0, "mixScaleX": 0.5)", {6, 10}, {7.5, 10}},
        {R"(, "mixX": 0, "mixY": 1)", {2, 20}, {2, 22}},
        {R"(, "relative": true)", {12, 20}, {12, 22}},
        {R"(, "local": true)", {0, 20}, {0, 22}},
        {R"(, "local": true, "relative": true)", {2, 20}, {2, 22}},
        {R"(, "skin": true)", {2, 0}, {3, 0}},
    };
    for (const auto& [settings, follower, child] : cases) {
        const rig::Skeleton skeleton = skeleton_of(R"("bones": [{"name": "base", "x": 10},
            {"name": "model", "parent": "base", "y": 20, "rotation": 90, "scaleX": 2},
            {"name": "follower", "x": 2}, {"name": "child", "parent": "follower", "x": 1}],
            "transform": [{"name": "t", "bones": ["follower"], "target": "model")" +
                                                   settings + "}]");
        EXPECT_THAT(on_bone(skeleton, "follower"), IsAt(follower.x, follower.y)) << settings;
        EXPECT_THAT(on_bone(skeleton, "child"), IsAt(child.x, child.y)) << settings;
    }
}

TEST(Constraints, ActInTheirOrderAndOutlastALaterMoveOfTheParent) {
    const rig::Skeleton skeleton =
        skeleton_of(R"("bones": [{"name": "arm"}, {"name": "hand", "parent": "arm"},
        {"name": "grip", "x": 5}, {"name": "sky", "y": 9}],
        "ik": [{"name": "raise", "order": 1, "bones": ["arm"], "target": "sky"}],
        "transform": [{"name": "take", "order": 0, "bones": ["hand"], "target": "grip"}])");
    EXPECT_THAT(on_bone(skeleton, "hand"), IsAt(0, 5));
    EXPECT_NEAR(skeleton.bones[0].applied.rotation, 90, 0.01);
    EXPECT_EQ(skeleton.bones[0].local.rotation, 0);
}

TEST(PathConstraints, LineBonesUp) {
    // The path runs 30 to the right and then 30 up. Expected are the first bone's tip and the second's
    // origin.
    const PoseCase cases[] = {
        {R"("position": 0.25)", {25, 0}, {25, 0}},
        {R"("position": 0.75, "spacing": 2)", {30, 25}, {30, 27}},
        {R"("positionMode": "fixed", "position": -4, "spacingMode": "fixed", "spacing": 70)",
         {6, 0},
         {30, 36}},
        {R"("spacingMode": "percent", "spacing": 0.75, "rotation": 90)", {0, 10}, {30, 15}},
        {R"("spacingMode": "proportional", "spacing": 0.5)", {10, 0}, {15, 0}},
        {R"("position": 0.45, "spacing": -3, "rotateMode": "chainScale")", {30, 4}, {30, 4}},
        {R"("position": 0.45, "spacing": -3, "rotateMode": "chain")", {33, 8}, {33, 8}},
        {R"("position": 0.75, "mixX": 0.5, "mixRotate": 0)", {25, 7.5}, {15, 12.5}},
    };
    for (const auto& [settings, tip, second] : cases) {
        const rig::Skeleton skeleton = skeleton_of(R"(
            "bones": [{"name": "root"}, {"name": "a", "length": 10}, {"name": "b", "length": 10}],
            "slots": [{"name": "rail", "bone": "root", "attachment": "rail"}],
            "skins": [{"name": "default", "attachments": {"rail": {"rail": {"type": "path", "vertexCount": 9,
                "vertices": [-9,0, 0,0, 9,0,  20,0, 30,0, 30,10,  30,20, 30,30, 30,40]}}}}],
            "path": [{"name": "p", "bones": ["a", "b"], "target": "rail", )" +
                                                   settings + "}]");
        EXPECT_THAT(on_bone(skeleton, "a", {10, 0}), IsAt(tip.x, tip.y)) << settings;
        EXPECT_THAT(on_bone(skeleton, "b"), IsAt(second.x, second.y)) << settings;
    }
}

TEST(Attachments, AWeightedMeshFollowsItsBonesAndALinkedOneItsSource) {
    rig::Skeleton skeleton = skeleton_of(R"("bones": [{"name": "a"}, {"name": "b", "x": 10, "rotation": 90}],
        "slots": [{"name": "s", "bone": "a", "attachment": "green"}],
        "skins": [{"name": "default", "attachments": {"s": {
            "green": {"type": "linkedmesh", "parent": "red"},
            "red": {"type": "mesh", "uvs": [0,0, 1,0, 0.5,1], "triangles": [0,1,2],
                    "vertices": [1, 0,1,2,1,  1, 1,4,0,1,  2, 0,8,0,0.25, 1,4,2,0.75]}}}}],
        "animations": {"bulge": {"deform": {"default": {"s": {"red": [
            {}, {"time": 1, "offset": 6, "vertices": [8]}]}}}}})");
    EXPECT_THAT(vertices_of(skeleton, 0), ElementsAre(IsAt(1, 2), IsAt(10, 4), IsAt(8, 3)));
    EXPECT_THAT(skeleton.slots[0].attachment->texels, ElementsAre(IsAt(8, 0), IsAt(16, 0), IsAt(12, 8)));

    rig::AnimationState state;
    state.set_animation(0, skeleton.data().animations[0], false);
    state.update(0.5f);
    state.apply(skeleton, {});
    EXPECT_THAT(vertices_of(skeleton, 0)[2], IsAt(8, 6));
}

TEST(Attachments, ARegionKeepsItsPlaceWhenTrimmedAndTurned) {
    const rig::Skeleton skeleton = skeleton_of(R"("bones": [{"name": "a"}],
        "slots": [{"name": "s", "bone": "a", "attachment": "flag"}],
        "skins": [{"name": "default", "attachments": {"s": {"flag": {"x": 100, "width": 24, "height": 8}}}}])");
    EXPECT_THAT(vertices_of(skeleton, 0), ElementsAre(IsAt(96, 0), IsAt(96, 4), IsAt(112, 4), IsAt(112, 0)));
    EXPECT_THAT(skeleton.slots[0].attachment->texels,
                ElementsAre(IsAt(28, 8), IsAt(24, 8), IsAt(24, 0), IsAt(28, 0)));
}

TEST(Clipping, KeepsTheAreaInsideAConcaveOutlineWithItsTexels) {
    std::vector<Point> outline = {{0, 0}, {8, 0}, {8, 2}, {2, 2}, {2, 8}, {0, 8}};
    const std::vector<Point> positions = {{1, 1}, {7, 1}, {1, 7}}, texels = {{10, 0}, {22, 0}, {10, 6}};
    for (int winding = 0; winding < 2; ++winding, std::ranges::reverse(outline)) {
        rig::Clipper clipper;
        clipper.set_outline(outline);
        const auto cut = clipper.clip(positions, texels, std::vector<uint16_t>{0, 1, 2});
        float area = 0;
        for (size_t i = 0; i < cut.size(); i += 3)
            area +=
                rig::cross(cut[i + 1].position - cut[i].position, cut[i + 2].position - cut[i].position) / 2;
        EXPECT_NEAR(area, 18 - 8, 0.001);
        for (const auto& [position, texel] : cut)
            EXPECT_THAT(texel, IsAt(8 + 2 * position.x, position.y - 1));
    }
}

}  // namespace
}  // namespace skl::test

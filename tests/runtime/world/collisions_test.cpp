// Bounding boxes, the collision tree, queries and geometry.
#include <random>

#include "runtime/core/calls/builtin.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/collision/queries.h"
#include "runtime/world/collision/rtree.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using ::testing::UnorderedElementsAreArray;
using Collisions = SceneTest;

// Gives the number of entries.
int check_shape_of(const RTreeNode& node) {
    if (node.parent) {
        EXPECT_GE(node.count, RTreeNode::kFewestBranches);
    }
    int entries = 0;
    for (const RTreeNode::Branch& branch : std::span(node.branches).first(node.count)) {
        if (node.level == 0) {
            EXPECT_EQ(branch.instance->m_treeLeaf, &node);
            ++entries;
            continue;
        }
        EXPECT_EQ(branch.child->parent, &node);
        EXPECT_EQ(branch.child->level, node.level - 1);
        EXPECT_EQ(branch.box, branch.child->Cover());
        entries += check_shape_of(*branch.child);
    }
    return entries;
}

class RandomScene : public SceneTest, public ::testing::WithParamInterface<bool> {
public:
    float between(float low, float high) { return std::uniform_real_distribution(low, high)(random); }
    int below(size_t count) { return static_cast<int>(random() % count); }

    // Moves, turns, switches off, removes and adds some instances.
    void stir(const std::vector<int>& objects) {
        for (int i = 0; i < 12; ++i) create(objects[below(objects.size())], between(0, 200), between(0, 200));
        Instance_ActivateRegion({0, 0, between(0, 200), 200}, true);
        for (CInstance* instance : Instance_GetActiveList()) {
            switch (below(30)) {
                case 0: instance->Destroy(); break;
                case 1: instance->Deactivate(); break;
                case 2: instance->SetImageAngle(between(0, 360)); break;
                case 3: instance->SetImageXScale(between(-2, 2)); break;
                case 4: instance->SetSolid(below(2)); break;
                default:
                    if (below(3) == 0) instance->SetPosition(between(0, 200), between(0, 200));
            }
        }
    }

    template <typename Hits>
    static InstanceVector brute_force(int target, Hits hits) {
        InstanceVector found = Instance_GetActiveList();
        std::erase_if(found,
                      [&](CInstance* each) { return !Instance_Matches(*each, target) || !hits(*each); });
        return found;
    }

    void compare_queries(int target) {
        const float x1 = between(0, 200), y1 = between(0, 200);
        const float x2 = x1 + between(-40, 40), y2 = y1 + between(-40, 40);
        const bool precise = below(2);
        InstanceVector in_rectangle, on_line, at_place;
        Command_CollisionRectangle(x1, y1, x2, y2, target, precise, nullptr, &in_rectangle);
        Command_CollisionLine(x1, y1, x2, y2, target, precise, nullptr, &on_line);
        const bool at_point = Position_Meeting(x1, y1, target);
        CInstance& mover = *Instance_Find(kAll);
        Command_InstancePlace(mover, x1, y1, target, &at_place);
        const bool free = Command_PlaceFree(mover, x1, y1);

        EXPECT_THAT(in_rectangle, UnorderedElementsAreArray(brute_force(target, [&](CInstance& each) {
                        return each.CollisionRectangle(x1, y1, x2, y2, precise);
                    })));
        EXPECT_THAT(on_line, UnorderedElementsAreArray(brute_force(target, [&](CInstance& each) {
                        return each.CollisionLine(x1, y1, x2, y2, precise);
                    })));
        EXPECT_EQ(at_point, Command_PositionMeeting(x1, y1, target));
        mover.SetPosition(x1, y1);
        const auto meets = [&](CInstance& each) { return each.CollisionInstance(mover, true); };
        EXPECT_THAT(at_place, UnorderedElementsAreArray(brute_force(target, meets)));
        EXPECT_EQ(free, brute_force(kAll, [&](CInstance& each) {
                            return each.HasFlag(InstanceFlag::kSolid) && meets(each);
                        }).empty());
    }

    std::mt19937 random{7};
};

TEST_P(RandomScene, QueriesThroughTheTreeAgreeWithBruteForce) {
    use_integer_boxes(GetParam());
    const int wedge = add_sprite({.name = "wedge",
                                  .origin_x = 8,
                                  .origin_y = 3,
                                  .collision = pack::Sprite::kPrecise,
                                  .masks = {pack::make_mask(16, 16, [](int x, int y) { return x >= y; })}});
    const int plank =
        add_sprite({.name = "plank", .width = 30, .height = 4, .collision = pack::Sprite::kRotatedRectangle});
    const int parent = add_object({.sprite = kBlock});
    const std::vector objects = {parent, add_object({.sprite = wedge, .parent = parent}),
                                 add_object({.sprite = plank}), add_object({.sprite = kBlock, .solid = true}),
                                 add_object({})};
    boot();

    for (int round = 0; round < 30 && !HasFailure(); ++round) {
        stir(objects);
        if (round % 3 != 0) step();
        for (int query = 0; query < 25; ++query) {
            // Asking for all would track every object from then on.
            compare_queries(round > 20 && query == 0 ? kAll : objects[below(objects.size())]);
        }
        check_shape_of(Instance_FlushCollisionUpdates().root());
    }
    EXPECT_GE(Instance_FlushCollisionUpdates().root().level, 2);
}

INSTANTIATE_TEST_SUITE_P(BothBoxModes, RandomScene, ::testing::Bool());

TEST_F(Collisions, TheTreeGrowsShrinksAndSurvivesBoxesThatAreNoNumbers) {
    const int wall = add_object({.sprite = kBlock, .solid = true});
    boot();
    const auto root = []() -> const RTreeNode& { return Instance_FlushCollisionUpdates().root(); };
    for (int i = 0; i < 7; ++i) create(wall, 20.0f * i, 0);
    EXPECT_EQ(root().level, 1);
    EXPECT_EQ(check_shape_of(root()), 7);

    for (int i = 0; i < 40; ++i) create(wall, i % 2 ? NAN : INFINITY, 1e38f * i);
    for (CInstance* instance : Instance_GetActiveList()) instance->SetSolid(false);
    EXPECT_EQ(root().level, 0);
    EXPECT_EQ(root().count, 0);
}

TEST_F(Collisions, ResettingTheTrackingLetsAllBeTrackedAgain) {
    const int object = add_object({.sprite = kBlock});
    boot();
    CInstance& instance = create(object);
    EXPECT_TRUE(Position_Meeting(1, 1, kAll));
    Instance_RebuildCollisionTree(true);
    EXPECT_TRUE(Position_Meeting(1, 1, kAll));
    instance.SetPosition(100, 100);
    EXPECT_TRUE(Position_Meeting(101, 101, kAll));
}

TEST_F(Collisions, IntegerBoxesAreInclusive) {
    use_integer_boxes();
    const int object = add_object({.sprite = kBlock});
    boot();
    CInstance &a = create(object, 10, 10), &b = create(object, 26, 10);
    EXPECT_EQ(a.Box(), (RectF{10, 10, 25, 25}));
    EXPECT_TRUE(a.CollisionPoint(25.9f, 25, false));
    EXPECT_FALSE(a.CollisionPoint(26, 25, false));
    EXPECT_TRUE(a.CollisionRectangle(0, 12, 11, 12, false));
    EXPECT_FALSE(a.CollisionInstance(b, true));

    a.SetImageXScale(-1);
    EXPECT_EQ(a.Box(), (RectF{-6, 10, 9, 25}));
    b.SetImageAngle(90);
    EXPECT_EQ(b.Box(), (RectF{26, -6, 41, 9}));
}

TEST_F(Collisions, ABoxInsideNineSlicesKeepsItsMargins) {
    use_integer_boxes();
    const int panel =
        add_sprite({.name = "panel", .box = {{2, 2, 13, 13}}, .nine_slice = pack::NineSlice{4, 4, 4, 4}});
    const int object = add_object({.sprite = panel});
    boot();
    CInstance& instance = create(object, 100, 100);
    instance.SetImageXScale(3);
    EXPECT_EQ(instance.Box(), (RectF{102, 102, 145, 113}));
}

TEST_F(Collisions, ExactBoxesMustShareThePixelsCentre) {
    const int object = add_object({.sprite = kBlock});
    boot();
    CInstance &a = create(object, 10, 10), &b = create(object, 25.6f, 10);
    EXPECT_EQ(a.Box(), (RectF{10, 10, 26, 26}));
    EXPECT_FALSE(a.CollisionPoint(26, 10, false));
    EXPECT_FALSE(a.CollisionRectangle(0, 12, 11, 12, false));
    EXPECT_FALSE(a.CollisionInstance(b, true));
    b.SetPosition(25.4f, 10);
    EXPECT_TRUE(a.CollisionInstance(b, true));
}

TEST_F(Collisions, ShapesMissTheCornersOfABoxAndOfARotatedMask) {
    const int turning = add_sprite(
        {.name = "turning", .origin_x = 8, .origin_y = 8, .collision = pack::Sprite::kRotatedRectangle});
    const int wedge = add_sprite({.name = "wedge",
                                  .collision = pack::Sprite::kPrecise,
                                  .masks = {pack::make_mask(16, 16, [](int x, int y) { return x >= y; })}});
    const int block = add_object({.sprite = kBlock}), diamond = add_object({.sprite = turning});
    const int slope = add_object({.sprite = wedge});
    boot();
    const RValue hill = create(slope, 200, 200).Reference();
    const RValue square = create(block, 100, 100).Reference(), none = -4;
    CInstance& rotated = create(diamond);
    rotated.SetImageAngle(45);

    expect_results({
        {"collision_circle", {92, 92, 10, block, false, false}, none},
        {"collision_circle", {94, 94, 10, block, false, false}, square},
        {"collision_ellipse", {105, 90, 105.2, 110, block, false, false}, none},
        {"collision_line", {90, 105, 105, 90, block, false, false}, none},
        {"collision_line", {112, 90, 90, 112, block, false, false}, square},
        {"collision_point", {9, 9, diamond, false, false}, none},
        {"collision_point", {9, 0, diamond, false, false}, rotated.Reference()},
        {"collision_rectangle", {8, 8, 20, 20, diamond, false, false}, none},
        {"collision_line", {5, 10, 10, 5, diamond, false, false}, none},
        {"collision_circle", {10, 10, 3, diamond, false, false}, none},
        {"collision_circle", {203, 212, 3, slope, false, false}, hill},
        {"collision_circle", {203, 212, 3, slope, true, false}, none},
        {"collision_circle", {212, 203, 3, slope, true, false}, hill},
    });
}

TEST_F(Collisions, EveryQueryListsItsMatchesTheNearestFirst) {
    const int object = add_object({.sprite = kBlock});
    boot();
    CInstance &far = create(object, 0, 0), &near = create(object, 40, 0);
    const struct {
        const char* name;
        std::vector<RValue> arguments;
        std::vector<RValue> matches;
    } cases[] = {
        {"collision_circle_list", {50, 8, 60, object, false, false}, {near.Reference(), far.Reference()}},
        {"collision_ellipse_list",
         {-10, -60, 100, 76, object, false, false},
         {near.Reference(), far.Reference()}},
        {"collision_line_list", {60, 8, 0, 8, object, false, false}, {near.Reference(), far.Reference()}},
        {"collision_point_list", {41, 1, object, false, false}, {near.Reference()}},
        {"instance_position_list", {41, 1, object}, {near.Reference()}},
        {"instance_place_list", {30, 0, object}, {near.Reference()}},
    };
    for (const auto& [name, arguments, matches] : cases) {
        const RValue list = call("ds_list_create");
        std::vector<RValue> complete = arguments;
        complete.insert(complete.end(), {list, true});
        EXPECT_EQ(call_on(&far, name, complete), matches.size()) << name;
        for (size_t i = 0; i < matches.size(); ++i)
            EXPECT_EQ(call("ds_list_find_value", list, i), matches[i]) << name << ' ' << i;
    }
    EXPECT_EQ(BuiltinFunctionTable()[Builtin_Find("instance_position_list")].argument_count, 4);
    EXPECT_EQ(call("instance_position_list", 41, 1, object, call("ds_list_create")), RValue(1));
    expect_results({{"instance_position", {41, 1, object}, near.Reference()},
                    {"position_empty", {41, 1}, 0},
                    {"position_empty", {30, 1}, 1}});
}

TEST_F(Collisions, BuiltinsResolveSelfSortTheirListsAndMeasure) {
    const int object = add_object({.sprite = kBlock}), absent = add_object({});
    boot();
    CInstance &far = create(object, 0, 0), &near = create(object, 40, 40);

    const RValue list = call("ds_list_create");
    call("ds_list_add", list, "kept");
    EXPECT_EQ(call("collision_rectangle_list", 0, 0, 100, 100, object, false, false, list, true), RValue(2));
    EXPECT_EQ(call("ds_list_find_value", list, 1), near.Reference());
    EXPECT_EQ(call("ds_list_find_value", list, 2), far.Reference());

    EXPECT_EQ(call_on(&far, "collision_point", {1, 1, -1, false, false}), far.Reference());
    EXPECT_EQ(call_on(&far, "collision_point", {1, 1, -3, false, true}), RValue(-4));
    EXPECT_EQ(call_on(&far, "place_meeting", {0, 0, -3}), RValue(0));
    EXPECT_EQ(call_on(&far, "place_empty", {30, 30}), RValue(0));
    EXPECT_EQ(call_on(&far, "place_free", {30, 30}), RValue(1));
    EXPECT_EQ(far.Box(), (RectF{0, 0, 16, 16}));
    EXPECT_EQ(call_on(&far, "distance_to_point", {19, -4}), RValue(5));
    EXPECT_EQ(call_on(&far, "distance_to_object", {object}), RValue(std::sqrt(2 * 24.0f * 24)));
    EXPECT_EQ(call_on(&far, "distance_to_object", {absent}), RValue(1000000));
    EXPECT_EQ(error_of([] { call("place_free", 0, 0); }), "current self is not an instance");

    call("position_change", 41, 41, absent, false);
    call("position_destroy", 1, 1);
    EXPECT_EQ(near.i_objectindex, absent);
    EXPECT_FALSE(far.IsAlive());
}

using Geometry = CoreTest;

TEST_F(Geometry, SomeEdgesCountAndSomeDoNot) {
    expect_results({
        {"point_in_rectangle", {10, 10, 0, 0, 10, 10}, 1},
        {"point_in_rectangle", {5, 5, 10, 10, 0, 0}, 0},
        {"point_in_circle", {3, 4, 0, 0, 5}, 1},
        {"point_in_triangle", {4, 0, 0, 0, 8, 0, 0, 8}, 1},
        {"point_in_triangle", {4, 4, 0, 0, 8, 0, 0, 8}, 0},
        {"rectangle_in_rectangle", {4, 4, 2, 2, 0, 0, 4, 4}, 1},
        {"rectangle_in_rectangle", {0, 4, 10, 6, 4, 0, 6, 10}, 2},
        {"rectangle_in_rectangle", {0, 0, 1, 1, 2, 2, 3, 3}, 0},
        {"rectangle_in_circle", {-3, -4, 3, 4, 0, 0, 5}, 1},
        {"rectangle_in_circle", {5, 0, 9, 4, 0, 0, 5}, 2},
        {"rectangle_in_circle", {4, 4, 9, 9, 0, 0, 5}, 0},
        {"rectangle_in_triangle", {1, 1, 2, 2, 0, 0, 8, 0, 0, 8}, 1},
        {"rectangle_in_triangle", {-1, -1, 9, 9, 0, 0, 8, 0, 0, 8}, 2},
        {"rectangle_in_triangle", {4, 4, 9, 9, 0, 0, 8, 0, 0, 8}, 0},
    });
}

}  // namespace
}  // namespace skl::test

#include "runtime/world/world.h"
#include "tests/runtime/skeletons/skeleton_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

using Rigs = SkeletonTest;

TEST_F(Rigs, TheImageIndexDrivesTheAnimationAndWrapsByItsLastDirection) {
    start();
    EXPECT_EQ(get(*walker, "image_number"), 30);
    ask("skeleton_animation_set", "walk", false);
    // An animation that does not loop shows how much time has passed.
    const std::pair<float, double> frames[] = {{1, 1},   {10, 10}, {20, 20}, {2, 30}, {1, 30},
                                               {28, 28}, {3, 3},   {29, 29}, {0, 30}};
    for (const auto& [frame, x] : frames) {
        show_frame(frame);
        EXPECT_NEAR(bone_state("body", "x"), x, 0.001) << frame;
    }
    show_frame(1);
    EXPECT_EQ(ask("skeleton_animation_is_finished", 0), kTrue);
    EXPECT_EQ(ask("skeleton_animation_is_looping", 0), kFalse);
}

TEST_F(Rigs, ASavedGameBringsBackWhatTheyWearAndPlay) {
    start();
    ask("skeleton_skin_set", "pale");
    ask("skeleton_attachment_set", "hat", -1);
    ask("skeleton_animation_set", "walk", false);
    ask("skeleton_animation_set_ext", "jump", 1);
    ask("skeleton_animation_mix", "walk", "rest", 0.5);
    show_frame(10);
    call("game_save", "slot");

    shut_down();
    start();
    const int id = walker->i_id;
    call("game_load", "slot");
    step();
    walker = Instance_FindById(id);
    EXPECT_EQ(ask("skeleton_skin_get"), "pale");
    EXPECT_EQ(ask("skeleton_attachment_get", "hat"), "");
    EXPECT_EQ(ask("skeleton_animation_get_ext", 1), "jump");
    EXPECT_EQ(ask("skeleton_animation_is_looping", 0), kFalse);
    for (const int frame : {10, 14}) {
        show_frame(frame);
        EXPECT_NEAR(bone_state("body", "x"), frame, 0.001);
    }
    ask("skeleton_animation_set", "rest");
    step();
    EXPECT_GT(bone_state("body", "x"), 0) << "it fades in";
}

TEST_F(Rigs, ASpriteOfItsOwnSpeedCountsItsOwnFrames) {
    game.sprites[sprite].speed = 10;
    game.sprites[sprite].speed_per_game_frame = false;
    start();
    walker->i_imagespeed = 1;
    step(12);
    EXPECT_EQ(get(*walker, "image_number"), 5);
    EXPECT_NEAR(bone_state("body", "x"), 12, 0.001);
}

TEST_F(Rigs, AnAnimationRestartsUnlessItMixesIn) {
    start();
    show_frame(10);
    ask("skeleton_animation_set_ext", "jump", 1);
    ask("skeleton_animation_clear", 1);
    EXPECT_EQ(get(*walker, "image_index"), 10);
    EXPECT_EQ(ask("skeleton_animation_get_ext", 1), "");
    ask("skeleton_animation_set", "walk");
    EXPECT_EQ(get(*walker, "image_index"), 0);
    EXPECT_EQ(ask("skeleton_animation_get_frame", 0), 0);

    show_frame(10);
    ask("skeleton_animation_mix", "walk", "jump", 0.25);
    ask("skeleton_animation_set", "jump");
    EXPECT_EQ(get(*walker, "image_index"), 20);  // of twice as many
    show_frame(25);
    EXPECT_NEAR(bone_state("body", "x"), 15 * 2 / 3.0, 0.001);
    EXPECT_NEAR(bone_state("body", "y"), 5 / 3.0, 0.001);
    ask("skeleton_animation_set", "fly");
    EXPECT_EQ(ask("skeleton_animation_get"), "jump");
}

TEST_F(Rigs, TellOfTheirAnimationsInFrames) {
    start();
    for (const auto& [position, x] : {std::pair{1.25, 7}, {-0.25, 22}, {1, 0}}) {
        ask("skeleton_animation_set_position", 0, position);
        step();
        EXPECT_NEAR(bone_state("body", "x"), x, 0.001);
    }
    ask("skeleton_animation_set_frame", 0, 29.9);
    EXPECT_EQ(ask("skeleton_animation_get_position", 0), 29 / 30.0);
    EXPECT_EQ(ask("skeleton_animation_get_position", 1), -1);
    EXPECT_EQ(ask("skeleton_animation_get_duration", "walk"), 0.5);
    EXPECT_EQ(ask("skeleton_animation_get_event_frames", "walk", "step"), array_of(7.5, 22.5));
    for (const auto& [name, warning] : {std::pair{"fly", "not find animation"},
                                        {"rest", "no timelines"},
                                        {"jump", "any events"},
                                        {"walk", "event with name \"slip\""}}) {
        EXPECT_EQ(ask("skeleton_animation_get_event_frames", name, "slip"), array_of(-1));
        EXPECT_THAT(take_console(), HasSubstr(warning));
    }
    call("game_set_speed", 59.94, 0);
    EXPECT_EQ(ask("skeleton_animation_get_frames", "jump"), 59);
}

TEST_F(Rigs, TellOfTheirSlotsAndBounds) {
    start();
    EXPECT_EQ(listed("skeleton_slot_list", sprite), array_of("body", "hat", "hull"));
    EXPECT_EQ(ask("skeleton_get_num_bounds"), 1);
    ask("skeleton_slot_color_set", "body", 0x0000FF, 1);
    EXPECT_EQ(array_of(ask("skeleton_slot_color_get", "body"), ask("skeleton_slot_color_get", "hat")),
              array_of(0xFF0000FF, 0xFFFFFFFF));
}

TEST_F(Rigs, EventsReachTheInstanceAndTheUpdateShapesThePose) {
    on(object, kEventOther, kOtherAnimationEvent, [&](CInstance&) {
        std::string line;
        for (const char* key : {"name", "track", "integer", "float", "string"})
            line += RValue_ToText(DS_Map_Get(g_World.event_data)->FindValue(key)) + " ";
        log.push_back(line);
    });
    on(object, kEventOther, kOtherAnimationUpdate, [&](CInstance&) {
        ask("skeleton_bone_state_set", "body", DS_Map_CreateWithPairs({{"angle", 90}}));
        listed("skeleton_find_slot", 0, 0);  // which poses again
    });
    start();
    show_frame(8);
    EXPECT_THAT(take_log(), ElementsAre("step 0 3 0.50 left "));
    EXPECT_EQ(g_World.event_data, -1);
    EXPECT_NEAR(bone_state("head", "worldX"), 98, 0.001);
    EXPECT_NEAR(bone_state("head", "worldAngleX"), -90, 0.001);

    ask("draw_skeleton_time", sprite, "walk", "default", 0.45, 0, 0, 1, 1, 0, 0, 1);
    ask("instance_copy", false);
    EXPECT_THAT(take_log(), ElementsAre());
}

TEST_F(Rigs, OutliveEventsThatTakeThemOrTheirSpriteAway) {
    std::function<void(CInstance&)> mischief;
    on(object, kEventOther, kOtherAnimationEvent, [&](CInstance& self) { mischief(self); });
    start();
    mischief = [&](CInstance& self) { self.SetSpriteIndex(kBlock); };
    walker->i_imageindex = 8;
    ask("position_meeting", 109, 99, walker->i_id);
    EXPECT_EQ(ask("skeleton_animation_get"), "");

    walker->SetSpriteIndex(sprite);
    mischief = [&](CInstance&) { call("sprite_delete", sprite); };
    show_frame(8);
    EXPECT_EQ(call("sprite_exists", sprite), 0);
}

TEST_F(Rigs, AnEventInsideAQueryMayRebuildTheCollisionTree) {
    constexpr int kCrowd = 60;
    bool moved = false;
    on(object, kEventOther, kOtherAnimationEvent, [&](CInstance&) {
        if (std::exchange(moved, true)) return;
        for (CInstance* each : Instance_GetActiveList()) each->SetPosition(260 - each->i_x, 200);
        call("collision_point", 0, 0, -3, false, false);
    });
    start();
    for (int i = 1; i < kCrowd; ++i) create(object, 100 + i, 100).i_imagespeed = 0;
    step();
    const int list = DS_List_CreateIndex();
    ask("collision_point", 0, 0, -3, false, false);
    for (CInstance* each : Instance_GetActiveList()) each->i_imageindex = 8;
    EXPECT_EQ(ask("collision_rectangle_list", 0, 0, 300, 300, -3, false, false, list, false), kCrowd);
    std::set<double> distinct;
    for (const RValue& id : DS_List_Get(list)->Items()) distinct.insert(id.number());
    EXPECT_EQ(std::ssize(distinct), kCrowd);
    EXPECT_TRUE(moved);
}

TEST_F(Rigs, BoneDataIsSharedAndStateIsNot) {
    start();
    CInstance* const first = std::exchange(walker, &create(object));
    const auto set = [&](const char* function, std::initializer_list<DS_MapPair> pairs) {
        return call_on(first, function, {"head", DS_Map_CreateWithPairs(pairs)});
    };
    EXPECT_EQ(set("skeleton_bone_data_set", {{"y", 14}}), 1);
    EXPECT_EQ(set("skeleton_bone_state_set", {{"x", 1}, {"worldX", 105}}), 1);
    step();
    EXPECT_EQ(bone_state("head", "y"), 14);
    EXPECT_EQ(bone_state("head", "x"), 0);
    walker = first;
    EXPECT_EQ(bone_state("head", "x"), 5);

    const int map = DS_Map_CreateWithPairs({{"stale", 1}});
    ask("skeleton_bone_data_get", "body", map);
    EXPECT_EQ(DS_Map_Get(map)->Size(), 7);
    EXPECT_EQ(DS_Map_Get(map)->FindValue("parent"), "root");
    EXPECT_EQ(ask("skeleton_bone_data_get", "tail", map), 0);
    EXPECT_EQ(ask("skeleton_bone_state_get", "body", 99), 0);
}

TEST_F(Rigs, AMergedSkinLivesWhileItIsWornAndFitsOnlyItsOwnRig) {
    const int puppet = add_sprite(skeleton_sprite("s_puppet", kPuppetRig, page));
    start();
    EXPECT_EQ(ask("skeleton_skin_set", "pale"), 1);
    EXPECT_EQ(ask("skeleton_attachment_get", "body"), "white");
    const RValue skin = ask("skeleton_skin_create", "both", array_of("pale", "plaid", "festive"));
    EXPECT_THAT(take_console(), HasSubstr("Skin plaid not found in skeleton\n"));
    EXPECT_EQ(ask("skeleton_skin_set", skin), -1);
    walker = Instance_FindById(RValue_ToInt32(ask("instance_copy", false)));
    GC_CollectAll();
    EXPECT_EQ(ask("skeleton_skin_get"), "both");
    EXPECT_EQ(ask("skeleton_attachment_get", "hat"), "flag");

    walker->SetSpriteIndex(puppet);
    ask("skeleton_skin_set", skin);
    EXPECT_EQ(ask("skeleton_skin_get"), "default");
}

TEST_F(Rigs, SpritesBecomeAttachments) {
    const int badge = add_sprite({.name = "s_badge", .frames = {page}});
    start();
    const auto create = [&](const char* function, int from) {
        return ask(function, "pin", from, 0, 0, 0, 1, 1, 0);
    };
    EXPECT_EQ(create("skeleton_attachment_create", sprite), -1);
    EXPECT_EQ(create("skeleton_attachment_create", badge), 1);
    EXPECT_EQ(error_of([&] { create("skeleton_attachment_create", badge); }),
              "Custom attachment with name 'pin' already exists");
    ask("skeleton_attachment_set", "hat", "pin");
    create("skeleton_attachment_replace", badge);
    ask("skeleton_attachment_set", "hat", "nothing known");
    EXPECT_EQ(ask("skeleton_attachment_get", "hat"), "pin");
    ask("skeleton_attachment_destroy", "pin");
    EXPECT_EQ(ask("skeleton_attachment_get", "hat"), "");
    EXPECT_EQ(ask("skeleton_attachment_exists", "pin"), kFalse);

    ask("skeleton_attachment_set", "hat", badge);
    EXPECT_EQ(ask("skeleton_attachment_exists", "s_badge"), kTrue);
    ask("skeleton_attachment_set", "body", -1);
    const auto shown = [](const RValue& maps, int slot) {
        return call("ds_map_find_value", RValue_ArrayElement(maps, slot), "attachment");
    };
    EXPECT_EQ(shown(listed("skeleton_slot_data_instance"), 0), "(none)");
    EXPECT_EQ(shown(listed("skeleton_slot_data_instance"), 1), "s_badge");
    EXPECT_EQ(shown(listed("skeleton_slot_data", sprite), 1), "hat");
}

TEST_F(Rigs, ListTheirPartsAndAnswerQuietlyWithoutOne) {
    start();
    EXPECT_EQ(listed("skeleton_animation_list", sprite), array_of("walk", "jump", "rest"));
    EXPECT_EQ(listed("skeleton_find_slot", 102, 92), array_of("hull", "hat", "body"));
    walker->SetImageXScale(-1);
    EXPECT_EQ(listed("skeleton_find_slot", 102, 92), array_of("hat", "body"));
    ask("skeleton_slot_color_set", "hat", 0x0080FF, 0.25);
    EXPECT_EQ(ask("skeleton_slot_colour_get", "hat"), 0xFF0080FFu);
    EXPECT_EQ(ask("skeleton_slot_alpha_get", "hat"), 0.25);
    EXPECT_EQ(ask("skeleton_slot_colour_get", "tail"), 0xFFFFFFFFu);

    expect_results({{"skeleton_animation_set", {"walk"}, 0},
                    {"skeleton_animation_get_frame", {0}, -1},
                    {"skeleton_get_minmax", {}, array_of(0, 0, 0, 0)},
                    {"skeleton_skin_create", {"a", array_of()}, kUndefined}});
    expect_errors(
        {{"skeleton_skin_list", {kBlock, 0}, "skeleton_skin_list: Sprite is not a Skeleton"},
         {"skeleton_slot_data", {kBlock, 0}, "skeleton_slot_map: Sprite is not a Skeleton"},
         {"skeleton_bone_list", {sprite, 99}, "Data structure with index does not exist."},
         {"skeleton_skin_create",
          {"a", array_of("b", 1)},
          "skeleton_skin_create argument 2 [array element 1] incorrect type (number) expecting a String"}});
}

TEST_F(Rigs, CollideByTheirBoundingPolygons) {
    const int crate = add_object({.name = "o_crate", .sprite = kBlock});
    start();
    show_frame(10);  // the corners are (110, 100), (130, 100) and (110, 80)
    const auto hits = [&](const char* function, auto... shape) {
        return RValue_ToInt32(call(function, shape..., object, true, false)) == walker->i_id;
    };
    EXPECT_TRUE(hits("collision_point", 112, 84));
    EXPECT_FALSE(hits("collision_point", 125, 84));
    EXPECT_TRUE(hits("collision_line", 128, 82, 115, 95));
    EXPECT_FALSE(hits("collision_line", 128, 82, 122, 88));
    EXPECT_TRUE(hits("collision_rectangle", 118, 82, 128, 92));
    EXPECT_FALSE(hits("collision_rectangle", 122, 82, 128, 88));
    EXPECT_TRUE(hits("collision_ellipse", 116, 82, 128, 94));
    EXPECT_FALSE(hits("collision_ellipse", 119, 79, 131, 91));

    CInstance& block = create(crate, 122, 72);
    EXPECT_EQ(ask("place_meeting", 100, 100, crate), 0);
    EXPECT_EQ(call_on(&block, "place_meeting", {116, 76, object}), 1);
    CInstance& twin = create(object, 122, 88);
    twin.i_imagespeed = 0;
    step();
    EXPECT_EQ(call_on(&twin, "place_meeting", {122, 88, walker->i_id}), 0);
    EXPECT_EQ(call_on(&twin, "place_meeting", {118, 94, walker->i_id}), 1);
}

TEST_F(Rigs, BoundingPolygonsTurnWithTheInstance) {
    start();
    const auto rounded = [](const RValue& array) {
        for (RValue& item : array.array()->items) item = item.is_real() ? std::round(item.real()) : item;
        return array;
    };
    walker->SetImageAngle(90);
    step();
    EXPECT_EQ(rounded(ask("skeleton_get_bounds", 0)), array_of(3, "hull", 100, 100, 100, 80, 80, 100));
    EXPECT_EQ(ask("skeleton_get_bounds", 1), array_of(0, ""));
    walker->SetImageXScale(-2);
    step();
    EXPECT_EQ(rounded(ask("skeleton_get_minmax")), array_of(100, 60, 120, 100));
}

}  // namespace
}  // namespace skl::test

// The built-in variables of instances and of the game, and the built-ins that control the game.
#include "runtime/world/time/game_speed.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using WorldVariables = SceneTest;
using GameControl = SceneTest;

TEST_F(WorldVariables, AllAreProvided) {
    for (int id = 0; id < kBuiltinVariableCount; ++id) {
        const std::string_view name = kBuiltinVariableNames[id];
        EXPECT_NE(BuiltinVar_Entry(id).getter, nullptr) << name;
    }
}

TEST_F(WorldVariables, WritesAreConvertedAsEachVariableWants) {
    struct Case {
        const char* written;
        RValue value;
        RValue expected;
        const char* read = written;
    };
    add_sprite({.name = "three", .frames = {-1, -1, -1}});
    const int object = add_object({.sprite = kBlock});
    boot();
    CInstance& instance = create(object);
    EXPECT_EQ(get(instance, "timeline_speed"), RValue(-1));

    for (const Case& each : std::vector<Case>{
             {"x", 0.1, 0.1f},
             {"x", 20, 20, "bbox_left"},
             {"direction", -90, 270},
             {"alarm", 2.9, 2},
             {"visible", 0.5, 0},
             {"visible", -1, 1},
             {"timeline_running", -1, 0},
             {"path_position", 7, 1},
             {"path_positionprevious", -1, 0},
             {"drawn_by_sequence", 0.5, 0},
             {"path_endaction", 2.5, 2},
             {"timeline_index", 5, 1, "timeline_speed"},
             {"image_single", 3.5, 0, "image_speed"},
             {"sprite_index", 1.9, 0, "image_index"},
             {"image_xscale", -2, -32, "sprite_width"},
             {"image_single", -1, -1},
             {"mask_index", 2.5, 2},
             {"depth", 4, -1, "layer"},
             {"score", 3.5, 4},
             {"show_lives", 0.5, 0},
             {"show_score", 0.5, 0},
             {"lives", 2.5, 2},
             {"health", 2.5, 2.5},
             {"error_last", 12, "12"},
             {"caption_score", 12, "12"},
             {"room_caption", 12, ""},
             {"room_width", 100.6, 101},
             {"room_speed", 0.75, 0.75},
             {"transition_kind", 7, 0},
             {"error_occurred", RValue::int64(1), 1},
             {"font_texture_page_size", 512, RValue::int64(512)},
         }) {
        set(instance, each.written, each.value);
        EXPECT_EQ(get(instance, each.read), each.expected) << each.written;
    }

    EXPECT_EQ(get(instance, "alarm", 12), RValue(2));
    EXPECT_EQ(get(instance, "instance_id", 0), RValue(instance.i_id));
    EXPECT_EQ(get(instance, "instance_id"), RValue(-4));
    EXPECT_EQ(error_of([&] { set(instance, "bbox_left", 0); }),
              "unable to set built in variable bbox_left\n");
    EXPECT_EQ(error_of([&] { set(instance, "room_speed", 0.4); }),
              "Trying to set the room speed to a value <= 0.");
    set(instance, "room", RValue::int64(1));
    EXPECT_EQ(g_World.room_request, 1);
    EXPECT_EQ(get(instance, "room"), 0);
    EXPECT_EQ(get(instance, "working_directory"), game_folder / "");
}

TEST_F(WorldVariables, WithoutLayersTheSpeedIsTheRoomsAndAtLeastOne) {
    const int object = add_object({});
    game.header.major_version = 1;
    game.sprites.clear();
    game.rooms[0].speed = -5;
    boot();
    step();
    CInstance& instance = create(object);
    EXPECT_EQ(get(instance, "room_speed"), 1);
    set(instance, "room_speed", 29.9);
    EXPECT_EQ(get(instance, "room_speed"), 29);
}

TEST_F(WorldVariables, RunningOutOfLivesOrHealthIsAnnouncedOnce) {
    const int object = add_object({});
    log_event(object, kEventOther, kOtherNoMoreLives, "lives");
    log_event(object, kEventOther, kOtherNoMoreHealth, "health");
    boot();
    CInstance& instance = create(object);
    for (const double value : {1.0, 0.4, 0.0, -1.0}) {
        set(instance, "lives", value);
        set(instance, "health", value);
        log.push_back("|");
    }
    EXPECT_THAT(log, ElementsAre("|", "lives", "|", "health", "|", "|"));
}

TEST_F(GameControl, RoomsBeyondTheOrderEndTheGame) {
    boot();
    expect_results(
        {{"room_next", {0}, 1}, {"room_next", {1}, -1}, {"room_previous", {0}, -1}, {"room_next", {-5}, -1}});
    EXPECT_EQ(error_of([] { call("room_goto", 9); }), "Unexisting room number: 9");
    EXPECT_EQ(error_of([] { call("room_goto_previous"); }), "Moving to previous room before the first room.");
    call("room_goto_next");
    EXPECT_EQ(g_World.room_request, kRequestQuit);
}

TEST_F(GameControl, TheEndCodeRunsOnce) {
    game.game_end_code = {"ending"};
    define("ending", [&](ZVObjectBase*, ZVObjectBase*, const Args&) {
        log.push_back("ending");
        return call("game_end");
    });
    boot();
    call("game_end", 3);
    call("game_end");
    EXPECT_THAT(log, ElementsAre("ending"));
    EXPECT_THAT(take_console(), HasSubstr("###game_end###3\n"));
    call("room_goto", 1);  // too late
    EXPECT_FALSE(step());
}

TEST_F(GameControl, TheSchedulerResolutionLimitsTheSleepMarginWhileItIsSet) {
    boot();
    const int margin = Timing_GetSleepMargin();
    call("scheduler_resolution_set", 2);
    EXPECT_EQ(Timing_GetSleepMargin(), 2);
    call("scheduler_resolution_set", 0);
    EXPECT_EQ(call("scheduler_resolution_get"), RValue(-1));
    EXPECT_EQ(Timing_GetSleepMargin(), margin);
}

}  // namespace
}  // namespace skl::test

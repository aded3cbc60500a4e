#include "runtime/world/cameras/camera.h"
#include "runtime/world/collision/queries.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/game_control.h"
#include "tests/support/room_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class RoomChange : public RoomTest {
public:
    RoomChange() {
        game.sprites = {{.name = "box"}};
        game.rooms.push_back({.name = "second"});
        for (const int object : {prop, hero}) {
            log_named_event(object, kEventDestroy, 0, "destroy");
            log_named_event(object, kEventCleanUp, 0, "clean up");
            log_named_event(object, kEventCreate, 0, "create");
            log_named_event(object, kEventOther, kOtherGameStart, "game start");
            log_named_event(object, kEventOther, kOtherRoomStart, "room start");
            log_named_event(object, kEventOther, kOtherRoomEnd, "room end");
            log_named_event(object, kEventOther, kOtherGameEnd, "game end");
        }
    }

    const int prop = add_object({.name = "prop", .sprite = 0});
    const int hero = add_object({.name = "hero", .sprite = 0, .persistent = true});
};

TEST_F(RoomChange, EventsRunInOrderFromStartToEnd) {
    log_named_event(prop, kEventPreCreate, 0, "pre-create");
    game.rooms[0].creation_code = function("room code", [&] {
        log.push_back(format("room code in event %d of %d", g_World.event.type, g_World.event.object));
    });
    game.rooms[0].instances = {{.object = prop,
                                .creation_code = logging_function("own code"),
                                .pre_create_code = logging_function("early code")},
                               {.object = hero}};
    game.rooms[1].instances = {{.object = prop}};
    boot();
    const Log start = take_log();
    EXPECT_THAT(start, ElementsAre("prop.pre-create", "early code", "prop.create", "own code", "hero.create",
                                   "prop.game start", "hero.game start", "room code in event -2 of -1",
                                   "prop.room start", "hero.room start"));

    go_to(1);
    EXPECT_THAT(take_log(), ElementsAre("prop.room end", "hero.room end", "prop.clean up", "prop.pre-create",
                                        "prop.create", "prop.room start", "hero.room start"));

    const Log end = {"prop.room end", "hero.room end", "prop.game end",
                     "hero.game end", "hero.clean up", "prop.clean up"};
    Log restart = end;
    restart.insert(restart.end(), start.begin(), start.end());
    Command_GameRestart();
    EXPECT_TRUE(step());
    EXPECT_EQ(take_log(), restart);
    EXPECT_EQ(g_World.instances_by_id.size(), 2u);

    Command_GameEnd();
    EXPECT_FALSE(step());
    EXPECT_EQ(take_log(), end);
    EXPECT_TRUE(g_World.instances_by_id.empty());
}

TEST_F(RoomChange, ARestartedGameHasNoOldRenderStates) {
    boot();
    call("gpu_set_fog", true, 255, 0, 1);
    call("gpu_push_state");
    Command_GameRestart();
    step();
    EXPECT_EQ(call("gpu_get_fog").array()->items[0], 0);
    call("gpu_pop_state");
    EXPECT_EQ(call("gpu_get_fog").array()->items[0], 0);
}

TEST_F(RoomChange, AGotoInCreateHoldsBackTheRestOfTheStart) {
    const int usher = add_object({.name = "usher"});
    on(usher, kEventCreate, 0, [](CInstance&) { Command_RoomGoto(1); });
    game.rooms[0].creation_code = logging_function("room code");
    game.rooms[0].instances = {{.object = usher},
                               {.object = prop, .creation_code = logging_function("own code")}};
    boot();
    EXPECT_THAT(take_log(), ElementsAre("own code", "room code", "prop.room end", "prop.clean up"));
    EXPECT_EQ(g_World.room_index, 1);
}

TEST_F(RoomChange, PersistentInstancesKeepTheirIdLayerNameAndCollisions) {
    game.rooms[0].layers = {{.name = "Cast", .depth = 10}};
    game.rooms[0].instances = {{.object = hero, .layer = "Cast", .id = 100001}};
    game.rooms.push_back({.name = "third", .layers = {{.name = "cast", .depth = 99}}});
    boot();
    CInstance* const carried = Instance_FindById(100001);
    const CInstance& loose = spawn(hero, -7, 100, 100);
    ASSERT_TRUE(Position_Meeting(4, 4, kAll));

    go_to(1);
    GC_CollectAll();
    EXPECT_EQ(carried->i_layer, layer("Cast").id);
    EXPECT_EQ(layer("Cast").depth, 10);
    EXPECT_TRUE(Layer_FindById(room(), loose.i_layer)->dynamic);
    EXPECT_TRUE(Position_Meeting(4, 4, kAll));
    go_to(2);
    EXPECT_EQ(carried->i_depth, 99);

    // Back in its own room it is not placed a second time.
    go_to(0);
    EXPECT_EQ(Instance_Count(hero), 2);
    EXPECT_EQ(Instance_FindById(100001), carried);
    EXPECT_EQ(layer("Cast").elements.size(), 1);
}

TEST_F(RoomChange, APersistentRoomComesBackAsItWasLeft) {
    game.rooms[0].persistent = true;
    game.rooms[0].creation_code = logging_function("room code");
    game.rooms[0].views = {{}};
    game.rooms[0].layers = {{.name = "Props", .depth = 10}};
    game.rooms[0].instances = {{.object = prop, .layer = "Props", .id = 100001},
                               {.object = prop, .x = 50, .layer = "Props", .id = 100002},
                               {.object = hero, .x = 300}};
    boot();
    Instance_FindById(100002)->Deactivate();
    Camera_OfView(0)->SetViewPos(40, 0);
    ASSERT_TRUE(Position_Meeting(4, 4, kAll));

    go_to(1);
    GC_CollectAll();
    Instance_ActivateObject(kAll);
    EXPECT_EQ(Instance_Count(prop), 0);
    EXPECT_EQ(Instance_FindById(100002), nullptr);
    EXPECT_FALSE(Position_Meeting(4, 4, kAll));
    take_log();

    go_to(0);
    EXPECT_THAT(take_log(), ElementsAre("hero.room end", "prop.room start", "hero.room start"));
    EXPECT_EQ(Camera_OfView(0)->x, 40);
    for (const int id : {100001, 100002}) EXPECT_EQ(Instance_FindById(id)->i_layer, layer("Props").id);
    ASSERT_TRUE(Position_Meeting(4, 4, kAll));
    Instance_FindById(100001)->SetPosition(200, 0);
    Instance_ActivateObject(prop);
    step();
    EXPECT_TRUE(Position_Meeting(204, 4, kAll));
    EXPECT_TRUE(Position_Meeting(54, 4, kAll));
}

TEST_F(RoomChange, ACarriedInstanceTakesThePlaceOfItsNamesakeInAPersistentRoom) {
    game.rooms[0].persistent = true;
    game.rooms[0].instances = {{.object = prop, .id = 100001}, {.object = prop, .id = 100002}};
    game.rooms[1].instances = {{.object = hero, .x = 30, .id = 100001}};
    boot();
    go_to(1);
    take_log();
    go_to(0);
    EXPECT_THAT(take_log(), ElementsAre("hero.room end", "hero.room start", "prop.room start"));
    EXPECT_EQ(Instance_Count(kAll), 2);
    EXPECT_EQ(Instance_Count(prop), 1);
    EXPECT_EQ(Instance_Find(hero)->i_x, 30);
    EXPECT_EQ(Instance_FindById(100001), Instance_Find(hero));
}

TEST_F(RoomChange, RoomsThatWereLeftAreCleanedUpAtTheEnd) {
    game.rooms[0].persistent = true;
    game.rooms[0].instances = {{.object = prop}};
    boot();
    go_to(1);
    take_log();
    Command_GameEnd();
    step();
    EXPECT_THAT(take_log(), ElementsAre("prop.clean up"));
}

TEST_F(RoomChange, RoomStartReachesAllThatItCreates) {
    const int wagon = add_object({.name = "wagon"});
    int reached = 0;
    on(wagon, kEventOther, kOtherRoomStart, [&](CInstance&) {
        if (++reached < 500) spawn(wagon);
    });
    game.rooms[0].instances = {{wagon}, {wagon}};
    boot();
    EXPECT_EQ(reached, 501);
}

TEST_F(RoomChange, EventsThatMakeTheirLikeDoNotHoldItUp) {
    const int phoenix = add_object({.name = "phoenix"});
    int made = 0;
    for (const auto& [type, subtype] : {std::pair{kEventCleanUp, 0},
                                        {kEventOther, int{kOtherRoomEnd}},
                                        {kEventOther, int{kOtherRoomStart}}}) {
        on(phoenix, type, subtype, [&](CInstance&) {
            if (++made < 100'000) spawn(phoenix);
        });
    }
    game.rooms[1].instances = {{phoenix}, {phoenix}};
    boot();
    spawn(phoenix);
    spawn(phoenix);
    go_to(1);
    EXPECT_LT(made, 10'000);
}

TEST_F(RoomChange, AGameWithoutRoomsEndsAtOnce) {
    game.rooms.clear();
    boot();
    EXPECT_FALSE(g_World.running);
    EXPECT_THAT(take_console(), HasSubstr("Game ended before loading first room\n"));
}

}  // namespace
}  // namespace skl::test

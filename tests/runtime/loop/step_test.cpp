// The stages of a step, through the real loop.
#include "runtime/input/keyboard_mouse.h"
#include "runtime/loop/frame.h"
#include "runtime/storage/async.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/motion/path.h"
#include "runtime/world/rooms/game_control.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;
using Step = SceneTest;

TEST_F(Step, EventsComeInTheirFixedOrder) {
    constexpr int kWheelDown = 61;
    const int object = add_object({.sprite = kBlock}), partner = add_object({.sprite = kBlock});
    const std::vector<std::pair<int, int>> order = {{kEventOther, kOtherAnimationEnd},
                                                    {kEventDraw, kDrawResize},
                                                    {kEventStep, kStepBegin},
                                                    {kEventAlarm, 0},
                                                    {kEventAlarm, 11},
                                                    {kEventKeyboard, 'A'},
                                                    {kEventMouse, kWheelDown},
                                                    {kEventStep, kStepNormal},
                                                    {kEventOther, kOtherEndOfPath},
                                                    {kEventOther, kOtherOutsideRoom},
                                                    {kEventOther, kOtherIntersectBoundary},
                                                    {kEventOther, kAsyncSocial},
                                                    {kEventCollision, partner},
                                                    {kEventStep, kStepEnd},
                                                    {kEventDraw, kDrawNormal}};
    Log expected;
    for (const auto& [type, subtype] : order)
        log_event(object, type, subtype, expected.emplace_back(format("%d %d", type, subtype)));
    boot();
    CInstance& instance = create(object, -50, 0);
    create(partner, -50, 0);
    instance.timer.fill(1);
    press('A');
    IO_OnWheelDown();
    const int path = Path_Add();
    Path_Get(path)->SetRoute({{-50, 0}, {-49, 0}});
    instance.StartPath(path, 1, 1, 0, false, kPathStop);
    g_Frame.window_size = {};
    Async_PostEvent(RValue_ToInt32(call("ds_map_create")), kAsyncSocial);

    step();
    EXPECT_EQ(log, expected);
}

TEST_F(Step, TimeLinesAndThenTimeSourcesRunBeforeTheAlarms) {
    const int object = add_object({});
    log_event(object, kEventStep, kStepBegin, "begin");
    log_event(object, kEventAlarm, 0, "alarm");
    game.time_lines = {{"waves", {{0, logging_function("moment")}}}};
    boot();
    CInstance& instance = create(object);
    instance.timer[0] = 1;
    set(instance, "timeline_index", 0);
    set(instance, "timeline_running", true);
    call("call_later", 1, 1, method([&](const Args&) {
             log.push_back("time source");
             return RValue();
         }));
    step();
    EXPECT_THAT(log, ElementsAre("begin", "moment", "time source", "alarm"));
}

TEST_F(Step, ObjectsGoByIndexAndANewInstanceWaitsForTheNextStage) {
    const int maker = add_object({}), made = add_object({});
    on(maker, kEventStep, kStepNormal, [&](CInstance&, CInstance&) {
        log.push_back("maker");
        create(made);
    });
    log_event(made, kEventStep, kStepNormal, "step");
    log_event(made, kEventStep, kStepEnd, "end");
    boot();
    create(made);
    create(maker);
    step();
    EXPECT_THAT(log, ElementsAre("maker", "step", "end", "end"));
}

TEST_F(Step, AChangedInstanceGetsTheEventsOfItsNewObjectFromTheNextStageOn) {
    const int egg = add_object({}), bird = add_object({});
    on(egg, kEventStep, kStepBegin,
       [&](CInstance& self, CInstance&) { Command_InstanceChange(self, bird, false); });
    log_event(bird, kEventStep, kStepNormal, "flap");
    boot();
    create(egg);
    step();
    EXPECT_THAT(log, ElementsAre("flap"));
}

TEST_F(Step, AskingForARoomCutsItShort) {
    const int object = add_object({.persistent = true});
    on(object, kEventStep, kStepBegin, [](CInstance&, CInstance&) { Command_RoomGoto(1); });
    log_event(object, kEventAlarm, 0, "alarm");
    log_event(object, kEventDraw, kDrawNormal, "draw");
    boot();
    create(object).timer[0] = 1;
    step();
    EXPECT_THAT(log, IsEmpty());
    EXPECT_EQ(g_World.room_index, 1);
}

TEST_F(Step, AlarmsCountDownToMinusOneAndImagesWrap) {
    const int slow =
        add_sprite({.name = "slow", .frames = {-1, -1}, .speed = 30, .speed_per_game_frame = false});
    const int object = add_object({.sprite = slow});
    log_event(object, kEventAlarm, 0, "never");
    log_event(object, kEventAlarm, 1, "alarm");
    log_event(object, kEventOther, kOtherAnimationEnd, "wrapped");
    log_event(object, kEventStep, kStepEnd, "|");
    boot();
    CInstance& instance = create(object);
    instance.timer = {0, 2, 5};
    step(4);
    EXPECT_THAT(log, ElementsAre("|", "alarm", "|", "|", "wrapped", "|"));
    EXPECT_EQ(instance.i_imageindex, 0);
    EXPECT_EQ(instance.timer[1], -1);
    EXPECT_EQ(instance.timer[2], 5);  // it has no such event
}

TEST_F(Step, WhatTheEndOfAnAnimationMakesBeginsItsOwnInTheNextStep) {
    const int spark = add_object({.sprite = kBlock});
    on(spark, kEventOther, kOtherAnimationEnd, [&](CInstance& self, CInstance&) {
        log.push_back("end");
        if (log.size() < 100) create(spark);
        self.Destroy();
    });
    boot();
    create(spark);
    step(3);
    EXPECT_EQ(log.size(), 3u);
}

TEST_F(Step, TheDestroyedNeverArrive) {
    game.paths = {{.name = "way", .points = {{0, 0}, {30, 0}}}};
    const int walker = add_object({.name = "walker"});
    on(walker, kEventStep, kStepNormal, [](CInstance& self, CInstance&) {
        if (self.i_x >= 20) Instance_Destroy(self);
    });
    log_event(walker, kEventOther, kOtherEndOfPath, "arrived");
    for (const bool physics : {false, true}) {
        if (physics) game.rooms[0].physics = pack::RoomPhysicsRecord{};
        boot();
        create(walker).StartPath(0, 10, 1, 0, true, kPathStop);
        step(5);
        EXPECT_THAT(log, IsEmpty());
    }
}

TEST_F(Step, ARelayOnPathsDoesNotHoldItUp) {
    game.paths = {{.name = "way", .points = {{0, 0}, {30, 0}}}};
    const int runner = add_object({.name = "runner"});
    const auto send = [&] { create(runner).StartPath(0, 100, 1, 0, true, kPathStop); };
    on(runner, kEventOther, kOtherEndOfPath, [&](CInstance&, CInstance&) {
        log.push_back("arrived");
        if (log.size() < 100'000) send();
    });
    for (const bool physics : {false, true}) {
        if (physics) game.rooms[0].physics = pack::RoomPhysicsRecord{};
        boot();
        send();
        step();
        EXPECT_LT(take_log().size(), 100u);
    }
}

TEST_F(Step, OutsideRoomFiresOncePerDeparture) {
    const int object = add_object({});
    log_event(object, kEventOther, kOtherOutsideRoom, "outside");
    boot();
    CInstance& instance = create(object);
    for (const auto& [x, events] : {std::pair{640.0f, 0u}, {640.5f, 1}, {700, 0}, {0, 0}, {-1, 1}}) {
        instance.SetPosition(x, 0);
        step();
        EXPECT_EQ(take_log().size(), events) << x;
    }
}

TEST_F(Step, ViewEventsFollowTheCamerasArea) {
    game.rooms[0].views_enabled = true;
    game.rooms[0].views = {{.x = 100, .y = 100, .width = 200, .height = 200}};
    const int point = add_object({}), block = add_object({.sprite = kBlock, .parent = point});
    log_event(point, kEventOther, kOtherOutsideView0, "outside");
    log_event(point, kEventOther, kOtherBoundaryView0, "boundary");
    boot();
    const auto events_of = [&](int object, float x, float y) {
        CInstance& instance = create(object, x, y);
        step();
        instance.Destroy();
        return take_log();
    };

    EXPECT_THAT(events_of(point, 110, 110), IsEmpty());
    EXPECT_THAT(events_of(point, 90, 110), ElementsAre("outside"));
    EXPECT_THAT(events_of(block, 110, 110), IsEmpty());
    EXPECT_THAT(events_of(block, 90, 110), ElementsAre("boundary"));
    EXPECT_THAT(events_of(block, 310, 110), ElementsAre("outside"));

    Camera_OfView(0)->SetViewAngle(45);
    EXPECT_THAT(events_of(point, 110, 110), ElementsAre("outside"));
    EXPECT_THAT(events_of(block, 310, 192), IsEmpty());
}

TEST_F(Step, WithoutLayersTheViewHasItsOwnArea) {
    game.header.major_version = 1;
    game.sprites.clear();
    game.rooms[0].views_enabled = true;
    game.rooms[0].views = {{.x = 100, .y = 100, .width = 200, .height = 200}};
    const int object = add_object({});
    log_event(object, kEventOther, kOtherOutsideView0, "outside");
    boot();
    CInstance& instance = create(object);
    const struct {
        float x, y, angle;
        size_t events;
    } cases[] = {{110, 110, 0, 0}, {200, 70, 0, 1}, {110, 110, 45, 1}, {200, 70, 45, 0}};
    for (const auto& [x, y, angle, events] : cases) {
        instance.SetPosition(x, y);
        set(instance, "view_angle", angle);
        step();
        EXPECT_EQ(take_log().size(), events) << x << " at " << angle;
    }
}

class CollisionStage : public SceneTest {
public:
    const int bullet = add_object({.sprite = kBlock});
    const int boss = add_object({.sprite = kBlock});
};

TEST_F(CollisionStage, InstancesAtRestMeetInEveryStep) {
    log_event(bullet, kEventCollision, boss, "hit");
    boot();
    create(bullet);
    create(boss, 5, 5);
    create(boss, 50, 50);
    step(3);
    EXPECT_EQ(log.size(), 3u);
}

TEST_F(CollisionStage, TheDestroyedFinishTheirPairAndJoinNoOther) {
    for (const auto& [object, partner] : {std::pair{bullet, boss}, {boss, bullet}}) {
        on(object, kEventCollision, partner, [&](CInstance& self, CInstance& other) {
            log.push_back(std::to_string(self.i_objectindex));
            (self.i_objectindex == boss ? self : other).Destroy();
        });
    }
    boot();
    for (const int object : {bullet, boss, bullet}) create(object);
    step();
    EXPECT_THAT(log, ::testing::UnorderedElementsAre("0", "1"));
}

TEST_F(CollisionStage, SolidsPushBackUnlessTheEventTurnsTheInstanceAway) {
    game.objects[boss]->solid = true;
    bool turn = false;
    on(bullet, kEventCollision, boss, [&](CInstance& self, CInstance&) {
        if (turn) self.SetHSpeed(-3);
    });
    boot();
    create(boss, 30, 0);
    CInstance& instance = create(bullet);
    instance.SetHSpeed(10);
    step(3);
    EXPECT_EQ(instance.i_x, 10);
    turn = true;
    step();
    EXPECT_EQ(instance.i_x, 7);
}

TEST_F(CollisionStage, ManagedInstancesMeetOutsideTheTree) {
    game.objects[bullet]->managed = game.objects[boss]->managed = true;
    log_event(boss, kEventCollision, bullet, "hit");
    boot();
    g_World.rollback.game_open = true;
    const CInstance& instance = create(bullet);
    create(boss);
    step();
    EXPECT_FALSE(instance.HasFlag(InstanceFlag::kInCollisionTree));
    EXPECT_THAT(log, ElementsAre("hit"));
}

TEST_F(CollisionStage, WhatManagedInstancesMakeAsTheyMeetWaitsForTheNextStep) {
    game.objects[bullet]->managed = game.objects[boss]->managed = true;
    on(bullet, kEventCollision, boss, [&](CInstance& self, CInstance&) {
        log.push_back("hit");
        if (log.size() < 100) create(bullet);
        self.Destroy();
    });
    boot();
    g_World.rollback.game_open = true;
    create(boss);
    create(bullet);
    step(3);
    EXPECT_EQ(log.size(), 3u);
}

}  // namespace
}  // namespace skl::test

#include "runtime/platform/clock.h"
#include "runtime/world/objects/perform.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using EventBuiltins = SceneTest;

TEST_F(EventBuiltins, PerformEventsOfTheirOwnAndOfOtherObjects) {
    const int parent = add_object({.name = "parent"});
    const int child = add_object({.name = "child", .parent = parent});
    log_event(parent, kEventOther, kOtherUser0 + 1, "parent");
    on(child, kEventOther, kOtherUser0 + 1, [this](CInstance& self, CInstance&) {
        call_on(&self, "event_inherited");
        log.push_back("child");
    });
    log_event(child, kEventAlarm, 3, "alarm");
    boot();
    CInstance& self = create(child);

    call_on(&self, "event_user", {1});
    call_on(&self, "event_perform", {int{kEventAlarm}, 3});
    call_on(&self, "event_perform_object", {parent, int{kEventOther}, kOtherUser0 + 1});
    call_on(&self, "alarm_set", {3, 2});
    step();
    EXPECT_EQ(call_on(&self, "alarm_get", {3}), RValue(1));
    step();
    EXPECT_EQ(take_log(), (Log{"parent", "child", "alarm", "parent", "alarm"}));
}

TEST_F(EventBuiltins, ReachInstancesByTarget) {
    const int object = add_object({.name = "thing"});
    boot();
    CInstance& first = create(object, 5, 0);
    CInstance& second = create(object, 9, 0);
    expect_results({
        {"variable_instance_set", {second.i_id, "mood", 2}, kUndefined},
        {"variable_instance_exists", {object, "mood"}, 1},
        {"variable_instance_exists", {first.i_id, "mood"}, 0},
        {"variable_instance_get", {second.i_id, "x"}, 9},
        {"variable_instance_get_names", {second.i_id}, array_of("mood")},
        {"instanceof", {&first}, "instance"},
        {"method_get_self",
         {call("method", second.i_id, method([](const Args&) { return 0; }))},
         second.i_id},
    });
}

TEST_F(EventBuiltins, SleepTakesMilliseconds) {
    boot();
    const int64_t before = Timing_GetMicroseconds();
    call("sleep", 20);
    EXPECT_EQ(Timing_GetMicroseconds() - before, 20000);
}

TEST_F(EventBuiltins, GameSpeedHasTwoUnits) {
    boot();
    expect_results({{"game_set_speed", {20000, 1}, kUndefined},
                    {"game_get_speed", {0}, 50},
                    {"game_set_speed", {30, 7}, kUndefined},
                    {"game_get_speed", {1}, 20000},
                    {"game_set_speed", {0, 1}, kUndefined},
                    {"game_get_speed", {1}, 0}});
    expect_errors({{"game_set_speed", {-1, 0}, "game_set_speed() - game time can't run backwards"}});
}

}  // namespace
}  // namespace skl::test

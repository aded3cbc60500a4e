// Time lines and time sources.
#include "runtime/world/time/time_source.h"
#include "runtime/world/time/timeline.h"
#include "runtime/world/world.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

class TimeLines : public SceneTest {
public:
    void SetUp() override {
        define("moment", [this](ZVObjectBase*, ZVObjectBase*, const Args&) {
            log.push_back(std::to_string(g_World.event.number));
            if (in_moment) in_moment();
            return RValue();
        });
        game.time_lines = {{"empty"}, {"waves", {{0, "moment"}, {2, "moment"}, {4, "moment"}}}};
        boot();
        self = &create(runner);
        set(*self, "timeline_index", 1);
        set(*self, "timeline_running", true);
    }

    const int runner = add_object({});
    CInstance* self = nullptr;
    std::function<void()> in_moment;
};

TEST_F(TimeLines, MomentsRunAsThePositionPassesThem) {
    struct Case {
        float position;
        float speed;
        bool loop;
        int steps;
        Log moments;
    };
    const Case cases[] = {
        {3, 0, false, 2, {"0", "2"}},  // at rest it catches up, once
        {0, 1, false, 7, {"0", "2", "4"}},
        {0, 1, true, 6, {"0", "2", "4", "0"}},
        {1, 4, false, 1, {"2", "4"}},
        {0, 2, false, 1, {"0"}},
        {4, -3, true, 3, {"4", "2", "0", "4", "2"}},
    };
    for (const Case& test : cases) {
        set(*self, "timeline_position", test.position);
        set(*self, "timeline_speed", test.speed);
        set(*self, "timeline_loop", test.loop);
        step(test.steps);
        EXPECT_EQ(take_log(), test.moments) << "from " << test.position << " at " << test.speed;
    }
}

TEST_F(TimeLines, AMomentMayMoveThePositionOrDeleteItsTimeLine) {
    in_moment = [&] { set(*self, "timeline_position", 2); };
    step();
    EXPECT_EQ(get(*self, "timeline_position"), 2);
    set(*self, "timeline_speed", 9);
    in_moment = [] { TimeLine_Delete(1); };
    step(2);
    EXPECT_THAT(take_log(), ElementsAre("0", "2"));
}

TEST_F(TimeLines, AMomentInheritsNothing) {
    in_moment = [&] { call_on(self, "event_inherited"); };
    EXPECT_EQ(error_of([&] { step(); }), "");
}

TEST_F(TimeLines, EditsLeaveTheRestInPlace) {
    const CCode& script = define("skl_Script_ambush", [this](ZVObjectBase*, ZVObjectBase*, const Args&) {
        log.push_back("ambush");
        return RValue();
    });
    call("timeline_delete", 0);
    EXPECT_EQ(array_of(call("timeline_exists", 0), call("timeline_exists", 1)), array_of(0, 1));
    call("timeline_moment_clear", 1, 4);
    EXPECT_EQ(array_of(call("timeline_size", 1), call("timeline_max_moment", 1)), array_of(2, 2));
    call("timeline_moment_add_script", 1, 0, script.script_id());
    call("timeline_moment_add_script", 1, 1, script.script_id());
    step(6);
    EXPECT_THAT(take_log(), ElementsAre("ambush", "ambush", "2"));
    EXPECT_EQ(call("timeline_get_name", call("timeline_add")), "__newtimeline2");
}

class TimeSources : public CoreTest {
public:
    ~TimeSources() override { TimeSource_FreeAll(); }

    static void pass(int64_t microseconds, int steps = 1) {
        for (int step = 0; step < steps; ++step) {
            TimeSource_AddRealTime(microseconds);
            TimeSource_Tick(microseconds);
            GC_CollectAll();
        }
    }

    int started(int parent, TimeSourceSettings settings) {
        if (settings.callback.is_real()) settings.callback = *count;
        const int source = TimeSource_Create(parent, settings);
        TimeSource_Start(source);
        return source;
    }

    static TimeSourceSettings every_step(RValue callback = 0) {
        return {1, TimeUnits::Frames, callback, RValue::unset(), kRepeatForever};
    }

    int calls = 0;
    const Rooted count{method([this](const Args& args) { return calls += args.int32_or(0, 1); })};
};

TEST_F(TimeSources, ScriptsReadAndDriveThem) {
    const RValue parent = call("time_source_create", 1, 2.5, 0, *count, array_of(), 4);
    const RValue child = call("time_source_create", parent, 6, 1, *count, array_of(), 3);
    expect_results({
        {"time_source_get_period", {parent}, 2.5},
        {"time_source_get_units", {parent}, 0},
        {"time_source_get_parent", {parent}, 1},
        {"time_source_get_children", {parent}, array_of(child)},
        {"time_source_get_period", {child}, 6},
        {"time_source_get_units", {child}, 1},
        {"time_source_get_parent", {child}, parent},
        {"time_source_get_children", {child}, array_of()},
        {"time_source_get_state", {parent}, 0},
        {"time_source_start", {parent}, kUndefined},
        {"time_source_get_state", {child}, 1},
        {"time_source_pause", {parent}, kUndefined},
        {"time_source_get_state", {child}, 2},
        {"time_source_resume", {parent}, kUndefined},
        {"time_source_get_state", {child}, 1},
        {"time_source_get_state", {0}, kUndefined},
        {"time_source_get_period", {1}, kUndefined},
    });
    pass(1, 7);
    expect_results({
        {"time_source_get_reps_completed", {child}, 1},
        {"time_source_get_reps_remaining", {child}, 2},
        {"time_source_get_time_remaining", {child}, 5},
        {"time_source_get_reps_completed", {parent}, 0},
        {"time_source_stop", {child}, kUndefined},
        {"time_source_get_state", {child}, 3},
        {"time_source_get_reps_completed", {child}, 1},
        {"time_source_reset", {child}, kUndefined},
        {"time_source_get_state", {child}, 0},
        {"time_source_get_reps_completed", {child}, 0},
        {"time_source_get_time_remaining", {child}, 6},
        {"time_source_reconfigure", {child, 2, 0, *count, array_of(), 5}, kUndefined},
        {"time_source_get_period", {child}, 2},
        {"time_source_get_units", {child}, 0},
        {"time_source_get_reps_remaining", {child}, 5},
        {"time_source_destroy", {parent}, kUndefined},
        {"time_source_exists", {parent}, kTrue},
        {"time_source_destroy", {parent, true}, kUndefined},
        {"time_source_exists", {parent}, kFalse},
        {"time_source_exists", {child}, kFalse},
        {"time_seconds_to_bpm", {0.5}, 120},
        {"time_bpm_to_seconds", {240}, 0.25},
        {"time_bpm_to_seconds", {0}, INFINITY},
    });
}

TEST_F(TimeSources, PeriodsCarryOverAndRepetitionsRunOut) {
    const int source =
        started(kGameTimeSource, {.period = 0.5, .callback = 0, .arguments = array_of(10), .repetitions = 2});
    pass(700000);
    EXPECT_EQ(calls, 10);
    EXPECT_EQ(call("time_source_get_time_remaining", source), 0.3);
    pass(300000, 5);
    EXPECT_EQ(calls, 20);
    EXPECT_EQ(TimeSource_GetState(source), TimeSourceState::Stopped);
    TimeSource_Start(source);
    EXPECT_EQ(call("time_source_get_reps_remaining", source), 2);
}

TEST_F(TimeSources, NearestExpiryMayFireEarly) {
    started(kGlobalTimeSource, {.period = 0.021, .callback = 0, .expiry = TimeExpiry::Nearest});
    started(kGlobalTimeSource, {.period = 0.021, .callback = 0});
    pass(10000, 2);
    EXPECT_EQ(calls, 1);
    pass(10000);
    EXPECT_EQ(calls, 2);
}

TEST_F(TimeSources, PausingReachesDescendantsOnly) {
    const int child = started(started(kGameTimeSource, every_step()), every_step());
    started(kGlobalTimeSource, every_step());
    TimeSource_Pause(kGameTimeSource);
    pass(1);
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(call("time_source_get_reps_remaining", child).is_undefined());
    TimeSource_Resume(kGameTimeSource);
    pass(1);
    EXPECT_EQ(calls, 4);
}

TEST_F(TimeSources, AFinishedChildIsOnlyStartedByItself) {
    const int parent = started(kGameTimeSource, {.period = 20, .units = TimeUnits::Frames, .callback = 0});
    const int child = started(parent, {.period = 3, .units = TimeUnits::Frames, .callback = 0});
    pass(1, 4);
    for (const int above : {parent, kGameTimeSource}) {
        TimeSource_Start(above);
        pass(1, 4);
        EXPECT_EQ(calls, 1);
    }
    TimeSource_Start(child);
    pass(1, 4);
    EXPECT_EQ(calls, 2);

    TimeSource_Reset(parent);
    TimeSource_Start(parent);
    pass(1, 2);
    EXPECT_EQ(calls, 2);
    pass(1, 2);
    EXPECT_EQ(calls, 3) << "a reset re-arms the whole tree";
}

TEST_F(TimeSources, AReconfiguredParentHaltsItsChildrenWhereTheyAre) {
    const int parent = started(kGameTimeSource, every_step(method([](const Args&) { return RValue(); })));
    const int child = started(parent, {3, TimeUnits::Frames, 0, RValue::unset(), 5});
    pass(1, 5);
    TimeSource_Reconfigure(parent, every_step(*count));
    pass(1, 3);
    EXPECT_EQ(calls, 1);
    TimeSource_Start(child);
    pass(1);
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(call("time_source_get_reps_remaining", child), 3);
}

TEST_F(TimeSources, DelayedCallsRemoveThemselves) {
    call("call_later", 3, 1, *count);
    const RValue repeating = call("call_later", 2, 1, *count, true);
    pass(1, 6);
    EXPECT_EQ(calls, 4);
    EXPECT_EQ(TimeSource_CountAll(), 1);
    call("call_cancel", repeating);
    EXPECT_EQ(TimeSource_CountAll(), 0);
}

TEST_F(TimeSources, ACallbackMayDestroyOrReconfigureAnything) {
    const int parent = started(kGameTimeSource, every_step());
    int self = -1;
    self = started(parent, every_step(method([&](const Args&) {
                       TimeSource_Reconfigure(self, every_step(*count));
                       TimeSource_DestroyTree(kGameTimeSource);
                       EXPECT_FALSE(TimeSource_Exists(self));
                       return RValue();
                   })));
    started(parent, every_step());
    started(kGameTimeSource, every_step());
    pass(1, 2);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(TimeSource_CountAll(), 0);
}

TEST_F(TimeSources, MisuseChangesNothing) {
    const std::pair<std::vector<RValue>, const char*> cases[] = {
        {{0, 1, 0}, "time_source_create: 4-7 arguments are required"},
        {{0, 1, 2, *count}, "Illegal time source unit type: 2"},
        {{0, 1, 0, "f"}, "Time source callback must be a method or function"},
        {{0, 1, 0, *count, 5}, "Time source callback arguments must be an array"},
        {{0, 1, 0, *count, array_of(), 0}, "Illegal time source repetition value: 0"},
        {{0, 1, 0, *count, array_of(), 1, 2}, "Illegal time source expiry type: 2"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(error_of([&] { call_on(&GlobalObject(), "time_source_create", test.first); }), test.second);
    EXPECT_EQ(TimeSource_CountAll(), 0);

    const int parent = started(kGameTimeSource, every_step());
    started(parent, every_step());
    TimeSource_Destroy(parent);
    EXPECT_THAT(take_console(), HasSubstr("until its children have been destroyed"));
    TimeSource_Destroy(kGameTimeSource);
    EXPECT_THAT(take_console(), HasSubstr("Cannot destroy a built-in time source"));
    EXPECT_EQ(TimeSource_CountAll(), 2);
}

}  // namespace
}  // namespace skl::test

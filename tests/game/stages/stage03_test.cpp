// Stage 3: its script, and the ground that it relies on.
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

constexpr int kTab = 9;

TEST_F(StageTest, ThirdStageStopsTwiceAndHasTwoBosses) {
    start_stage(room::r_stage02);
    for (const auto& [stop, view] : {std::pair{1, 944}, std::pair{3, 3000}}) {
        ASSERT_TRUE(run_until([&, stop = stop] { return phase() == stop; }));
        step(100);
        EXPECT_EQ(number(cam_x()), view);
        report();
    }
    ASSERT_TRUE(run_until([&] { return phase() == 5; }));
    EXPECT_EQ(number(controller()[boss_hp]), 2000);
    report();
    instance_destroy(obj::o_enemy);
    ASSERT_TRUE(run_until([&] { return phase() == 7; }));
    EXPECT_TRUE(bool(controller()[quake]));
    ASSERT_TRUE(run_until([&] { return phase() == 9; })) << number(first(obj::o_player)[x]);
    EXPECT_FALSE(bool(controller()[quake]));
    EXPECT_EQ(number(global[death][0]), 0);

    step(24);
    EXPECT_EQ(phase(), 10);
    ASSERT_TRUE(step_until([&] { return phase() == 11; }, 200));
    EXPECT_EQ(number(controller()[boss_hp]), 2200);
    report();
    report();
    expect_clear_after(150);
}

// A report that came before the stop would be lost, and the view held there for ever.
TEST_F(StageTest, GatekeepersAreOutOfReachUntilTheViewStops) {
    enter(room::r_stage02);
    ASSERT_EQ(instance_number(obj::o_enemy19), 2);
    for (Self keeper : with(controller(), obj::o_enemy19)) {
        const bool second = keeper[x] > 2920;
        EXPECT_GT(number(keeper[bbox_left]), (second ? 2920 : 864) + kViewWidth);
        EXPECT_LT(number(keeper[x]), (second ? 3000 : 944) + kViewWidth);
    }
}

TEST_F(StageTest, TabSkipsToTheWalkerButNotBackToIt) {
    start_stage(room::r_stage02);
    tap(kTab);
    ASSERT_TRUE(run_until([&] { return phase() == 5; }));
    tap(kTab);
    step(5);
    EXPECT_EQ(instance_number(obj::o_enemy20), 1);
    report();
    tap(kTab);
    EXPECT_EQ(phase(), 6);
}

TEST_F(StageTest, RebirthIsOverFloorAndPrefersTheEarlierColumn) {
    for (const int room : {room::r_stage02, room::r_stage01}) {
        start_stage(room);
        for (int dead_x = 8; dead_x < room_width(); dead_x += 8) {
            cam_set_pos(clamp(dead_x - 208, 0, right_end()), cam_y());
            const Val born = controller()[get_born_pos](dead_x, 0);
            EXPECT_TRUE(floor_below(born[0], born[1], cam_y())) << dead_x;
        }
    }
    cam_set_pos(800, 0);
    EXPECT_EQ(controller()[get_born_pos](928, 0)[0], 864);
    cam_set_pos(833, 0);
    EXPECT_EQ(controller()[get_born_pos](928, 0)[0], 992);
}

}  // namespace
}  // namespace game

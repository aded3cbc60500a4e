// Stage 2: its script, and the ground that it relies on.
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

TEST_F(StageTest, SecondStageScrollsIntoTheArenaAndKeepsASniperPosted) {
    start_stage(room::r_stage01, 1, {obj::o_enemy13, obj::o_enemy13a, obj::o_enemy14});
    ASSERT_TRUE(run_until([&] { return phase() == 1; })) << number(first(obj::o_player)[x]);
    EXPECT_EQ(number(global[death][0]), 0);
    ASSERT_TRUE(step_until([&] { return phase() == 2; }, 100));
    EXPECT_EQ(number(cam_x()), 5728);
    EXPECT_EQ(instance_number(obj::o_enemy13), 6);

    event_user(first(obj::o_enemy15), kDie);
    step(499);
    EXPECT_FALSE(instance_exists(obj::o_enemy15));
    step();
    EXPECT_TRUE(instance_exists(obj::o_enemy15));

    report();
    expect_clear_after(240);
}

}  // namespace
}  // namespace game

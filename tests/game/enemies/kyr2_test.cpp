// What lives in the glass tower of KYR world's second stage.
#include "tests/game/enemy_test.h"

namespace game {
namespace {

using TowerEnemies = EnemyTest;

const EnemyCase kCases[] = {
    {.object = obj::patroller},
    {.object = obj::skiff},
    {.object = obj::urchin, .at = {150, GameTest::kFloorY}},
    {.object = obj::spinner, .at = {300, GameTest::kFloorY - 60}},
    {.object = obj::manta, .at = {300, GameTest::kFloorY - 60}},
};

INSTANTIATE_TEST_SUITE_P(Tower, EveryEnemy, testing::ValuesIn(kCases));

std::vector<int> steps_of(const std::vector<Shot>& shots) {
    std::vector<int> steps;
    for (const Shot& fired : shots) steps.push_back(fired.step);
    return steps;
}

std::vector<double> aims_of(const std::vector<Shot>& shots) {
    std::vector<double> aims;
    for (const Shot& fired : shots) aims.push_back(fired.aim);
    return aims;
}

TEST_F(TowerEnemies, PatrollerFiresLevelAndCountsOnlyOnTheGround) {
    start_fight();
    const Val patroller = spawn({.object = obj::patroller});
    const std::vector<Shot> shots = watch_shots(patroller, 240);
    EXPECT_EQ(steps_of(shots), (std::vector{101, 231}));
    EXPECT_EQ(aims_of(shots), (std::vector<double>{180, 180}));
    EXPECT_EQ(number(shots[0].offset.x), -13);
    EXPECT_EQ(number(shots[0].offset.y), -11);
    EXPECT_NEAR(number(patroller[x]), 300 - 239 * 0.3, 0.01);

    start_fight();
    const Val dropped = spawn({obj::patroller, {300, kFloorY - 60}});
    int steps_in_air = 0;
    ASSERT_TRUE(step_until([&] { return in_state(dropped, kFall); }, 3));
    for (; in_state(dropped, kFall); ++steps_in_air) step();
    EXPECT_EQ(watch_shots(dropped, 110).at(0).step, 100);
    EXPECT_GT(steps_in_air, 10);
}

TEST_F(TowerEnemies, SkiffSweepsTwiceAndLeavesTheOtherWay) {
    const struct {
        double at_x;
        std::vector<double> aims;
    } sides[] = {{300, {205, 180, 155, 205, 180, 155}}, {20, {335, 360, 385, 335, 360, 385}}};
    for (const auto& side : sides) {
        start_fight();
        const Val skiff = spawn({obj::skiff, {side.at_x, kFloorY}});
        const std::vector<Shot> shots = watch_shots(skiff, 77);
        EXPECT_EQ(steps_of(shots), (std::vector{30, 38, 46, 54, 62, 70}));
        EXPECT_EQ(aims_of(shots), side.aims);
        const double facing = side.at_x > 100 ? -1 : 1;
        EXPECT_EQ(number(skiff[x]), side.at_x + 9 * facing);
        step(2);
        EXPECT_EQ(number(skiff[x]), side.at_x + 6 * facing);
        EXPECT_TRUE(step_until([&] { return !instance_exists(skiff); }, 60));
    }
}

TEST_F(TowerEnemies, SpinnerTurnsClockwiseAndReversesAtWalls) {
    start_fight();
    create(250, kFloorY - 80, obj::o_wall)[image_yscale] = 5;
    const Val spinner = spawn({obj::spinner, {300, kFloorY - 60}});
    const std::vector<Shot> shots = watch_shots(spinner, 72);
    EXPECT_EQ(steps_of(shots), (std::vector{8, 16, 24, 32, 40, 48, 56, 64, 72}));
    EXPECT_EQ(aims_of(shots), (std::vector<double>{-45, -90, -135, -180, -225, -270, -315, 0, -45}));
    step(60);
    EXPECT_GT(number(spinner[xspd]), 0);
    EXPECT_EQ(number(spinner[image_xscale]), -1);
}

TEST_F(TowerEnemies, UrchinShootsUpWhileAPlayerIsInReach) {
    start_fight();
    step(10);
    const Self player = first(obj::o_player);
    const Val urchin = create(player[x] + 57, player[y] + 1, obj::urchin);
    step(30);
    EXPECT_TRUE(in_state(urchin, kIdle));
    const auto reaches_head = [&] { return position_meeting(urchin[x], player[y] - 40, obj::urchin); };
    EXPECT_FALSE(reaches_head());
    urchin[x] -= 1;
    std::vector<double> poses;
    for (int i = 0; i < 4; ++i) {
        step(5);
        poses.push_back(number(urchin[image_index]));
        EXPECT_EQ(reaches_head(), i == 0);
    }
    EXPECT_EQ(poses, (std::vector<double>{2, 1, 0, 0}));
    EXPECT_TRUE(in_state(urchin, kIdle));
    step();
    EXPECT_TRUE(in_state(urchin, kUp));

    urchin[y] = player[y] + 80;
    step(40);
    EXPECT_TRUE(in_state(urchin, kIdle));
}

TEST_F(TowerEnemies, MantaThrowsThreeAfterEachDash) {
    start_fight();
    const Val manta = spawn({obj::manta, {300, kFloorY - 60}});
    EXPECT_EQ(steps_of(watch_shots(manta, 20)), (std::vector{20, 20, 20}));
    std::vector<double> paces;
    for (Self ball : with(global, obj::o_blt_kyr_throw)) paces.push_back(number(ball[xspd]));
    std::sort(paces.begin(), paces.end());
    EXPECT_EQ(paces, (std::vector<double>{-2, -1.3, -0.6}));
    const double hovering_at = number(manta[x]);
    EXPECT_EQ(hovering_at, 300 - 19 * 2);
    EXPECT_EQ(steps_of(watch_shots(manta, 50)), (std::vector{50, 50, 50}));
    EXPECT_EQ(number(manta[x]), hovering_at - 20 * 2);
}

}  // namespace
}  // namespace game

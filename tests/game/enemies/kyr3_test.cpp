// The machines of the storm mill.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using StormMill = BossTest;

void turn_upside_down(Self enemy) { enemy[image_yscale] = -1; }

INSTANTIATE_TEST_SUITE_P(StormMill, EveryEnemy,
                         testing::Values(EnemyCase{obj::pylon}, EnemyCase{obj::petrel, {300, 120}},
                                         EnemyCase{obj::corposant, {300, 120}},
                                         EnemyCase{obj::governor, {300, 40}}));

TEST_F(StormMill, PylonFiresLevelOnItsWayToThePlayer) {
    const Val pylon = begin({obj::pylon});
    const auto shots = watch_shots(pylon, 160);
    ASSERT_EQ(volleys(shots), (Steps{61, 151}));
    EXPECT_EQ(shots[0].aim, 180);
    EXPECT_EQ(shots[0].pace, 3);
    EXPECT_EQ(number(shots[0].offset.x), -8);
    EXPECT_EQ(number(shots[0].offset.y), -26);
    EXPECT_EQ(number(pylon[x]), 300 - 159 * 0.5);
}

TEST_F(StormMill, PetrelFliesStraightAndIsGoneBeyondTheEdge) {
    const Val petrel = begin({obj::petrel, {310, 120}});
    step(134);  // the first only wakes it
    ASSERT_TRUE(instance_exists(petrel));
    EXPECT_NEAR(number(petrel[x]), 310 - 133 * 2.8, 0.01);
    step();
    EXPECT_FALSE(instance_exists(petrel));
}

TEST_F(StormMill, CorposantDriftsThroughWallsUntilItIsAtThePlayersFeet) {
    const Val globe = begin({obj::corposant, {300, 120}});
    add_ground(obj::o_wall, 200, 0, 16, kFloorY);
    const Val player = first(obj::o_player);
    const auto distance = [&] { return number(point_distance(globe[x], globe[y], player[x], player[y])); };
    step();
    const double far = distance();
    step(100);
    EXPECT_NEAR(distance(), far - 70, 0.1);
    step(300);
    EXPECT_LT(distance(), 6);
    EXPECT_GT(distance(), 5.2);
}

TEST_F(StormMill, GovernorFiresAlongItsDiagonalsInTurn) {
    for (const int up : {1, -1}) {
        const Val governor = begin({obj::governor, {200, 100}, up > 0 ? nullptr : turn_upside_down});
        const auto shots = watch_shots(governor, 125);
        ASSERT_EQ(volleys(shots), (Steps{15, 60, 75, 120}));
        for (const Shot& fired : shots) {
            const int side = fired.step % 60 == 0 ? 1 : -1;
            EXPECT_EQ(number(fired.offset.x), 13 * side);
            EXPECT_EQ(number(fired.offset.y), 15 * up);
            EXPECT_EQ(fired.aim, side > 0 ? -45 * up : 180 + 45 * up);
            EXPECT_EQ(fired.pace, 3.2);
        }
        EXPECT_EQ(number(governor[y]), up > 0 ? 99 : 100);
    }
}

}  // namespace
}  // namespace game

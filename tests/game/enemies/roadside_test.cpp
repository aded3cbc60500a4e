// The side gun and the roller.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Roadside = BossTest;

void face_left(Self enemy) { enemy[image_xscale] = -1; }

INSTANTIATE_TEST_SUITE_P(Roadside, EveryEnemy,
                         testing::Values(EnemyCase{obj::side_gun},
                                         EnemyCase{obj::roller, {300, 150}, face_left}));

TEST_F(Roadside, SideGunFiresTheWayItFacesAndSkipsWhatWouldBeOutOfView) {
    for (const int side : {-1, 1}) {
        const Val gun = begin({obj::side_gun});
        gun[image_xscale] = side;
        const auto shots = watch_shots(gun, 150);
        ASSERT_EQ(volleys(shots), (Steps{70, 144}));
        EXPECT_EQ(shots[0].aim, side > 0 ? 0 : 180);
        EXPECT_EQ(shots[0].pace, 3.5);
        EXPECT_EQ(number(shots[0].offset.x), 14 * side);
        EXPECT_EQ(number(shots[0].offset.y), -25);

        gun[x] = 500;
        EXPECT_TRUE(watch_shots(gun, 100).empty());
        gun[x] = 300;
        EXPECT_EQ(volleys(watch_shots(gun, 50)), Steps{42});
    }
}

TEST_F(Roadside, RollerGathersSpeedAndReboundsFromAWall) {
    const Val wheel = begin({obj::roller, {200, 180}});
    add_ground(obj::o_wall, 360, kFloorY - 32, 16, 32);
    ASSERT_TRUE(step_until([&] { return wheel[xspd] > 0; }, 60));
    step(69);
    EXPECT_NEAR(number(wheel[xspd]), 0.7, 1e-6);
    step(80);
    EXPECT_NEAR(number(wheel[xspd]), 1.4, 1e-6);

    ASSERT_TRUE(step_until([&] { return wheel[image_xscale] < 0; }, 60));
    const double at_wall = number(wheel[x]);
    step(20);
    EXPECT_NEAR(number(wheel[x]), at_wall - 28, 0.01);
}

TEST_F(Roadside, RollerDropsStraightOffALedgeAndStartsAgainAwayFromAWall) {
    const Val wheel = begin({obj::roller, {200, 90}});
    add_ground(obj::o_plat, 184, 100, 32, 8);
    ASSERT_TRUE(step_until([&] { return wheel[y] > 104; }, 200));
    const int over_edge = wheel[x].to_int();
    add_ground(obj::o_wall, over_edge + 12, kFloorY - 32, 16, 32);
    ASSERT_TRUE(step_until([&] { return in_state(wheel, kLand); }, 60));
    EXPECT_EQ(wheel[x].to_int(), over_edge);
    step(20);
    EXPECT_LT(number(wheel[xspd]), 0);
    EXPECT_GT(number(wheel[xspd]), -0.2);
}

}  // namespace
}  // namespace game

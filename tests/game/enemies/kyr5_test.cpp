// The scaffold's machines, and its loads that nobody has secured.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using ScaffoldMachines = BossTest;

const EnemyCase kLander{obj::lander};
const EnemyCase kSatellite{obj::satellite, {300, 150}};

INSTANTIATE_TEST_SUITE_P(ScaffoldMachines, EveryEnemy, testing::Values(kLander, kSatellite));

TEST_F(ScaffoldMachines, LanderFiresOnceAtTheTopOfEachHop) {
    const Val lander = begin(kLander);
    const auto shots = watch_shots(lander, 110);
    EXPECT_EQ(volleys(shots), (Steps{48}));
    expect_aims(shots, 48, {200});
    EXPECT_EQ(number(shots[0].offset.x), -6);
    EXPECT_EQ(number(lander[mask_index]), spr::mask_hopper_hop);
}

TEST_F(ScaffoldMachines, LanderIsTurnedBackByWallsAndLostInPits) {
    const Val lander = begin(kLander);
    add_ground(obj::o_wall, 200, 100, 60, 100);
    step(35);
    ASSERT_EQ(number(lander[image_xscale]), -1);
    ASSERT_TRUE(step_until([&] { return lander[image_xscale] == 1; }, 30));
    ASSERT_TRUE(in_state(lander, kJump));
    instance_destroy(obj::o_plat);
    ASSERT_TRUE(step_until([&] { return !instance_exists(lander); }, 200));
    EXPECT_FALSE(instance_exists(obj::o_eft_explosion));
}

TEST_F(ScaffoldMachines, SatelliteFiresAtTheTopOfEachRiseAndEdgesForward) {
    const Val satellite = begin(kSatellite);
    const auto shots = watch_shots(satellite, 220);
    EXPECT_EQ(volleys(shots), (Steps{42, 127, 212}));
    const double aim = number(get_near_player_dir(300 - 11, 142 - 28));
    expect_aims(shots, 42, {aim - 22, aim, aim + 22}, 0.1);
    EXPECT_EQ(number(satellite[x]), 300 - 2 * 6);

    // Out of view it keeps its rhythm, and holds its fire.
    satellite[x] = 600;
    EXPECT_TRUE(watch_shots(satellite, 200).empty());
}

TEST_F(ScaffoldMachines, NothingHurtsALoadOrAStamper) {
    for (const int object : {obj::dropping_cargo, obj::sliding_cargo, obj::stamper}) {
        SCOPED_TRACE(object);
        const Val load = begin({object, {300, 60}});
        EXPECT_FALSE(bool(load[undmg]));
        step(3);
        shoot_all(40);
        drop_bomb();
        step(10);
        ASSERT_TRUE(instance_exists(load));
        EXPECT_EQ(number(load[hp]), 10);
    }
}

TEST_F(ScaffoldMachines, StamperTakesItsTimeOnceSomebodyIsBelow) {
    const Val stamper = begin({obj::stamper, {300, 48}});
    const Self player = first(obj::o_player);
    const Num reach_at_rest = stamper[bbox_bottom];
    player[x] = 300 - 33;
    step(100);
    EXPECT_EQ(number(stamper[y]), 48);

    player[x] = 300 - 32;
    step();
    player[x] = 100;
    step(35);
    EXPECT_EQ(number(stamper[y]), 48);
    step();
    EXPECT_EQ(number(stamper[y]), 56);
    ASSERT_TRUE(step_until([&] { return stamper[y] - 48 + reach_at_rest + 1 >= kFloorY; }, 30));
    const Num lowest = stamper[y];
    step();
    EXPECT_EQ(number(stamper[y]), number(lowest - 8));
    step(100);
    EXPECT_EQ(number(stamper[y]), 48);
}

TEST_F(ScaffoldMachines, WinchedLoadIsHeldDownByWhoeverStandsThere) {
    const Val load = begin({obj::dropping_cargo, {300, 100}});
    const Self player = first(obj::o_player);
    ASSERT_TRUE(step_until([&] { return load[y] >= kFloorY - 1; }, 60));
    const Num landed = load[y];
    step(20);
    EXPECT_NEAR(number(landed - load[y]), 40, 2);
    player[x] = 308;
    ASSERT_TRUE(step_until([&] { return load[y] == landed; }, 40));
    step(30);
    EXPECT_EQ(number(load[y]), number(landed));
    player[x] = 100;
    ASSERT_TRUE(step_until([&] { return load[y] == 100; }, 60));
    step(3);
    EXPECT_GT(number(load[y]), 100);
}

TEST_F(ScaffoldMachines, LooseLoadSlidesOffOverEveryGap) {
    const Val load = begin({obj::sliding_cargo, {300, 150}});
    ASSERT_TRUE(step_until([&] { return load[x] < 300; }, 60));
    const Num height = load[y];
    instance_destroy(obj::o_plat);
    step(100);
    EXPECT_EQ(number(load[x]), 298 - 200);
    EXPECT_EQ(number(load[y]), number(height));
    step(81);
    EXPECT_EQ(number(load[x]), -64);
    step();
    EXPECT_FALSE(instance_exists(load));
}

}  // namespace
}  // namespace game

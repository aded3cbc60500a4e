// What lives in the crystal mine: miners, nests with their hatchlings, and ticks.
#include "tests/game/enemy_test.h"

namespace game {
namespace {

using MineEnemies = EnemyTest;

const EnemyCase kCases[] = {
    {.object = obj::miner},
    {.object = obj::nest},
    {.object = obj::hatchling, .prepare = [](Self hatchling) { hatchling[init](-1); }},
    {.object = obj::tick},
};

INSTANTIATE_TEST_SUITE_P(Mine, EveryEnemy, testing::ValuesIn(kCases));

TEST_F(MineEnemies, NestIsArmouredUntilAPlayerComesDownToIt) {
    start_fight();
    step(10);
    const Num feet = first(obj::o_player)[y];
    const Val nest = create(300, feet + 18, obj::nest);
    step(100);
    shoot_all(50);
    EXPECT_EQ(number(nest[hp]), 160);

    nest[y] -= 1;
    step(60);
    EXPECT_FALSE(instance_exists(obj::hatchling));
    step();
    ASSERT_TRUE(instance_exists(obj::hatchling));
    EXPECT_LT(number(first(obj::hatchling)[xspd]), 0);

    instance_destroy(obj::hatchling);
    step(137);
    EXPECT_FALSE(instance_exists(obj::hatchling));
    EXPECT_TRUE(step_until([] { return instance_exists(obj::hatchling); }, 43));
}

TEST_F(MineEnemies, HatchlingRunsAtThePlayerAndDropsStraightOffItsLedge) {
    start_fight();
    create(240, 120, obj::o_plat)[image_xscale] = 20;
    const Val hatchling = create(280, 100, obj::hatchling);
    hatchling[init](1);
    ASSERT_TRUE(step_until([&] { return in_state(hatchling, kWalk); }, 60));
    ASSERT_TRUE(step_until([&] { return in_state(hatchling, kFall); }, 80));
    const double edge = number(hatchling[x]);
    EXPECT_LT(edge, 240);
    ASSERT_TRUE(step_until([&] { return in_state(hatchling, kWalk); }, 60));
    EXPECT_EQ(number(hatchling[x]), edge);
    add_ground(obj::o_wall, 120, kFloorY - 24, 16, 24);
    ASSERT_TRUE(step_until([&] { return hatchling[image_xscale] > 0; }, 100));
    EXPECT_GT(number(hatchling[x]), 136);
}

TEST_F(MineEnemies, TickPacesItsLedgeAndDropsThroughItOnce) {
    start_fight();
    create(240, 100, obj::o_plat)[image_xscale] = 8;
    create(200, 140, obj::o_plat)[image_xscale] = 20;
    const Val tick = create(270, 90, obj::tick);
    step(120);
    EXPECT_EQ(number(tick[y]), 99);
    ASSERT_TRUE(step_until([&] { return in_state(tick, kFall); }, 160));
    EXPECT_EQ(number(tick[y]), 111);
    step(600);
    EXPECT_EQ(number(tick[y]), 139);
}

TEST_F(MineEnemies, WhoeverFallsOutOfViewIsRemovedQuietly) {
    start_fight();
    instance_destroy(obj::o_plat);
    for (const int object : {obj::roller, obj::hatchling, obj::tick}) {
        const Val faller = create(200, 90, object);
        EXPECT_TRUE(step_until([&] { return !instance_exists(faller); }, 600)) << object;
        EXPECT_FALSE(instance_exists(obj::o_eft_explosion)) << object;
    }
}

}  // namespace
}  // namespace game

// The cathedral's ordinary enemies: acolyte, verger, cherub and winged sword.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Congregation = BossTest;

const EnemyCase kSword{obj::winged_sword, {300, 100}, [](Self sword) { sword[init](-2, -3); }};
const EnemyCase kSummoned{obj::cherub, {300, 100}, [](Self cherub) { anim_switch(cherub, kCome); }};

INSTANTIATE_TEST_SUITE_P(Congregation, EveryEnemy,
                         testing::Values(EnemyCase{obj::acolyte}, EnemyCase{obj::verger},
                                         EnemyCase{obj::cherub, {300, 100}}, kSword));

TEST_F(Congregation, AcolyteHopsOffALedgeAndRunsOutOfViewWhileTheVergerStays) {
    start_fight();
    add_ground(obj::o_plat, 280, 120, 64, 8);
    const Val acolyte = spawn({obj::acolyte, {320, 120}});
    const Val verger = spawn({obj::verger, {320, 120}});
    ASSERT_TRUE(step_until([&] { return in_state(acolyte, kJump); }, 60));
    EXPECT_EQ(number(acolyte[yspd]), -3);
    EXPECT_EQ(number(acolyte[xspd]), -1.5);
    ASSERT_TRUE(step_until([&] { return acolyte[x] < -62; }, 300));
    step(2);
    EXPECT_FALSE(instance_exists(acolyte));
    EXPECT_EQ(number(verger[y]), 119);
    EXPECT_NEAR(number(verger[x]), 312, 36);
}

TEST_F(Congregation, SummonedCherubIsHarmlessForASecondAndChasesForTen) {
    const Val cherub = begin(kSummoned);
    step(59);
    EXPECT_TRUE(bool(cherub[undmg]));
    EXPECT_EQ(number(cherub[x]), 300);
    step();
    EXPECT_FALSE(bool(cherub[undmg]));
    step(100);
    EXPECT_NEAR(number(point_distance(300, 99, cherub[x], cherub[y])), 80, 0.01);

    const double heading = number(cherub[dir]);
    first(obj::o_player)[x] = 400;
    step(10);
    EXPECT_NEAR(number(cherub[dir]), heading + 30, 0.01);

    // Without its player it hangs still, but its time runs on.
    instance_destroy(obj::o_player);
    const double hanging_x = number(cherub[x]);
    step(490);
    EXPECT_EQ(number(cherub[x]), hanging_x);
    EXPECT_TRUE(in_state(cherub, kLeave));
    EXPECT_TRUE(step_until([&] { return !instance_exists(cherub); }, 400));

    const Val astray = begin({obj::cherub, {300, 100}});
    step();
    astray[x] = kViewWidth + 60;
    step();
    EXPECT_TRUE(instance_exists(astray));
    astray[x] = kViewWidth + 90;
    step();
    EXPECT_FALSE(instance_exists(astray));
}

TEST_F(Congregation, SwordDropsStraightFromTheTopOfItsArc) {
    const Val sword = begin(kSword);
    step(30);
    EXPECT_NEAR(number(sword[y]), 99 - 43.5, 0.01);
    step(50);
    EXPECT_EQ(number(sword[x]), 240);
    EXPECT_NEAR(number(sword[y]), 99 - 43.5 + 82 + 40, 0.01);
    step(25);
    EXPECT_FALSE(instance_exists(sword));
}

}  // namespace
}  // namespace game

// The bosses of the storm mill: the strider, and the accumulator with its turrets.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using StormMillBosses = BossTest;

void challenge(Self strider) {
    strider[unhit] = kShotsHurt;
    anim_switch(strider, kStand);
}

const EnemyCase kStrider{obj::strider, {300, GameTest::kFloorY}, challenge, 2, false};
const EnemyCase kAccumulator{obj::accumulator, {346, 151}, nullptr, 2, false};

INSTANTIATE_TEST_SUITE_P(StormMillBosses, EveryEnemy, testing::Values(kStrider, kAccumulator));

TEST_F(StormMillBosses, HitPointsAndDeaths) {
    expect_hit_points({{obj::strider, 1800, 3600}, {obj::accumulator, 3000, 6000}});
    expect_death(kStrider, {.steps = 80, .reports_before = 1, .reports_in_all = 2});
    expect_death(kAccumulator, {.steps = 160, .reports_before = 1, .reports_in_all = 2});
}

TEST_F(StormMillBosses, StriderSweepsTwiceInEachCycleOfTwoStrides) {
    const Val strider = begin(kStrider);
    const auto shots = watch_shots(strider, 148);
    EXPECT_EQ(volleys(shots), (Steps{6, 12, 18, 24, 30, 36, 42, 48, 80, 86, 92, 98, 104, 110, 116, 122}));
    for (size_t i = 0; i < shots.size(); ++i) {
        EXPECT_EQ(shots[i].aim, 310 - 20.0 * (i % 8));
        EXPECT_EQ(number(shots[i].offset.x), -29);
        EXPECT_EQ(number(shots[i].offset.y), -23);
        EXPECT_EQ(shots[i].pace, 4);
    }
    EXPECT_EQ(number(strider[x]), 300 - 48);
}

TEST_F(StormMillBosses, WhoeverPassesTheStriderTurnsTheRestOfItsSweep) {
    const Val strider = begin(kStrider);
    watch_shots(strider, 18);
    first(obj::o_player)[x] = 400;
    std::vector<double> aims;
    for (const Shot& fired : watch_shots(strider, 30)) aims.push_back(fired.aim);
    EXPECT_EQ(aims, (std::vector<double>{290, 310, 330, 350, 370}));
}

TEST_F(StormMillBosses, AccumulatorFiresFromThreeGunsInTurn) {
    constexpr struct {
        int x, y;
        double middle;
    } kVolleys[] = {{312, 56, 220}, {168, 40, 230}, {24, 56, 320},
                    {312, 56, 230}, {168, 40, 220}, {24, 56, 310}};
    const Val boss = begin(kAccumulator);
    const auto shots = watch_shots(boss, 7 * 90);
    ASSERT_EQ(volleys(shots), (Steps{90, 180, 270, 360, 450, 540, 630}));
    for (int i = 0; i < 7; ++i) {
        const auto& volley = kVolleys[i % 6];
        expect_aims(shots, 90 * (i + 1), {volley.middle - 20, volley.middle, volley.middle + 20}, 2);
        EXPECT_EQ(number(shots[3 * i].offset.x + boss[x]), volley.x);
        EXPECT_EQ(number(shots[3 * i].offset.y + boss[y]), volley.y);
    }
}

TEST_F(StormMillBosses, AccumulatorQuickensOncePerHitAtMost) {
    const Val boss = begin(kAccumulator);
    hurt(boss, 2500);
    auto shots = watch_shots(boss, 90 + 65);  // the running countdown is not shortened
    EXPECT_EQ(volleys(shots), (Steps{90, 155}));
    EXPECT_EQ(shots[0].pace, 5.5);
    hurt(boss, 1);
    shots = watch_shots(boss, 65 + 40);
    EXPECT_EQ(volleys(shots), (Steps{65, 105}));
    EXPECT_EQ(shots[0].pace, 6);
}

TEST_F(StormMillBosses, TurretFiresToTheLeftAndCannotBeHurt) {
    const Val turret = begin({obj::accumulator_turret, {300, 100}, [](Self part) { part[act_time] = 60; }});
    const auto shots = watch_shots(turret, 200);
    ASSERT_EQ(volleys(shots), (Steps{61, 181}));
    for (const Shot& fired : shots) {
        EXPECT_EQ(fired.aim, 180);
        EXPECT_GE(fired.pace, 3);
        EXPECT_LE(fired.pace, 4);
        EXPECT_EQ(number(fired.offset.x), -16);
        EXPECT_EQ(number(fired.offset.y), 0);
    }
    shoot_all(1000);
    drop_bomb();
    step(45);
    EXPECT_TRUE(instance_exists(turret));
}

}  // namespace
}  // namespace game

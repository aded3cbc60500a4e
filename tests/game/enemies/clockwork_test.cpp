// The clock tower's automata. Steps are counted from 1, the step in which the enemy wakes.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Clockwork = BossTest;

constexpr int kFloorY = GameTest::kFloorY;

const EnemyCase kTrolleyGun{obj::trolley_gun, {300, 80}, [](Self trolley) { trolley[init](200, 320); }};

// The ratchet gun leaves a wreck, so it has a trial of its own.
const EnemyCase kCases[] = {{obj::tin_soldier},
                            {obj::moth, {300, 80}},
                            kTrolleyGun,
                            {obj::jack, {300, 80}},
                            {obj::diving_jack, {300, 80}}};

INSTANTIATE_TEST_SUITE_P(Clockwork, EveryEnemy, testing::ValuesIn(kCases));

TEST_F(Clockwork, TinSoldierDropsThroughHisLedgeOverAPlayerAndLaterOutOfTheRoom) {
    start_fight();
    add_ground(obj::o_plat, 0, 120, 416, 8);
    const Val soldier = spawn({obj::tin_soldier, {220, 120}});
    ASSERT_TRUE(step_until([&] { return in_state(soldier, kJump); }, 100));
    EXPECT_NEAR(number(soldier[x]), 220 - 80 * 1.4, 1.5);
    step(19 + 18);
    EXPECT_NEAR(number(soldier[y]), 119 + 7.2, 1e-3);

    ASSERT_TRUE(step_until([&] { return in_state(soldier, kWalk); }, 60));
    EXPECT_EQ(number(soldier[y]), kFloorY - 1);
    EXPECT_EQ(number(soldier[image_xscale]), 1);
    step(299);
    EXPECT_EQ(string(soldier[anim]), "walk");
    step();
    EXPECT_EQ(string(soldier[anim]), "jump");
    EXPECT_TRUE(step_until([&] { return !instance_exists(soldier); }, 300));
}

TEST_F(Clockwork, TinSoldierStopsWhereHisLedgeEnds) {
    start_fight();
    add_ground(obj::o_plat, 104, 120, 56, 8);
    const Val soldier = spawn({obj::tin_soldier, {130, 120}});
    ASSERT_TRUE(step_until([&] { return in_state(soldier, kJump); }, 60));
    EXPECT_NEAR(number(soldier[x]), 160, 1.5);
}

TEST_F(Clockwork, RatchetGunTurnsItsCrossAndLeavesAHarmlessWreck) {
    const Val cross = begin({obj::ratchet_gun, {300, 80}});
    const auto shots = watch_shots(cross, 135);
    EXPECT_EQ(volleys(shots), (Steps{45, 90, 135}));
    expect_aims(shots, 45, {30, 120, 210, 300});
    expect_aims(shots, 135, {0, 90, 180, 270});
    EXPECT_EQ(number(shots.back().offset.y), 14);

    shoot_all(70);
    EXPECT_EQ(number(cross[unhit]), kShotsPass);
    EXPECT_LT(number(cross[image_index]), number(cross[image_number]));
    EXPECT_TRUE(watch_shots(cross, 135).empty());
    drop_bomb();
    EXPECT_TRUE(instance_exists(cross));
    EXPECT_EQ(reports(), 0);
}

TEST_F(Clockwork, MothRisesFromBelowTurnsTheShortWayAndGivesUp) {
    const Val moth = begin({obj::moth, {300, 260}, [](Self flyer) { flyer[wake_side] = kBelowView; }});
    step(41);
    EXPECT_NEAR(number(moth[y]), 259 - 39 * 0.8 - 1.5, 1e-3);
    step(10);
    EXPECT_EQ(number(moth[dir]), 110);
    step(469);
    EXPECT_EQ(string(moth[anim]), "move");
    step();
    EXPECT_EQ(string(moth[anim]), "leave");
    EXPECT_TRUE(step_until([&] { return !instance_exists(moth); }, 300));
}

TEST_F(Clockwork, TrolleyGunSpraysAsItRunsToAndFro) {
    const Val trolley = begin(kTrolleyGun);
    const auto shots = watch_shots(trolley, 81);
    EXPECT_EQ(volleys(shots), (Steps{41, 81}));
    expect_aims(shots, 41, {225, 270, 315});
    EXPECT_NEAR(number(trolley[x]), 300 + (15 - 65) * 1.4, 1e-2);
    step(22 + 5);
    EXPECT_NEAR(number(trolley[x]), 199.2 + 5 * 1.4, 1e-2);
}

TEST_F(Clockwork, JacksStopOverAPlayerOrWhenTheirTimeIsUp) {
    const Val watchman = begin({obj::jack, {400, 80}});
    const auto shots = watch_shots(watchman, 210);
    EXPECT_EQ(volleys(shots), (Steps{130, 160, 190}));
    expect_aims(shots, 130, {225});
    step(105);
    EXPECT_EQ(number(watchman[x]), 400 - 224);
    step();
    EXPECT_FALSE(instance_exists(watchman));

    const Val over_player = begin({obj::jack, {61, 80}});
    EXPECT_EQ(volleys(watch_shots(over_player, 250)), (Steps{34, 64, 94}));

    const Val jester = begin({obj::diving_jack, {61, 80}});
    step(1 + 21 + 9);
    EXPECT_EQ(string(jester[anim]), "jump2");
    EXPECT_NEAR(number(jester[x]), 61 + 21 * 1.2, 1e-3);
    step(10);
    EXPECT_NEAR(number(jester[x]), 61 + 21 * 1.2 + 10, 1e-3);
    EXPECT_TRUE(step_until([&] { return !instance_exists(jester); }, 70));
}

}  // namespace
}  // namespace game

// The bats of the warping hatch.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Bats = BossTest;

const EnemyCase kSwooper{obj::swooping_bat, {230, 60}, [](Self bat) { bat[init](183, 2.2); }};
const EnemyCase kWaver{obj::weaving_bat, {400, 120}, [](Self bat) { bat[init](90); }};
const EnemyCase kGunner{obj::hovering_bat, {228, 60}, [](Self bat) { bat[init](6); }};

INSTANTIATE_TEST_SUITE_P(Bats, EveryEnemy, testing::Values(kSwooper, kWaver, kGunner));

TEST_F(Bats, SwooperDivesAtTheViewsSideAndComesBackLow) {
    const Val bat = begin(kSwooper);
    step(80);
    EXPECT_NEAR(number(bat[x]), 406, 0.01);
    EXPECT_EQ(number(bat[y]), 59);
    step(62);
    EXPECT_EQ(number(bat[y]), 183);
    step(180);
    EXPECT_NEAR(number(bat[x]), 10, 0.01);
    step(12);
    EXPECT_FALSE(instance_exists(obj::swooping_bat));
}

TEST_F(Bats, WaveStartsAtItsPhaseAndEndsBeyondTheFarSide) {
    const Val bat = begin({obj::weaving_bat, {432, 120}, kWaver.prepare});
    step(2);
    EXPECT_NEAR(number(bat[y]), 168, 0.01);
    step(54);
    EXPECT_NEAR(number(bat[y]), 72, 0.02);
    step(224);
    EXPECT_NEAR(number(bat[x]), -14.4, 0.01);
    step(2);
    EXPECT_FALSE(instance_exists(obj::weaving_bat));
}

TEST_F(Bats, GunnerBrakesFiresFiveTimesAndLeaves) {
    const Val bat = begin(kGunner);
    EXPECT_EQ(volleys(watch_shots(bat, 23 + 144)), (Steps{47, 71, 95, 119, 143}));
    EXPECT_EQ(number(bat[x]), 228 + 74.75);
    EXPECT_EQ(number(bat[y]), 59);
    step();
    EXPECT_EQ(number(bat[y]), 55);
    step(15);
    EXPECT_FALSE(instance_exists(obj::hovering_bat));
}

}  // namespace
}  // namespace game

// The guns of the ore depot.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Miners = BossTest;

const EnemyCase kPotGunner{obj::pot_gunner, {300, 186}};
const EnemyCase kKiln{obj::crawling_kiln};
const EnemyCase kSledgeGun{obj::sledge_gun};

INSTANTIATE_TEST_SUITE_P(Miners, EveryEnemy, testing::Values(kPotGunner, kKiln, kSledgeGun));

TEST_F(Miners, PotGunnerIsOpenForSixtyStepsAndFiresHalfWay) {
    const Val gunner = begin(kPotGunner);
    for (int now = 1; now <= 150; ++now) {
        step();
        EXPECT_EQ(number(gunner[unhit]), now >= 75 && now < 135 ? kShotsHurt : kShotsPass) << now;
    }
    EXPECT_EQ(volleys(watch_shots(gunner, 300)), (Steps{105, 255}));
    EXPECT_TRUE(bool(gunner[undmg]));
}

TEST_F(Miners, SledgeGunAlternatesANarrowAndAWideFan) {
    const Val sledge = begin(kSledgeGun);
    auto shots = watch_shots(sledge, 120);
    EXPECT_EQ(volleys(shots), (Steps{70, 100}));
    expect_aims(shots, 70, {165, 180, 195});
    expect_aims(shots, 100, {155, 180, 205});
    EXPECT_EQ(number(shots[0].offset.x), -9);

    sledge[image_xscale] = -1;
    shots = watch_shots(sledge, 70);
    ASSERT_EQ(shots.size(), 3u);
    EXPECT_EQ(shots[1].aim, 0);
    EXPECT_EQ(number(shots[1].offset.x), 9);
}

TEST_F(Miners, KilnThrowsBothWaysAndOnceHitCrawlsToTheEdge) {
    const Val kiln = begin({obj::crawling_kiln, {300, 123}, [](Self body) { body[image_xscale] = -1; }});
    add_ground(obj::o_wall, 260, 120, 80, 16);
    const auto shots = watch_shots(kiln, 61);
    EXPECT_EQ(volleys(shots), (Steps{31, 61}));
    ASSERT_EQ(shots.size(), 4u);
    EXPECT_EQ(number(shots[0].offset.x + shots[1].offset.x), -6 + 7);
    EXPECT_EQ(number(kiln[y]), 119);
    EXPECT_EQ(number(kiln[x]), 300);

    hurt(kiln, 10);
    step(50);
    EXPECT_NEAR(number(kiln[x]), 280, 0.01);
    step(200);
    EXPECT_NEAR(number(kiln[x]), 260, 2);

    const Val at_edge =
        begin({obj::crawling_kiln, {40, kFloorY}, [](Self body) { body[image_xscale] = -1; }});
    step(2);
    hurt(at_edge, 10);
    step(100);
    EXPECT_EQ(number(at_edge[x]), 16);
}

}  // namespace
}  // namespace game

// The machines of the floating meadows.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Meadows = BossTest;

const EnemyCase kHopper{obj::hopper}, kToughHopper{obj::tough_hopper};
const EnemyCase kBee{obj::bee, {300, 100}};
const EnemyCase kMole{obj::mole}, kBurr{obj::burr}, kSprinkler{obj::sprinkler};
const EnemyCase kSeedling{obj::seedling, {300, 160}};

INSTANTIATE_TEST_SUITE_P(Meadows, EveryEnemy,
                         testing::Values(kHopper, kToughHopper, kBee, kMole, kBurr, kSprinkler, kSeedling));

TEST_F(Meadows, HoppersKeepTheirRhythmAndTurnOnlyAtWalls) {
    // A hop takes 23 moves of 2.2, and the rest before it one step less than its length.
    for (const auto& [hopper, period] : {std::pair{kHopper, 37}, std::pair{kToughHopper, 27}}) {
        const Val enemy = begin(hopper);
        step(period);
        EXPECT_TRUE(in_state(enemy, kJump));
        step();
        EXPECT_TRUE(in_state(enemy, kStand));
        EXPECT_NEAR(number(enemy[x]), 300 - 50.6, 0.01);

        first(obj::o_player)[x] = 400;
        step(period);
        EXPECT_NEAR(number(enemy[x]), 300 - 101.2, 0.01);

        add_ground(obj::o_wall, 160, 100, 8, 100);
        step(2 * period);
        EXPECT_GT(number(enemy[x]), 174);
        EXPECT_EQ(number(enemy[image_xscale]), 1);
    }
}

TEST_F(Meadows, BeeStopsForTwoFansAndTurnsBackAtTheEdge) {
    const Val bee = begin(kBee);
    const auto shots = watch_shots(bee, 160);
    EXPECT_EQ(volleys(shots), (Steps{31, 61, 151}));
    expect_aims(shots, 31, {245, 270, 295});
    expect_aims(shots, 61, {235, 270, 305});
    EXPECT_NEAR(number(bee[x]), 300 - 1.4 * (29 + 80), 0.01);

    // Its next stop is within 64 pixels of the left edge.
    bee[x] = 60;
    step(45);
    EXPECT_EQ(number(bee[image_xscale]), 1);
    bee[x] = 495;
    step(5);
    EXPECT_FALSE(instance_exists(bee));
}

TEST_F(Meadows, MoleIsUpForThirtyFourStepsAndFiresLevel) {
    for (const int side : {1, -1}) {
        const Val mole = begin(kMole);
        mole[image_xscale] = side;
        for (int now = 1; now <= 208; ++now) {
            step();
            const bool up = now % 104 >= 70;
            ASSERT_EQ(number(mole[unhit]), up ? kShotsHurt : kShotsPass) << now;
            ASSERT_EQ(bool(mole[undmg]), !up) << now;
        }
        const auto shots = watch_shots(mole, 208);
        EXPECT_EQ(volleys(shots), (Steps{88, 192}));
        expect_aims(shots, 88, {side > 0 ? 0.0 : 180.0});
        EXPECT_EQ(number(shots[0].offset.x), 8 * side);
    }
}

TEST_F(Meadows, SprinklerAlternatesFlatAndSteepPairs) {
    const Val sprinkler = begin(kSprinkler);
    sprinkler[image_xscale] = -1;
    const auto shots = watch_shots(sprinkler, 200);
    EXPECT_EQ(volleys(shots), (Steps{40, 60, 120, 140, 200}));
    const double aims[] = {165, 175, 150, 130, 165}, paces[] = {5, 5, 5, 5.5, 5};
    for (size_t i = 0; i < shots.size(); ++i) {
        EXPECT_EQ(shots[i].aim, aims[i]);
        EXPECT_EQ(shots[i].pace, paces[i]);
    }
}

TEST_F(Meadows, SeedlingFiresTwiceLeapsAndFiresAtTheTop) {
    const Val seedling = begin(kSeedling);
    EXPECT_EQ(number(seedling[hp]), 150);
    ASSERT_TRUE(step_until([&] { return in_state(seedling, kStand); }, 60));
    EXPECT_GT(number(seedling[x]), 300);
    // The landing was the first of the 48 steps.
    auto shots = watch_shots(seedling, 143);
    EXPECT_EQ(volleys(shots), (Steps{47, 95}));
    EXPECT_TRUE(in_state(seedling, kJump));
    const Num rise = -seedling[yspd];
    shots = watch_shots(seedling, 35);
    EXPECT_EQ(volleys(shots), (Steps{ceil(rise / 0.3).to_int()}));
    EXPECT_LT(number(seedling[x]), 300);
}

}  // namespace
}  // namespace game

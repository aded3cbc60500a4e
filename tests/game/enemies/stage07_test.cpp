// The airship's crew and guns. Steps are counted from 1, the step in which the enemy wakes.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Aeronauts = BossTest;

constexpr int kFloorY = GameTest::kFloorY;
constexpr int kStandingY = kFloorY - 1;

// While there still is a player to wake it.
void open_hatch(Self enemy) { event_user(enemy, kGroundLogic); }

const EnemyCase kCases[] = {{.object = obj::hatch_gunner, .prepare = open_hatch},
                            {obj::ball_turret, {300, 100}},
                            {obj::rocket_gunner, {300, 100}},
                            {.object = obj::deck_cannon, .prepare = open_hatch}};

INSTANTIATE_TEST_SUITE_P(Aeronauts, EveryEnemy, testing::ValuesIn(kCases));

void expect_muzzle(const Shot& fired, Point expected) {
    EXPECT_NEAR(number(fired.offset.x), number(expected.x), 1e-3);
    EXPECT_NEAR(number(fired.offset.y), number(expected.y), 1e-3);
}

TEST_F(Aeronauts, HatchesStayShutUntilAPlayerIsLevel) {
    const struct {
        int object, placed_y;
        bool wakes;
    } rows[] = {{obj::hatch_gunner, kStandingY - 15, true},
                {obj::hatch_gunner, kStandingY - 16, false},
                {obj::deck_cannon, kStandingY + 3, true},
                {obj::deck_cannon, kStandingY + 4, false}};
    for (const auto& row : rows) {
        const Val enemy = begin({row.object, {300, row.placed_y}});
        step(5);
        EXPECT_EQ(bool(enemy[visible]), row.wakes) << row.object << " at " << row.placed_y;
    }
}

TEST_F(Aeronauts, HatchGunnerFiresTwoVolleysAndCanBeHitOnlyMeanwhile) {
    const Val gunner = begin({obj::hatch_gunner});
    gunner[image_xscale] = -1;
    const auto shots = watch_shots(gunner, 320);
    EXPECT_EQ(volleys(shots), (Steps{30, 50, 190, 210}));
    expect_aims(shots, 50, {150, 180, 210});
    expect_muzzle(shots.at(0), {-13, -19});

    for (int now = 1; now <= 160; ++now) {
        step();
        ASSERT_EQ(gunner[unhit] == kShotsHurt, now >= 20 && now < 60) << now;
        ASSERT_EQ(bool(gunner[visible]), now < 80 || now == 160) << now;
    }
}

TEST_F(Aeronauts, DeckCannonFiresLeftEvenWhenMirroredAndLeavesAWreck) {
    const Val cannon = begin({obj::deck_cannon});
    cannon[image_xscale] = -1;
    const auto shots = only(obj::o_blt_e_fast, watch_shots(cannon, 120));
    EXPECT_EQ(volleys(shots), (Steps{15, 65, 115}));
    expect_aims(shots, 65, {180});
    expect_muzzle(shots.at(0), {-15, -17});
    shoot_all(120);
    EXPECT_TRUE(instance_exists(obj::o_eft_cannon_wreck));
}

TEST_F(Aeronauts, BallTurretOpensPointingDownAndTurnsANotchABeat) {
    const Val turret = begin({obj::ball_turret, {300, kStandingY - 16}});
    const auto shots = watch_shots(turret, 220);
    EXPECT_EQ(volleys(shots), (Steps{20 + 4 * 38, 20 + 5 * 38}));
    expect_aims(shots, 172, {180});
    expect_muzzle(shots.at(0), {-15, 0});
}

TEST_F(Aeronauts, RocketGunnerRisesFiresTurnsInwardsAndLeaves) {
    const Val flyer = begin({obj::rocket_gunner, {300, 260}});
    EXPECT_EQ(volleys(watch_shots(flyer, 180)), (Steps{30, 90, 150}));
    EXPECT_EQ(number(flyer[x]), 300);
    EXPECT_NEAR(number(flyer[y]), 260 - 179 * 1.4, 1e-2);

    ASSERT_TRUE(step_until([&] { return flyer[y] >= 144; }, 180));
    EXPECT_NEAR(number(flyer[x]), 192, 17.5);
    step(500);
    EXPECT_TRUE(instance_exists(flyer));
    step(500);
    EXPECT_FALSE(instance_exists(flyer));
}

TEST_F(Aeronauts, RocketGunnerNeverFiresBackwards) {
    // The player is ahead of him, but behind his muzzle.
    for (const int side : {-1, 1}) {
        const Val flyer = begin({obj::rocket_gunner, {100 + 4 * side, 60}});
        expect_aims(watch_shots(flyer, 30), 30, {270});
    }
}

}  // namespace
}  // namespace game

// The bosses of KYR world's second stage: the wader, the walking prism and the mill.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using TowerBosses = BossTest;

const EnemyCase kWader{.object = obj::wader,
                       .prepare =
                           [](Self wader) {
                               wader[init](180, 340);
                               wader[unhit] = kShotsHurt;
                               anim_switch(wader, kWalk);
                           },
                       .reports = 2,
                       .dead_bullet = false};
const EnemyCase kPrism{.object = obj::prism,
                       .prepare =
                           [](Self prism) {
                               prism[init](200, 340);
                               prism[image_xscale] = -1;
                               anim_switch(prism, kWalk);
                           },
                       .reports = 2,
                       .dead_bullet = false};
const EnemyCase kMill{obj::mill, {504, 125}, [](Self mill) { mill[init](240, 344); }, 2, false};

INSTANTIATE_TEST_SUITE_P(TowerBosses, EveryEnemy, testing::Values(kWader, kPrism, kMill));

std::vector<double> speeds_of(int object) {
    std::vector<double> speeds;
    for (Self bullet : with(global, object)) speeds.push_back(number(bullet[xspd]));
    std::sort(speeds.begin(), speeds.end());
    return speeds;
}

TEST_F(TowerBosses, HitPointsAndDeaths) {
    expect_hit_points({{obj::wader, 1600, 3200}, {obj::prism, 1800, 3600}, {obj::mill, 2600, 5200}});
    expect_death(kWader, {.steps = 80, .reports_before = 1, .reports_in_all = 2});
    expect_death(kPrism, {.steps = 80, .reports_before = 1, .reports_in_all = 2});
    expect_death(kMill, {.steps = 160, .reports_before = 1, .reports_in_all = 2});
    EXPECT_FALSE(instance_exists(obj::mill_armour) || instance_exists(obj::mill_arm));
}

TEST_F(TowerBosses, WaderFansGrowUntilItRuns) {
    const Val wader = begin(kWader);
    const std::vector<Shot> shots = watch_shots(wader, 600);
    EXPECT_EQ(volleys(shots), (Steps{80, 160, 240, 400, 580}));
    expect_aims(shots, 80, {180});
    expect_aims(shots, 160, {180, 140});
    expect_aims(shots, 240, {180, 150, 120});
    expect_aims(shots, 400, {180, 160, 140, 120});
    std::vector<double> paces;
    for (const Shot& fired : shots) paces.push_back(fired.pace);
    EXPECT_EQ(paces, (std::vector<double>{4, 3.5, 3.5, 3, 3, 3, 3.5, 3.5, 3.5, 3.5, 4}));
    EXPECT_TRUE(number(wader[x]) > 180 && number(wader[x]) < 340);
}

TEST_F(TowerBosses, WaderDropsAPairOfBombsForEveryNinetyPoints) {
    const Val wader = begin(kWader);
    int bombs = 0;
    for (const auto& [damage, pairs] : {std::pair{89, 0}, {1, 1}, {200, 2}, {1, 3}, {1, 3}}) {
        hurt(wader, damage);
        bombs = number(Num(instance_number(obj::lobbed_shell)));
        EXPECT_EQ(bombs, 2 * pairs) << damage;
    }
}

TEST_F(TowerBosses, PrismBreaksItsLightIntoSevenAndQuickensWithDamage) {
    const Val prism = begin(kPrism);
    EXPECT_EQ(volleys(watch_shots(prism, 150)), (Steps{150}));
    const std::vector<double> expected{-4.5, -3.2, -1.9, -0.6, 0.7, 2, 3.3};
    const std::vector<double> speeds = speeds_of(obj::o_blt_kyr_throw);
    ASSERT_EQ(speeds.size(), expected.size());
    for (size_t i = 0; i < speeds.size(); ++i) EXPECT_NEAR(speeds[i], expected[i], 1e-6);
    EXPECT_NEAR(number(prism[x]), 300 - 90, 0.01);
    const Self frame = first(obj::o_blt_kyr_walker_body);
    EXPECT_EQ(number(frame[x]), number(prism[x]));

    hurt(prism, 600);
    hurt(prism, 600);
    // The pause that has begun keeps its length.
    EXPECT_EQ(volleys(watch_shots(prism, 330)), (Steps{150, 240, 330}));
    EXPECT_NEAR(std::abs(number(prism[xspd])), 1, 1e-6);
    event_user(prism, kDie);
    EXPECT_FALSE(instance_exists(obj::o_blt_kyr_walker_body));
}

TEST_F(TowerBosses, MillVolleysStrikesAndRollsToTheLeft) {
    const Val mill = begin(kMill);
    shoot_all(40);
    ASSERT_TRUE(step_until([&] { return in_state(mill, kStand); }, 401));
    EXPECT_EQ(number(mill[x]), 344);
    EXPECT_EQ(number(mill[hp]), 2600);

    // Counted from the step after its arrival.
    const Val claw = first(obj::mill_arm);
    const std::vector<Shot> shots = watch_shots(mill, 157);
    EXPECT_TRUE(bool(claw[undmg]));
    step();
    EXPECT_FALSE(bool(claw[undmg]));
    step(26);
    EXPECT_EQ(number(claw[x]), 344 - 4 - 208);
    step(26);
    EXPECT_EQ(number(claw[x]), 344 - 4);
    EXPECT_TRUE(bool(claw[undmg]));
    const std::vector<Shot> later = watch_shots(mill, 290);
    EXPECT_EQ(volleys(shots), (Steps{29, 79, 129}));
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_volley, later)),
              (Steps{239 - 210, 289 - 210, 329 - 210, 369 - 210, 409 - 210, 449 - 210, 489 - 210}));
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_cannon, later)), (Steps{359 - 210}));

    ASSERT_TRUE(step_until([&] { return in_state(mill, State("stand2")); }, 20));
    EXPECT_EQ(number(mill[x]), 240);
    EXPECT_TRUE(in_state(claw, kReady));
    EXPECT_EQ(instance_number(obj::o_blt_kyr_bouncer), 1);
    ASSERT_TRUE(step_until([&] { return in_state(mill, kBack); }, 90));
    ASSERT_TRUE(step_until([&] { return in_state(mill, kStand); }, 261));
}

TEST_F(TowerBosses, MillFlashesWithItsPartsWhichTakeNoDamage) {
    const Val mill = begin(kMill);
    ASSERT_TRUE(step_until([&] { return in_state(mill, kStand); }, 401));
    shoot_all(1);
    EXPECT_EQ(number(mill[hp]), 2599);
    for (const int part : {obj::mill_armour, obj::mill_arm}) {
        EXPECT_EQ(number(first(part)[hp]), 10);
        EXPECT_EQ(number(first(part)[red_tm]), number(mill[red_tm]));
    }
}

}  // namespace
}  // namespace game

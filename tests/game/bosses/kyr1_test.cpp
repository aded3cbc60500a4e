// The bosses of stage 1 of KYR world: the sundial and the samara.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Kyr1Bosses = BossTest;

void start_sundial(Self sundial) {
    sundial[image_xscale] = -1;
    anim_switch(sundial, kIdle);
}

const EnemyCase kSundial{obj::sundial, {300, GameTest::kFloorY}, start_sundial, 2, false};
const EnemyCase kSamara{obj::samara, {488, 32}, nullptr, 2, false};

INSTANTIATE_TEST_SUITE_P(Kyr1Bosses, EveryEnemy, testing::Values(kSundial, kSamara));

TEST_F(Kyr1Bosses, HitPointsAndDeaths) {
    expect_hit_points({{obj::sundial, 1500, 3000}, {obj::samara, 2500, 5000}});
    expect_death(kSundial, {.steps = 80, .reports_before = 1, .reports_in_all = 2});
    expect_death(kSamara, {.steps = 160, .reports_before = 1, .reports_in_all = 2});
    EXPECT_FALSE(instance_exists(obj::samara_body));
}

TEST_F(Kyr1Bosses, SundialWaitsForItsStage) {
    const Val sundial = begin({obj::sundial});
    EXPECT_TRUE(watch_shots(sundial, 200).empty());
    shoot_all(40);
    EXPECT_EQ(number(sundial[hp]), 1500);
    EXPECT_FALSE(bool(sundial[undmg]));
}

TEST_F(Kyr1Bosses, SundialAlternatesFansAndSpreadsAndAimsOnlyToTheLeft) {
    const Val sundial = begin(kSundial);
    auto shots = watch_shots(sundial, 200);
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_scatter, shots)), (Steps{20}));
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_cannon, shots)), (Steps{60, 80, 120, 160, 180}));
    EXPECT_EQ(shots.size(), 5u + 2u + 3u + 2u);
    EXPECT_EQ(number(shots[0].offset.x), -15);
    EXPECT_EQ(number(shots[0].offset.y), -35);
    EXPECT_EQ(number(shots[5].offset.y), -21);

    // Above it, and then below it.
    for (const auto& [player_y, aim] : {std::pair{20, 135.0}, std::pair{400, 210.0}}) {
        for (int now = 0; now < 100; ++now) {
            first(obj::o_player)[x] = 300;
            first(obj::o_player)[y] = player_y;
            shots = watch_shots(sundial, 1);
            if (shots.size() == 1) {
                EXPECT_EQ(shots[0].aim, aim);
            }
        }
    }
}

TEST_F(Kyr1Bosses, SamaraCrossesRestsAndShuttles) {
    const Val samara = begin(kSamara);
    // Half a pixel a step to 304 and 184, a whole one back, 60 steps of rest, and then 0.3.
    const Steps drops{368, 608, 728, 1826};
    int seedlings = 0;
    for (int now = 1; now <= 1826; ++now) {
        step();
        seedlings += int(std::ranges::count(drops, now));
        ASSERT_EQ(instance_number(obj::seedling), seedlings) << now;
        ASSERT_EQ(number(samara[unhit]), now >= 912 && now < 972 ? kShotsPass : kShotsHurt) << now;
    }
    EXPECT_EQ(number(samara[x]), 232);
    EXPECT_NEAR(number(samara[y]), 128, 8);
    EXPECT_EQ(number(first(obj::o_blt_kyr_rotor)[x]), 232 + 28);
    EXPECT_EQ(number(first(obj::samara_body)[y]), number(samara[y]));

    // No more than six at a time.
    create(200, 100, obj::seedling);
    create(200, 100, obj::seedling);
    step(427 + 427);
    EXPECT_EQ(number(samara[x]), 232);
    EXPECT_EQ(instance_number(obj::seedling), 6);
}

TEST_F(Kyr1Bosses, SamaraSpreadsAllTheTimeAndBombsOnceItIsLow) {
    // Nearer than the stage creates it, so that it withdraws for 56 steps only and stays in view.
    const Val samara = begin({obj::samara, {360, 32}});
    const auto shots = watch_shots(samara, 760);
    EXPECT_EQ(volleys(only(obj::o_blt_e_aimed, shots)), (Steps{240, 480, 720}));
    const auto bombs = only(obj::o_blt_kyr_bomb, shots);
    EXPECT_EQ(volleys(bombs), (Steps{627, 667, 707, 747}));
    ASSERT_EQ(bombs.size(), 4u);
    const double across[] = {21, -12, -15, 21};
    for (size_t i = 0; i < bombs.size(); ++i) EXPECT_NEAR(number(bombs[i].offset.x), across[i], 0.31);
}

}  // namespace
}  // namespace game

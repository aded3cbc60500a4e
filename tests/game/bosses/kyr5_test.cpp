// The bosses of KYR world's last stage: the colossus, the sunwing, and KYR itself.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

const Var ahp{"ahp"};

using Kyr5Bosses = BossTest;

void let_loose(Self colossus) {
    colossus[init](50, 380);
    colossus[unhit] = kShotsHurt;
    anim_switch(colossus, kWalk);
}

const EnemyCase kColossus{obj::colossus, {300, GameTest::kFloorY}, let_loose, 2, false};
const EnemyCase kSunwing{obj::sunwing, {208, 96}, [](Self core) { core[init](-72, 488); }, 2, false};
const EnemyCase kKyr{
    .object = obj::duellist, .at = {300, 160}, .reports = 3, .dead_bullet = false, .leaves_wreck = true};

INSTANTIATE_TEST_SUITE_P(Kyr5Bosses, EveryEnemy, testing::Values(kColossus, kSunwing, kKyr));

TEST_F(Kyr5Bosses, HitPointsAndDeaths) {
    expect_hit_points(
        {{obj::colossus, 2000, 4000}, {obj::sunwing_wing, 3200, 6400}, {obj::duellist, 5000, 10000}});
    expect_death(kColossus, {.steps = 80, .reports_before = 1, .reports_in_all = 2});
    EXPECT_FALSE(instance_exists(obj::o_blt_kyr_giant_body));
}

TEST_F(Kyr5Bosses, ColossusStandsStillToRainShots) {
    const Val colossus = begin(kColossus);
    colossus[image_xscale] = -1;
    const auto shots = watch_shots(colossus, 200);
    EXPECT_EQ(volleys(shots), (Steps{199}));
    expect_aims(shots, 199, {226, 244, 262});
    const Num stands_at = colossus[x];
    step(39);
    EXPECT_EQ(number(colossus[x]), number(stands_at));
    step();
    EXPECT_NE(number(colossus[x]), number(stands_at));
    EXPECT_EQ(number(first(obj::o_blt_kyr_giant_body)[x]), number(colossus[x]));
}

TEST_F(Kyr5Bosses, ColossusPaysBackEveryThirtiethHit) {
    const Val colossus = begin(kColossus);
    step();
    for (int i = 0; i < 29; ++i) hurt(colossus, 1);
    EXPECT_EQ(instance_number(obj::o_blt_kyr_aimed), 0);
    hurt(colossus, 1);
    EXPECT_EQ(instance_number(obj::o_blt_kyr_aimed), 12);
}

TEST_F(Kyr5Bosses, SunwingFiresFromTheInnerAndThenTheOuterGuns) {
    const Val core = begin({obj::sunwing, {300, 96}, kSunwing.prepare});
    const auto shots = only(obj::o_blt_kyr_arrow, watch_shots(core, 150));
    EXPECT_EQ(volleys(shots), (Steps{120, 150}));
    ASSERT_EQ(shots.size(), 4u);
    for (int i = 0; i < 4; ++i) {
        constexpr int kGuns[] = {-70, 53, -176, 176};
        EXPECT_NEAR(number(shots[i].offset.x), kGuns[i], 1) << i;
    }
    EXPECT_NEAR(number(core[x]), 300 - 90, 0.01);
}

TEST_F(Kyr5Bosses, SunwingFallsWithItsSecondWing) {
    const Val core = begin(kSunwing);
    create(core[x], core[y], obj::o_bullet_p)[mask_index] = spr::mask_item;
    step(2);
    EXPECT_EQ(number(core[hp]), 10);
    EXPECT_FALSE(instance_exists(obj::o_bullet_p));
    event_user(first(obj::sunwing_wing), kDie);
    step(10);
    EXPECT_EQ(reports(), 0);
    EXPECT_EQ(instance_number(obj::o_blt_kyr_thruster), 5);
    event_user(first(obj::sunwing_wing), kDie);
    step();
    EXPECT_EQ(reports(), 1);
    EXPECT_FALSE(instance_exists(obj::o_blt_kyr_thruster));
    ASSERT_TRUE(step_until([&] { return !instance_exists(core); }, 161));
    EXPECT_EQ(reports(), 2);
}

// From the landing on, at level 0: stand 140, lie 100, walk 220, leap 51, and down again.
TEST_F(Kyr5Bosses, KyrDancesInEightFigures) {
    const Val kyr = begin(kKyr);
    ASSERT_TRUE(step_until([&] { return reports() == 1; }, 100));
    const auto shots = watch_shots(kyr, 525);
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_wave, shots)), (Steps{20, 60, 100}));
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_laser, shots)), (Steps{160, 200}));
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_rifle, shots)),
              (Steps{260, 280, 300, 320, 340, 360, 380, 400, 420, 440}));
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_aimed, shots)), (Steps{480, 500, 520}));
    expect_aims(shots, 480, {170, 200, 230, 260, 290});

    ASSERT_TRUE(step_until([&] { return bool(kyr[mask_index] == spr::mask_squat); }, 60));
    const auto later = watch_shots(kyr, 301);
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_burst, later)), (Steps{40, 80, 120}));
    EXPECT_EQ(volleys(only(obj::o_blt_kyr_bouncer, later)), (Steps{180, 220, 260}));
    EXPECT_TRUE(in_state(kyr, kWalk2));
}

TEST_F(Kyr5Bosses, KyrTurnsBackWhereTheViewEnds) {
    const Val kyr = begin(kKyr);
    ASSERT_TRUE(step_until([&] { return reports() == 1; }, 100));
    anim_switch(kyr, kWalk);
    for (const auto& [from, pace, to, turned] :
         {std::tuple{10, -2, 8, false}, {10, -3, 7, true}, {406, 2, 408, false}, {406, 3, 409, true}}) {
        kyr[x] = from;
        kyr[xspd] = pace;
        step();
        EXPECT_EQ(number(kyr[x]), to);
        EXPECT_EQ(number(kyr[xspd]), turned ? -pace : pace) << from << ", " << pace;
    }
}

TEST_F(Kyr5Bosses, KyrHealsFasterAfterEachWound) {
    const Val kyr = begin(kKyr);
    hurt(kyr, 100);
    ASSERT_TRUE(step_until([&] { return reports() == 1; }, 100));
    EXPECT_EQ(number(kyr[hp]), 4900);
    step(10);
    EXPECT_EQ(number(kyr[hp]), 4904);
    step(40);
    EXPECT_EQ(number(kyr[hp]), 4908);

    const struct {
        int left, heals, pause;
    } blows[] = {{3501, 4, 40}, {3500, 5, 35}, {2000, 6, 30}, {500, 7, 25}, {1, 7, 25}};
    for (const auto& blow : blows) {
        hurt(kyr, kyr[hp] - blow.left);
        EXPECT_EQ(number(kyr[ahp]), blow.heals) << blow.left;
        EXPECT_EQ(number(kyr[shot_tm]), blow.pause) << blow.left;
    }

    // A blow past two marks wounds once, and the marks below are lost.
    const Val another = spawn(kKyr);
    hurt(another, 3500);
    hurt(another, 1200);
    EXPECT_EQ(number(another[ahp]), 5);
}

}  // namespace
}  // namespace game

// The bosses of stage 11: the lampreys, and the brood queen with her glands.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

void rouse(Self creature) { anim_switch(creature, kIdle); }

void rouse_with_glands(Self queen) {
    rouse(queen);
    rouse(create(200, 60, obj::spore_gland));
    rouse(create(260, 60, obj::spitting_gland));
}

const EnemyCase kLamprey{obj::lamprey, {352, 82}, rouse, 1, false, true};
const EnemyCase kQueen{obj::brood_queen, {344, 112}, rouse, 2, false};
const EnemyCase kQueenWithGlands{obj::brood_queen, {344, 112}, rouse_with_glands, 2, true};

INSTANTIATE_TEST_SUITE_P(Stage11Bosses, EveryEnemy, testing::Values(kLamprey, kQueenWithGlands));

using Stage11Bosses = BossTest;

TEST_F(Stage11Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points({{obj::lamprey, 1500, 3000},
                       {obj::spore_gland, 70, 140},
                       {obj::spitting_gland, 70, 140},
                       {obj::brood_queen, 6000, 12000}});
}

TEST_F(Stage11Bosses, DeathsTakeTheirTimeAndReportAtTheirMoments) {
    expect_death(kLamprey, {.steps = 80, .reports_before = 0, .reports_in_all = 1});
    expect_death(kQueen, {.steps = 128, .reports_before = 1, .reports_in_all = 2});
}

TEST_F(Stage11Bosses, LampreyIsOpenOnlyWhileItSpitsAndLetsOutHornets) {
    const Val lamprey = begin(kLamprey);
    const auto shots = watch_shots(lamprey, 225);
    EXPECT_NEAR(number(first(obj::hornet)[dir]), 185, 15);
    step(75);
    EXPECT_EQ(volleys(shots), (Steps{50, 120, 190}));
    EXPECT_EQ(number(shots.at(0).offset.x), -27);
    EXPECT_EQ(number(shots.at(0).offset.y), 20);
    EXPECT_EQ(instance_number(obj::hornet), 2);

    Steps changes;
    for (int now = 1; now <= 300; ++now) {
        const Num before = lamprey[unhit];
        step();
        if (lamprey[unhit] != before) changes.push_back(now);
    }
    EXPECT_EQ(changes, (Steps{50, 90, 120, 160, 190, 300}));
}

TEST_F(Stage11Bosses, GlandsSleepUntilRousedAndGrowBack) {
    const Val gland = begin({obj::spitting_gland, {300, 60}});
    EXPECT_TRUE(watch_shots(gland, 200).empty());
    rouse(gland);
    EXPECT_EQ(volleys(watch_shots(gland, 300)), (Steps{125, 275}));
    EXPECT_FALSE(instance_exists(obj::spore));

    shoot_all(70);
    step(539);
    EXPECT_FALSE(bool(gland[visible]));
    step();
    EXPECT_TRUE(bool(gland[visible]));
    shoot_all(10);
    EXPECT_EQ(number(gland[hp]), 70);
    EXPECT_EQ(volleys(watch_shots(gland, 250)), Steps{119 + 125});

    begin({obj::spore_gland, {300, 60}, rouse});
    step(150);
    EXPECT_EQ(instance_number(obj::spore), 1);
}

TEST_F(Stage11Bosses, QueenFansEveryElevenSeconds) {
    const Val queen = begin(kQueen);
    const auto shots = watch_shots(queen, 1320);
    EXPECT_EQ(volleys(shots), (Steps{660, 1320}));
    expect_aims(shots, 660, {150, 170, 190, 210, 230, 250, 270}, 10);
    EXPECT_EQ(number(queen[hp]), 6000);

    step(650);
    shoot_all(6000);
    EXPECT_TRUE(watch_shots(queen, 100).empty()) << "the dying do not shoot";
}

TEST_F(Stage11Bosses, QueenShutsAtEachThresholdFeedsOnShotsAndHealsFaster) {
    const Val queen = begin(kQueen);
    const struct {
        int threshold, fed, frame_steps;
    } phases[] = {{4400, 3, 17}, {2800, 4, 14}, {1200, 5, 10}};
    for (const auto& [threshold, fed, frame_steps] : phases) {
        SCOPED_TRACE(threshold);
        shoot_all(queen[hp] - threshold - 1);
        EXPECT_FALSE(in_state(queen, kHide));
        shoot_all(1);
        shoot_all(100);
        step(238);
        EXPECT_TRUE(in_state(queen, kHide));
        EXPECT_EQ(number(queen[hp]), threshold + fed);
        step(1 + 10 * frame_steps);
        EXPECT_EQ(number(queen[hp]), threshold + fed + 20);
    }
    shoot_all(queen[hp] - 1);
    EXPECT_FALSE(in_state(queen, kHide));
}

TEST_F(Stage11Bosses, QueenTakesHerBroodAlong) {
    const Val queen = begin(kQueenWithGlands);
    event_user(first(obj::spitting_gland), kDie);
    for (const int object : {obj::spore, obj::ceiling_nurse, obj::brood_egg, obj::thrown_egg})
        create(200, 100, object);
    event_user(queen, kDie);
    EXPECT_EQ(instance_number(obj::o_enemy), 1);
    EXPECT_FALSE(instance_exists(obj::brood_egg));
    EXPECT_FALSE(instance_exists(obj::o_bullet_e));
}

}  // namespace
}  // namespace game

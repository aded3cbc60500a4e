// The Marrow's brood: hornets, spores, growths and beetles.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

void give_rounds(Self nurse) { nurse[init](16, 400, 350, 112); }

const EnemyCase kHornet{obj::hornet, {412, 60}};
const EnemyCase kPuffball{obj::puffball, {300, 40}};
const EnemyCase kSpore{obj::spore, {300, 40}};
const EnemyCase kBeetle{obj::beetle};
const EnemyCase kNurse{obj::nurse, {300, 183}, give_rounds};
const EnemyCase kCeilingNurse{obj::ceiling_nurse, {300, 44}, give_rounds};
const EnemyCase kPolyp{obj::polyp, {300, 40}};

INSTANTIATE_TEST_SUITE_P(Brood, EveryEnemy,
                         testing::Values(kHornet, kPuffball, kSpore, kBeetle, kNurse, kCeilingNurse, kPolyp));

using Brood = BossTest;

TEST_F(Brood, HornetComesStraightInThenHuntsAndLeaves) {
    const Val hornet = begin(kHornet);
    step(41);
    EXPECT_NEAR(number(hornet[x]), 412 - 56, 0.01);
    EXPECT_EQ(number(hornet[dir]), 180);
    step(3);
    EXPECT_EQ(number(hornet[dir]), 186);
    instance_destroy(obj::o_player);
    step(396);
    EXPECT_EQ(number(hornet[dir]), 186);
    EXPECT_TRUE(in_state(hornet, kMove));
    step(2);
    EXPECT_FALSE(instance_exists(hornet));
}

TEST_F(Brood, SporeDriftsInwardsAndThenDarts) {
    for (const auto& [height, middle] : {std::pair{119, 270}, {120, 90}}) {
        const Val spore = begin({obj::spore, {300, height}});
        const double heading = number(spore[direction]);
        EXPECT_NEAR(heading, middle, 30);
        step(59);
        EXPECT_NEAR(number(spore[speed]), 0.7, 1e-3);
        step(2);
        EXPECT_NEAR(number(spore[speed]), 2, 1e-3);
        EXPECT_NEAR(std::abs(number(spore[direction]) - heading), 3, 1e-3);
        EXPECT_EQ(number(spore[image_xscale]), -1);
        step(298);
        EXPECT_TRUE(in_state(spore, kFly));
        step();
        EXPECT_TRUE(in_state(spore, kLeave));
    }
}

TEST_F(Brood, GrowthsKeepTheirBeatButActOnlyInView) {
    const Val puffball = begin(kPuffball);
    step(149);
    EXPECT_FALSE(instance_exists(obj::spore));
    step();
    EXPECT_EQ(instance_number(obj::spore), 1);
    instance_destroy(obj::spore);
    puffball[x] = -100;
    step(180);
    EXPECT_FALSE(instance_exists(obj::spore));

    const Val polyp = begin(kPolyp);
    const auto shots = watch_shots(polyp, 300);
    EXPECT_EQ(volleys(shots), (Steps{125, 275}));
    expect_aims(shots, 125, {270}, 30);
    polyp[x] = -100;
    EXPECT_TRUE(watch_shots(polyp, 150).empty());
}

TEST_F(Brood, BeetleTakesWingOffItsLedgeTowardsTheFurtherEdge) {
    for (const auto& [ledge, climb] : {std::pair{96, 1}, {97, -1}}) {
        start_fight();
        add_ground(obj::o_plat, 0, ledge, 64, 8);
        const Val beetle = spawn({obj::beetle, {40, ledge}});
        ASSERT_TRUE(step_until([&] { return in_state(beetle, kFly); }, 30));
        step(10);
        EXPECT_EQ(number(beetle[y]), ledge - 1 + 10 * climb);
        beetle[x] = 478;
        step();
        EXPECT_TRUE(instance_exists(beetle));
        step();
        EXPECT_FALSE(instance_exists(beetle));
    }
}

TEST_F(Brood, NursesMakeTheirRoundsAndThenFeedTheQueen) {
    for (const auto& [kind_of_nurse, fired] :
         {std::pair{kNurse, Steps{}}, {kCeilingNurse, Steps{121, 241}}}) {
        const Val nurse = begin(kind_of_nurse, 2);
        EXPECT_EQ(number(nurse[hp]), 60);
        const Val queen = create(350, 112, obj::brood_queen);
        queen[hp] = 1000;
        EXPECT_EQ(volleys(watch_shots(nurse, 360)), fired);
        EXPECT_TRUE(in_state(nurse, kWalk));
        // 168 steps to the left bound, and the rest back.
        EXPECT_NEAR(number(nurse[x]), 300 + 1.7 * (359 - 2 * 168), 0.01);
        step();
        EXPECT_TRUE(in_state(nurse, kFly));
        ASSERT_TRUE(step_until([&] { return !instance_exists(nurse); }, 100));
        EXPECT_EQ(number(queen[hp]), 1050);
    }
}

}  // namespace
}  // namespace game

// The machines of stage 4 of KYR world.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

class GrowerTest : public BossTest {
public:
    // How far down it went in each step.
    std::vector<double> moves(Self body, int steps) {
        std::vector<double> all;
        for (int i = 0; i < steps; ++i) {
            const Num before = body[y];
            step();
            all.push_back(number(body[y] - before));
        }
        return all;
    }
};

constexpr int kFeet = GameTest::kFloorY;

const EnemyCase kBurner{.object = obj::flame_hatch};
const EnemyCase kPuffball{.object = obj::burst_turret, .at = {160, kFeet}};
const EnemyCase kPicker{.object = obj::picker, .at = {300, 120}};
const EnemyCase kTumbler{.object = obj::tumbler};
const EnemyCase kGardener{.object = obj::head_gardener};
const EnemyCase kWisp{.object = obj::wisp, .at = {300, 100}};
const EnemyCase kLargeWisp{.object = obj::tough_wisp, .at = {300, 100}};

INSTANTIATE_TEST_SUITE_P(Growers, EveryEnemy,
                         testing::Values(kBurner, kPuffball, kPicker, kTumbler, kGardener, kWisp,
                                         kLargeWisp));

TEST_F(GrowerTest, BurnerIsOpenWithItsFlameForTwentyStepsOfEighty) {
    const Val burner = begin(kBurner);
    for (int at = 1; at <= 170; ++at) {
        step();
        const bool open = at % 80 >= 60;
        ASSERT_EQ(number(burner[unhit]), open ? kShotsHurt : kShotsAbsorbed) << at;
        ASSERT_EQ(instance_number(obj::o_blt_kyr_hatch_flame), open ? 1 : 0) << at;
    }
    step(50);
    ASSERT_TRUE(instance_exists(obj::o_blt_kyr_hatch_flame));
    event_user(burner, kDie);
    step();
    EXPECT_FALSE(instance_exists(obj::o_blt_kyr_hatch_flame));
}

TEST_F(GrowerTest, PuffballThrowsFifteenBallsToAlternateSides) {
    const Val puffball = begin(kPuffball);
    const std::vector<Shot> balls = watch_shots(puffball, 200);
    Steps expected;
    for (int i = 0; i < 15; ++i) expected.push_back(27 + 12 * i);
    EXPECT_EQ(volleys(balls), expected);
    EXPECT_EQ(number(puffball[unhit]), kShotsHurt);
    step();
    EXPECT_EQ(number(puffball[unhit]), kShotsAbsorbed);

    start_fight();
    spawn(kPuffball);
    step(27);
    EXPECT_EQ(number(first(obj::o_blt_kyr_throw)[xspd]), -4.2);
    instance_destroy(obj::o_blt_kyr_throw);
    step(12);
    EXPECT_EQ(number(first(obj::o_blt_kyr_throw)[xspd]), 4.2);
}

TEST_F(GrowerTest, PuffballWakesOnlyToSomebodyNearOnItsLevel) {
    const struct {
        double across, above;
        bool opens;
    } cases[] = {{88, 8, true}, {-88, -8, true}, {89, 0, false}, {0, 8.5, false}};
    for (const auto& [across, above, opens] : cases) {
        SCOPED_TRACE(testing::Message() << across << ", " << above);
        start_fight();
        const Self player = first(obj::o_player);
        const Val puffball = create(player[x] + across, player[y] + above + 1, obj::burst_turret);
        step(40);
        EXPECT_EQ(in_state(puffball, kShot), opens);
    }
}

TEST_F(GrowerTest, PoundersStrikeTheWallAndReturnExactly) {
    for (const int object : {obj::pounder, obj::steady_pounder}) {
        SCOPED_TRACE(object);
        start_fight();
        const Val pounder = create(first(obj::o_player)[x] + 20, 61, object);
        const bool waits = object == obj::pounder;
        step(waits ? 2 : 1);
        const std::vector<double> path = moves(pounder, 200);
        const int drops = std::ranges::find_if(path, [](double move) { return move < 0; }) - path.begin();
        ASSERT_GT(drops, 4);
        std::vector<double> expected(drops, 8);
        if (waits) {
            expected.insert(expected.end(), 2 * drops, -4);
        } else {
            expected.insert(expected.end(), drops, -8);
        }
        expected.insert(expected.end(), waits ? 17 : 16, 0);
        expected.push_back(8);
        EXPECT_THAT(std::vector(path.begin(), path.begin() + expected.size()),
                    testing::ElementsAreArray(expected));
        shoot_all(500);
        drop_bomb();
        step(5);
        EXPECT_TRUE(instance_exists(pounder));
    }
}

TEST_F(GrowerTest, PoundersStopAtLedges) {
    start_fight();
    add_ground(obj::o_plat, 290, 136, 20, 8);
    const Val pounder = create(300, 61, obj::steady_pounder);
    ASSERT_TRUE(step_until([&] { return pounder[game::step] == 1; }, 40));
    EXPECT_NEAR(number(pounder[bbox_bottom]), 139, 4);
}

TEST_F(GrowerTest, WaitingPounderRestsUntilSomebodyIsWithinTwentyPixels) {
    start_fight();
    const Val pounder = create(first(obj::o_player)[x] + 21, 61, obj::pounder);
    step(60);
    EXPECT_EQ(number(pounder[y]), 61);
    pounder[x] -= 1;
    step(2);
    EXPECT_EQ(number(pounder[y]), 69);
}

TEST_F(GrowerTest, PickerShootsInPairsWhileItClimbs) {
    const Val picker = begin(kPicker);
    EXPECT_EQ(volleys(watch_shots(picker, 400)), (Steps{121, 141, 241, 261, 361, 381}));
    double lowest = 0, highest = 0;
    for (int i = 0; i < 260; ++i) {
        step();
        lowest = std::max(lowest, number(picker[y] - picker[ystart]));
        highest = std::min(highest, number(picker[y] - picker[ystart]));
    }
    EXPECT_EQ(lowest, 32.5);
    EXPECT_EQ(highest, -32.5);
}

TEST_F(GrowerTest, GardenerShootsMoreOftenThanThePylon) {
    EXPECT_EQ(volleys(watch_shots(begin(kGardener), 240)), (Steps{56, 141, 226}));
}

TEST_F(GrowerTest, TumblerLeapsAtThePlayerAndTurnsBackFromWalls) {
    start_fight();
    add_ground(obj::o_wall, 240, 100, 16, 100);
    const Val tumbler = spawn(kTumbler);
    step(39);
    EXPECT_TRUE(in_state(tumbler, kStand));
    step();
    EXPECT_TRUE(in_state(tumbler, kJump));
    EXPECT_EQ(number(tumbler[xdir]), -1);
    ASSERT_TRUE(step_until([&] { return tumbler[xdir] == 1; }, 40));
    EXPECT_GT(number(tumbler[x]), 256);
    ASSERT_TRUE(step_until([&] { return in_state(tumbler, kStand); }, 40));
}

TEST_F(GrowerTest, WispsCrossTheViewOnAWaveAndVanish) {
    for (const auto& [wisp_case, pace] : {std::pair{kWisp, 2.2}, {kLargeWisp, 0.9}}) {
        const Val wisp = begin(wisp_case);
        step();
        for (const auto& [at, height] : {std::pair{1, 0}, {17, 10}, {49, -10}}) {
            step(at - static_cast<int>(number(wisp[swing_time])));
            EXPECT_NEAR(number(wisp[y] - wisp[ystart]), height, 0.1) << at;
        }
        EXPECT_NEAR(number(wisp[x]), 300 - 49 * pace, 0.01);
        step(static_cast<int>(364 / pace) - 49);
        EXPECT_TRUE(instance_exists(wisp));
        step(2);
        EXPECT_FALSE(instance_exists(wisp));
        EXPECT_FALSE(instance_exists(obj::o_eft_explosion));
    }
}

}  // namespace
}  // namespace game

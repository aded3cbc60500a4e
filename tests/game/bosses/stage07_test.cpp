// The boss of stage 7: the dragonfly, and its brood.
#include "tests/game/bosses/boss_test.h"
#include "tests/game/drawn.h"

namespace game {
namespace {

using Stage07Bosses = BossTest;

constexpr int kHoverY = 64, kSweepY = 160;
constexpr int kArrival = 49;  // it is created a pixel above its place

const EnemyCase kDragonfly{
    obj::emperor, {208, -32}, [](Self dragonfly) { dragonfly[init](kHoverY, kSweepY); }, 2, false};
const EnemyCase kNymph{obj::nymph, {300, 100}};

INSTANTIATE_TEST_SUITE_P(Stage07Bosses, EveryEnemy, testing::Values(kDragonfly, kNymph));

TEST_F(Stage07Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points({{obj::emperor, 2400, 4800}, {obj::nymph, 30, 30}});
}

TEST_F(Stage07Bosses, DragonflyReportsWhenItIsKilledAndWhenItIsGone) {
    expect_death(kDragonfly, {.steps = 160, .reports_before = 1, .reports_in_all = 2});
    EXPECT_EQ(instance_number(obj::o_enemy), 0);

    event_user(begin(kDragonfly), kDie);
    for (Self part : with(global, obj::o_enemy)) EXPECT_TRUE(bool(part[undmg])) << "the dying hurt nobody";
}

TEST_F(Stage07Bosses, DragonflyStoopsOnThePlayerAndQuickensWithEachThirdLost) {
    const struct {
        int thirds, hover, pause;
        double stoop, sweep;
    } rows[] = {{0, 420, 35, 2.4, 6}, {1, 390, 25, 2.8, 6.5}, {2, 360, 15, 3.2, 7}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.thirds);
        const Val dragonfly = begin(kDragonfly);
        const auto steps_in = [&](State state) {
            int steps = 0;
            for (; in_state(dragonfly, state) && steps < 1000; ++steps) step();
            return steps;
        };
        const auto next_move = [&] {
            const Point from{dragonfly[x], dragonfly[y]};
            step();
            return number(point_distance(from.x, from.y, dragonfly[x], dragonfly[y]));
        };
        EXPECT_EQ(steps_in(kCome), kArrival);
        for (int i = 0; i < row.thirds; ++i) hurt(dragonfly, 800);
        hurt(dragonfly, 799);
        EXPECT_EQ(steps_in(kFly), 420);
        EXPECT_EQ(steps_in(kDown), row.pause);
        EXPECT_NEAR(next_move(), row.stoop, 1e-3);
        steps_in(State{"down2"});
        EXPECT_NEAR(number(dragonfly[x]), 100, row.stoop);
        EXPECT_EQ(steps_in(State{"down3"}), row.pause);
        EXPECT_NEAR(next_move(), row.sweep, 1e-3);
        EXPECT_GT(number(dragonfly[x]), 103);
        EXPECT_EQ(steps_in(State{"rush"}), 89);
        steps_in(kUp);
        EXPECT_EQ(number(dragonfly[y]), kHoverY);
        EXPECT_EQ(steps_in(kFly), row.hover);
    }
}

TEST_F(Stage07Bosses, DragonflyThrowsEggsToEachSideAndDropsThreeShotsAtOnce) {
    const Val dragonfly = begin(kDragonfly);
    step(kArrival);
    const auto shots = watch_shots(dragonfly, 419);
    // The hull steps before the dragonfly, and the claws after it: they count the step of its arrival.
    const auto eggs = only(obj::o_blt_e_side_throw, shots);
    EXPECT_EQ(volleys(eggs), (Steps{70, 170, 270, 370}));
    EXPECT_NEAR(number(eggs.at(0).offset.x), -42, 1e-3);
    EXPECT_NEAR(number(eggs.at(1).offset.x), 42, 1e-3);
    const auto drops = only(obj::o_blt_e_slow, shots);
    EXPECT_EQ(volleys(drops), (Steps{189, 419}));
    expect_aims(drops, 189, {270, 270, 270});
    // It has turned at 360.
    EXPECT_NEAR(number(dragonfly[x]), 360 - (419 - 190) * 0.8, 2);
}

TEST_F(Stage07Bosses, AnEggHatchesIntoANymphThatFliesWhereItHasNoGround) {
    start_fight();
    create(50, 60, obj::o_blt_e_side_throw)[init](-1, -4);
    ASSERT_TRUE(step_until([] { return instance_exists(obj::nymph); }, 30));
    EXPECT_FALSE(instance_exists(obj::o_blt_e_side_throw));
    const Val nymph = first(obj::nymph);
    EXPECT_EQ(number(nymph[image_xscale]), -1);
    EXPECT_LT(number(nymph[yspd]), 0);
    // The last three of its six frames have wings.
    const auto has_wings = [&] { return drawn_by(nymph).at(0)[std::strlen("s_enemy54#")] >= '3'; };
    EXPECT_TRUE(has_wings());

    ASSERT_TRUE(step_until([&] { return in_state(nymph, kWalk); }, 120));
    EXPECT_FALSE(has_wings());
    EXPECT_GT(number(nymph[x]), 8);
    EXPECT_EQ(number(nymph[xspd]), 1.6);
    step(270);
    EXPECT_FALSE(instance_exists(obj::nymph));
}

}  // namespace
}  // namespace game

// The keepers of stage 8's wellhead, and the enemies that are first met on the way there.
#include "game/objects/bosses/fall.h"
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

void begin_fight(Self keeper) {
    keeper[unhit] = kShotsHurt;
    keeper[start]();
}

void launch_slowly(Self flyer) { flyer[init](180, 0.05); }

const EnemyCase kWalrus{.object = obj::walrus, .prepare = begin_fight, .reports = 1, .dead_bullet = false};
const EnemyCase kAngler{.object = obj::angler, .prepare = begin_fight, .reports = 1, .dead_bullet = false};

INSTANTIATE_TEST_SUITE_P(Stage08, EveryEnemy,
                         testing::Values(kWalrus, kAngler, EnemyCase{obj::harpooner},
                                         EnemyCase{obj::sea_angel, {400, 40}, launch_slowly},
                                         EnemyCase{obj::torpedo, {400, 100}, launch_slowly}));

class Stage08Bosses : public BossTest {
public:
    // Expects the state to be the present one, and gives the steps until it is left.
    int stay_in(const Val& enemy, const char* name) {
        EXPECT_TRUE(in_state(enemy, State{name})) << "not in " << name;
        int steps = 0;
        for (; steps < 400 && in_state(enemy, State{name}); ++steps) {
            step();
            EXPECT_NEAR(number(enemy[x]), kViewWidth / 2, kViewWidth / 2 - 4);
        }
        return steps;
    }
};

TEST_F(Stage08Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points({{obj::walrus, 3400, 6800}, {obj::angler, 3000, 6000}});
}

TEST_F(Stage08Bosses, EachReportsWhenItIsGone) {
    for (const EnemyCase& keeper : {kWalrus, kAngler})
        expect_death(keeper, {.steps = 160, .reports_before = 0, .reports_in_all = 1});
}

TEST_F(Stage08Bosses, AWreckThatFallsAtTheViewsEdgeComesToLieInTheView) {
    const Val angler = begin(kAngler);
    angler[x] = kViewWidth;
    angler[y] = 80;
    fall_apart(angler, {.drops = true});
    step(80);
    EXPECT_NEAR(number(first(obj::o_boss_fall)[Var{"wreck_x"}]), kViewWidth - 64, 0.01);
}

TEST_F(Stage08Bosses, AWideWreckLiesInTheViewTooAndGoesToTheBackNoLaterThanItTouchesDown) {
    const Val angler = begin(kAngler);
    angler[x] = 0;
    angler[y] = 80;
    fall_apart(angler, {.drops = true, .wreck = "s_enemy05_wreck"});
    const Self wreck = first(obj::o_boss_fall);
    ASSERT_TRUE(step_until([&] { return wreck[Var{"age"}] == wreck[Var{"touches_down"}]; }, 80));
    EXPECT_NEAR(number(wreck[Var{"wreck_x"}]), 122, 0.01);
    const double lying_depth = number(wreck[depth]);
    step(100);
    EXPECT_EQ(number(wreck[depth]), lying_depth);
}

TEST_F(Stage08Bosses, WalrusThrowsTwiceAndThenCharges) {
    const Val walrus = begin(kWalrus);
    for (int stop = 0; stop < 4; ++stop) {
        EXPECT_NEAR(stay_in(walrus, "walk"), 225, 45);
        if (stop == 2) {
            EXPECT_EQ(stay_in(walrus, "rush"), 19);
            EXPECT_NEAR(stay_in(walrus, "rush2"), 195, 15);
            walrus[image_xscale] = walrus[x] > 100 ? 1 : -1;
            EXPECT_EQ(stay_in(walrus, "rush3"), 29);
            EXPECT_EQ(number(walrus[image_xscale]), walrus[x] > 100 ? -1 : 1);
        } else {
            // The step that ended the walk was the throw's first.
            const auto mines = watch_shots(walrus, 79);
            EXPECT_EQ(volleys(mines), (Steps{19, 39}));
            for (const Shot& mine : mines) EXPECT_EQ(number(mine.offset.x), walrus[x] > 100 ? -14 : 14);
        }
    }
}

TEST_F(Stage08Bosses, AnglerThrowsAfterTheThirdAndFifthLandingAndDivesOnThePlayer) {
    const Val angler = begin(kAngler);
    for (int landing = 1; landing <= 5; ++landing) {
        EXPECT_EQ(stay_in(angler, "land"), 40);
        if (landing == 3 || landing == 5) {
            EXPECT_EQ(volleys(watch_shots(angler, 49)), Steps{19});
        }
        if (landing < 5) {
            EXPECT_NEAR(stay_in(angler, "jump"), 50, 4);
        }
    }
    EXPECT_EQ(stay_in(angler, "jump2"), 20);
    EXPECT_EQ(number(angler[unhit]), kShotsPass);
    EXPECT_EQ(stay_in(angler, "hide"), 50);
    EXPECT_EQ(number(angler[x]), 100);
    stay_in(angler, "fall");
    EXPECT_TRUE(bool(first(obj::o_stage)[Var{"quake"}]));
    EXPECT_EQ(stay_in(angler, "land2"), 49);
    stay_in(angler, "jump");
    stay_in(angler, "land");
    stay_in(angler, "jump");
}

TEST_F(Stage08Bosses, OneHitHastensThemOnceAndTheRestIsCarriedOver) {
    const Val walrus = begin(kWalrus);
    hurt(walrus, 1600);
    EXPECT_NEAR(number(walrus[walk_spd]), 1.6, 1e-9);
    hurt(walrus, 1);
    EXPECT_NEAR(number(walrus[walk_spd]), 1.8, 1e-9);

    const Val angler = begin(kAngler, 2);
    for (int phase = 0; phase < 4; ++phase) hurt(angler, 1400);
    stay_in(angler, "land");
    stay_in(angler, "jump");
    EXPECT_EQ(stay_in(angler, "land"), 1);
}

TEST_F(Stage08Bosses, AnglerDivesFasterThanAnythingElseFalls) {
    const Val angler = begin(kAngler);
    for (int phase = 0; phase < 4; ++phase) hurt(angler, 700);
    ASSERT_TRUE(step_until([&] { return in_state(angler, kFall); }, 1000));
    step();
    EXPECT_NEAR(number(angler[yspd]), 9.3, 1e-9);
    step(5);
    EXPECT_EQ(number(angler[yspd]), 10);
}

using Stage08Enemies = BossTest;

TEST_F(Stage08Enemies, HarpoonerLiesDownForTwoLowShots) {
    const Val harpooner = begin({obj::harpooner});
    // One step to wake, 30 of walking, and the shot's steps 4 and 16.
    const auto shots = watch_shots(harpooner, 50);
    ASSERT_EQ(volleys(shots), (Steps{34, 46}));
    EXPECT_NEAR(number(shots[0].offset.y), -6, 1e-3);
    EXPECT_EQ(shots[0].pace, 1.8);
    EXPECT_EQ(number(harpooner[mask_index]), spr::mask_prone);
    step(8);
    EXPECT_EQ(number(harpooner[mask_index]), spr::mask_stand);
}

TEST_F(Stage08Enemies, SeaAngelTurnsOnceOnItsThirtiethStep) {
    start_fight();
    create(300, 41, obj::sea_angel_spawner);
    ASSERT_TRUE(step_until([] { return instance_exists(obj::sea_angel); }, 2));
    const Self angel = first(obj::sea_angel);
    ASSERT_TRUE(step_until([&] { return angel[x] < 299.9; }, 31));
    EXPECT_NEAR(number(angel[y] - lengthdir_y(1.5, angel[dir])), 40 + 29 * 0.8, 1e-2);
    const double heading = number(angel[dir]);
    EXPECT_NEAR(heading, 211, 1);
    first(obj::o_player)[x] = 400;
    step(60);
    EXPECT_EQ(number(angel[dir]), heading);
}

TEST_F(Stage08Enemies, TorpedoLeavesItsTubeOnTheSideItFacesAndEndsAtTheEdgeOfTheView) {
    start_fight();
    create(60, 100, obj::torpedo_tube)[image_xscale] = -1;
    step(58);
    ASSERT_TRUE(instance_exists(obj::torpedo));
    step(5);
    EXPECT_FALSE(instance_exists(obj::torpedo));
}

}  // namespace
}  // namespace game

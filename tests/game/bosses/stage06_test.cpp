// The bosses of stage 6: the road ram and the mirage.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

void give_box(Self mirage) { mirage[init](96, 40, 320, 96); }

const EnemyCase kRam{obj::road_ram, {464, GameTest::kFloorY}, nullptr, 1, false};
const EnemyCase kMirage{obj::mirage, {208, 40}, give_box, 1, false};

class Stage06Bosses : public BossTest {
public:
    // Runs so many steps, and gives those in which one of these appeared. None lives to act.
    Steps arrivals(std::initializer_list<int> objects, int steps) {
        Steps found;
        for (int now = 1; now <= steps; ++now) {
            step();
            for (const int object : objects) {
                for (Self flyer : with(global, object)) {
                    found.push_back(now);
                    came_from.push_back(number(flyer[xstart]));
                    instance_destroy(flyer);
                }
            }
        }
        return found;
    }

    std::vector<double> came_from;
};

INSTANTIATE_TEST_SUITE_P(Stage06Bosses, EveryEnemy, testing::Values(kRam, kMirage));

TEST_F(Stage06Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points({{obj::road_ram_gauge, 1400, 2800}, {obj::mirage, 2500, 5000}});
}

TEST_F(Stage06Bosses, DeathsTakeTheirTimeAndReportAtTheirMoments) {
    expect_death(kRam, {.steps = 80, .reports_before = 0, .reports_in_all = 1});
    EXPECT_FALSE(instance_exists(obj::o_enemy));
    expect_death(kMirage, {.steps = 30, .reports_before = 1, .reports_in_all = 1});
}

TEST_F(Stage06Bosses, RamIsProofUntilItStopsAndThenSweepsAndThrows) {
    const Val ram = begin(kRam);
    const Self gauge = first(obj::road_ram_gauge);
    step(118);
    shoot_all(10);
    EXPECT_EQ(number(gauge[hp]), 1400);

    // The step in which it stops is the first of the sweep's, but not of the throws'.
    const auto shots = watch_shots(ram, 481);
    EXPECT_NEAR(number(gauge[x]), 284, 0.01);
    const auto sweep = only(obj::o_blt_e_aimed, shots);
    EXPECT_EQ(volleys(sweep), (Steps{90, 110, 130, 150, 170, 280, 300, 320, 340, 360, 470}));
    expect_aims(sweep, 90, {237});
    expect_aims(sweep, 170, {185});
    const auto shells = only(obj::lobbed_shell, shots);
    EXPECT_EQ(volleys(shells), (Steps{241, 481}));
    EXPECT_EQ(shells.size(), 4u);

    shoot_all(10);
    EXPECT_EQ(number(gauge[hp]), 1390);
}

TEST_F(Stage06Bosses, PistonJoltsCrossesTheViewAndReturns) {
    begin(kRam);
    const Self piston = first(obj::road_ram_piston);
    const struct {
        int after_steps, at_x;
        Unhit shots;
    } course[] = {{268, 263, kShotsPass},   {1, 259, kShotsAbsorbed},   {30, 259, kShotsAbsorbed},
                  {61, 15, kShotsAbsorbed}, {123, 261, kShotsAbsorbed}, {1, 263, kShotsPass}};
    for (const auto& point : course) {
        step(point.after_steps);
        EXPECT_NEAR(number(piston[x]), point.at_x, 0.01);
        EXPECT_EQ(number(piston[unhit]), point.shots) << point.at_x;
    }
}

TEST_F(Stage06Bosses, PistonDropsWhereverItIsWhenTheRamDies) {
    const Var age{"age"};
    const Val ram = begin(kRam);
    step(330);
    const Num reach = first(obj::road_ram_piston)[x];
    EXPECT_LT(reach, ram[x] - 100);
    event_user(first(obj::road_ram_gauge), kDie);
    step(2);
    EXPECT_FALSE(instance_exists(obj::road_ram_piston));
    bool drops = false;
    for (Self fall : with(global, obj::o_boss_fall)) drops |= fall[age] > 0 && fall[x] < ram[x] - 50;
    EXPECT_TRUE(drops);
}

TEST_F(Stage06Bosses, PistonPassesOverAPlayerWhoDucks) {
    for (const bool ducks : {true, false}) {
        begin(kRam);
        const Self player = first(obj::o_player);
        player[hurt_tm] = 0;
        for (int i = 0; i < 480; ++i) {
            instance_destroy(obj::o_bullet_e);
            first(obj::road_ram)[act_time] = i < 120 ? 120 - i : 240;
            step_holding(ducks ? Keys{'S'} : Keys{});
        }
        EXPECT_EQ(player[hurt_tm] == 0, ducks);
    }
}

TEST_F(Stage06Bosses, MirageReleasesItsBroodFasterInEachPhase) {
    const struct { int phases, interval; } cases[] = {{0, 30}, {1, 20}, {2, 15}, {3, 15}};
    for (const auto& [phases, interval] : cases) {
        const Val mirage = begin(kMirage);
        for (int i = 0; i < phases; ++i) hurt(mirage, 800);
        Steps expected;
        for (int volley = 1; volley <= 10; ++volley) expected.push_back(190 + volley * interval);
        expected.push_back(expected.back() + 50 + 190 + interval);
        EXPECT_EQ(arrivals({obj::swooping_bat, obj::hovering_bat}, expected.back()), expected) << phases;
    }
}

TEST_F(Stage06Bosses, MirageAimsTwoFansAndSendsGunnersEighthAndNinth) {
    const Val mirage = begin(kMirage);
    const auto shots = watch_shots(mirage, 429);
    EXPECT_EQ(volleys(shots), (Steps{310, 370}));
    EXPECT_NEAR(number(mirage[x]), 208, 112);
    EXPECT_NEAR(number(mirage[y]), 68, 28);
    const double aim = number(*aim_at_player(mirage, offset(mirage)));
    expect_aims(shots, 370, {aim - 30, aim, aim + 30}, 0.01);
    EXPECT_EQ(arrivals({obj::hovering_bat}, 70), (Steps{1, 31}));
    EXPECT_LT(came_from.at(0), came_from.at(1));
}

TEST_F(Stage06Bosses, MirageCallsFromEachSideInTurnAndTakesItsBroodAlong) {
    const Val mirage = begin(kMirage);
    hurt(mirage, 800);
    EXPECT_EQ(arrivals({obj::weaving_bat}, 1180), (Steps{420, 800, 1180}));
    EXPECT_EQ(came_from, (std::vector<double>{-16, 432, -16}));

    ASSERT_TRUE(step_until([] { return bool(instance_exists(obj::hovering_bat)); }, 500));
    event_user(mirage, kDie);
    step(30);
    EXPECT_FALSE(instance_exists(obj::o_enemy));
    EXPECT_FALSE(instance_exists(obj::o_bullet_e));
}

}  // namespace
}  // namespace game

// The bosses of stage 3: the gatekeepers, the walking platform, and the great frame with its crew.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Stage03Bosses = BossTest;

void give_height(Self frame) { frame[min_y] = 75; }
void give_rail(Self gunner) { gunner[init](1, 200, 230); }

const EnemyCase kMortar{.object = obj::gatekeeper, .reports = 1};
const EnemyCase kWalker{.object = obj::walking_platform, .reports = 1};
const EnemyCase kFrame{obj::great_frame, {208, 320}, give_height, 3};
const EnemyCase kRailGunner{obj::frame_rail_gunner, {200, 75}, give_rail};
const EnemyCase kTurret{obj::frame_turret, {200, 75}};
const EnemyCase kFurnace{obj::frame_furnace, {208, 75}};

INSTANTIATE_TEST_SUITE_P(Stage03Bosses, EveryEnemy,
                         testing::Values(kMortar, kWalker, kFrame, kRailGunner, kTurret));

TEST_F(Stage03Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points({{obj::gatekeeper, 800, 800},
                       {obj::walking_platform, 2000, 4000},
                       {obj::frame_furnace, 2200, 4400},
                       {obj::frame_rail_gunner, 700, 700},
                       {obj::frame_turret, 300, 600}});
}

TEST_F(Stage03Bosses, DeathsTakeTheirTimeAndReportAtTheirMoments) {
    expect_death(kMortar, {.steps = 80, .reports_before = 0, .reports_in_all = 1});
    expect_death(kWalker, {.steps = 128, .reports_before = 0, .reports_in_all = 1});
    expect_death(kFrame, {.steps = 160, .reports_before = 0, .reports_in_all = 1});
}

TEST_F(Stage03Bosses, MortarThrowsEighteenShellsInARow) {
    Steps expected;
    for (const int first_step : {118, 252}) {
        for (int shell = 0; shell < 18; ++shell) expected.push_back(first_step + shell);
    }
    const Val mortar = begin(kMortar);
    EXPECT_EQ(volleys(watch_shots(mortar, 300)), expected);

    step(118 + 134 * 2 - 301);
    for (int shell = 0; shell < 18; ++shell) {
        instance_destroy(obj::o_blt_e_lob);
        step();
        const Self thrown = first(obj::o_blt_e_lob);
        EXPECT_EQ(number(thrown[xspd]), -1);
        EXPECT_NEAR(number(thrown[yspd]), -2 * (shell % 6) - 1, 1.13);
    }
}

TEST_F(Stage03Bosses, WalkerStopsFiveTimesAndRunsOnce) {
    const Val walker = begin(kWalker);
    const auto shots = watch_shots(walker, 784);
    EXPECT_EQ(volleys(only(obj::o_blt_e_cannon, shots)), (Steps{108, 200, 328, 420, 656, 784}));
    EXPECT_EQ(volleys(only(obj::o_blt_e_lob, shots)), (Steps{200, 420}));
    expect_aims(shots, 108, {135, 45, 225, 315, 180, 0});
    expect_aims(shots, 441, {240, 300, 200, 340});
    expect_aims(shots, 441 + 12 * 9, {240, 300, 200, 340});
    expect_aims(shots, 441 + 13 * 9, {120, 60, 160, 20});
    EXPECT_EQ(only(obj::o_blt_e_fast, shots).size(), 6 * 4 + 2 + 384u);
    // It has turned at both sides, and towards the player after each stop.
    EXPECT_EQ(number(walker[x]), 156);
    EXPECT_EQ(number(first(obj::o_plat_boss_back)[x]), 156);
}

TEST_F(Stage03Bosses, WalkersBackIsSafeToStandOn) {
    const Val walker = begin(kWalker);
    const Self player = first(obj::o_player);
    player[x] = walker[x];
    player[y] = walker[y] - 60;
    step(20);
    EXPECT_EQ(number(player[y]), number(walker[y]) - 48);
    EXPECT_FALSE(place_meeting(player, player[x], player[y], walker));
}

TEST_F(Stage03Bosses, FrameArrivesWithItsCrewAndFallsWithItsFurnace) {
    const Val frame = begin(kFrame);
    step(121);
    EXPECT_EQ(reports(), 0);
    step();
    EXPECT_EQ(reports(), 1);
    EXPECT_EQ(number(frame[y]), 75);
    EXPECT_EQ(instance_number(obj::o_enemy), 6);
    for (const int side : {0, 1}) {
        const Val gunner = instance_find(obj::frame_rail_gunner, side);
        EXPECT_EQ(number(gunner[xspd]), side - 0.5);
        EXPECT_EQ(number(gunner[min_x]), side == 0 ? 208 - 144 : 208 + 48);
        EXPECT_EQ(number(gunner[max_x]), side == 0 ? 208 - 48 : 208 + 144);
    }

    shoot_all(2200);
    EXPECT_EQ(reports(), 2);
    step(159);
    EXPECT_EQ(instance_number(obj::o_enemy), 2);
    step();
    EXPECT_EQ(instance_number(obj::o_enemy), 0);
    EXPECT_EQ(reports(), 3);
}

TEST_F(Stage03Bosses, FurnaceCallsTroopersFromBothSides) {
    const struct {
        int object, from;
    } rows[] = {{obj::fast_knife_runner, 420}, {obj::fast_knife_runner, -4},  {obj::carbine_runner, 420},
                {obj::fast_knife_runner, -4},  {obj::fast_knife_runner, 420}, {obj::carbine_runner, -4}};
    begin(kFurnace);
    for (const auto& row : rows) {
        step(659);
        ASSERT_EQ(instance_number(obj::o_enemy), 1);
        step();
        ASSERT_EQ(instance_number(row.object), 1) << &row - rows;
        EXPECT_EQ(number(first(row.object)[xstart]), row.from);
        instance_destroy(row.object);
    }
}

TEST_F(Stage03Bosses, FurnaceSweepsTheFloor) {
    const Val furnace = begin(kFurnace);
    step(936);
    const auto shots = only(obj::o_blt_e_fast, watch_shots(furnace, 300));
    EXPECT_EQ(shots.size(), 92u);
    for (int pair = 0; pair < 46; ++pair) expect_aims(shots, 1 + 4 * pair, {4.0 * pair - 180, -4.0 * pair});
}

TEST_F(Stage03Bosses, FurnaceShutsAfterEnoughDamageAndCarriesTheRestOver) {
    const Val furnace = begin(kFurnace);
    hurt(furnace, 440);
    EXPECT_EQ(instance_number(obj::frame_turret), 0);
    hurt(furnace, 12);
    EXPECT_EQ(instance_number(obj::frame_turret), 4);
    step(119);
    EXPECT_EQ(number(furnace[unhit]), kShotsPass);
    step();
    EXPECT_EQ(number(furnace[unhit]), kShotsHurt);
    hurt(furnace, 448);
    EXPECT_EQ(instance_number(obj::frame_turret), 8);
}

TEST_F(Stage03Bosses, FurnacePutsOutItsTurretsInFourPatterns) {
    const std::set<std::pair<int, int>> patterns[] = {{{-48, -31}, {48, -31}, {-112, 41}, {112, 41}},
                                                      {{-112, -31}, {112, -31}, {-80, 41}, {80, 41}},
                                                      {{-80, -31}, {80, -31}, {-48, 41}, {48, 41}},
                                                      {{-144, -31}, {144, -31}, {-144, 41}, {144, 41}}};
    const Val furnace = begin(kFurnace);
    for (const auto& pattern : patterns) {
        hurt(furnace, 450);
        std::set<std::pair<int, int>> turrets;
        for (Self turret : with(furnace, obj::frame_turret))
            turrets.emplace((turret[x] - furnace[x]).to_int(), (turret[y] - furnace[y]).to_int());
        EXPECT_EQ(turrets, pattern);
        instance_destroy(obj::frame_turret);
        step(121);
    }
}

TEST_F(Stage03Bosses, FrameCrewKeepsItsRhythm) {
    EXPECT_EQ(volleys(watch_shots(begin(kTurret), 400)), (Steps{190, 380}));
    const Val gunner = begin(kRailGunner);
    EXPECT_EQ(volleys(watch_shots(gunner, 400)), (Steps{200, 400}));
    EXPECT_EQ(number(gunner[x]), 220);

    const Val shield = begin({obj::frame_shield, {208, 41}, [](Self part) { part[init](0, 34); }});
    for (const Point corner : {Point{242, 75}, Point{208, 109}, Point{174, 75}, Point{208, 41}}) {
        EXPECT_EQ(volleys(watch_shots(shield, 94)), Steps{94});
        EXPECT_EQ(number(shield[x]), number(corner.x));
        EXPECT_EQ(number(shield[y]), number(corner.y));
    }
    shoot_all(40);
    EXPECT_EQ(number(shield[hp]), 10);
    EXPECT_EQ(number(shield[unhit]), kShotsAbsorbed);
}

}  // namespace
}  // namespace game

// The bosses and their parts. Steps are counted from 1, the first step after the creation.
#include "game/objects/bosses/boss.h"
#include "tests/game/enemy_test.h"

namespace game {
namespace {

using Steps = std::vector<int>;

void give_box(Self carrier) { carrier[init](150, 300, 16, 104); }
void bare_heart(Self heart) { anim_switch(heart, "shot"); }
void give_height(Self frame) { frame[min_y] = 75; }
void give_rail(Self gunner) { gunner[init](1, 200, 230); }

void open_gate(Self gate) {
    for (int i = 0; i < 4; ++i) gate[gun_die]();
}

void unfold_arms(Self idol) {
    for (Self arm : with(idol, obj::o_enemy30)) anim_switch(arm, "appear");
}

const EnemyCase kCarrier{obj::o_enemy05, {200, 40}, give_box, 2};
const EnemyCase kHeart{obj::o_enemy05d, {200, 60}, bare_heart, 0, false};
const EnemyCase kGate{obj::o_enemy14, {300, 100}, open_gate, 1, false};
const EnemyCase kMortar{.object = obj::o_enemy19, .reports = 1};
const EnemyCase kWalker{.object = obj::o_enemy20, .reports = 1};
const EnemyCase kFrame{obj::o_enemy21, {208, 320}, give_height, 3};
const EnemyCase kRailGunner{obj::o_enemy23, {200, 75}, give_rail};
const EnemyCase kTurret{obj::o_enemy25, {200, 75}};
const EnemyCase kIdol{obj::o_enemy29, {208, 40}, unfold_arms, 1};
const EnemyCase kEye{obj::o_enemy22, {208, 75}};

INSTANTIATE_TEST_SUITE_P(Bosses, EveryEnemy,
                         testing::Values(kCarrier, kHeart, kGate, kMortar, kWalker, kFrame, kRailGunner,
                                         kTurret, kIdol));

std::vector<Shot> only(int object, std::vector<Shot> shots) {
    std::erase_if(shots, [&](const Shot& fired) { return fired.object != object; });
    return shots;
}

// The steps in which anything was fired.
Steps volleys(const std::vector<Shot>& shots) {
    Steps steps;
    for (const Shot& fired : shots) {
        if (steps.empty() || steps.back() != fired.step) steps.push_back(fired.step);
    }
    return steps;
}

void expect_aims(const std::vector<Shot>& shots, int at_step, const std::vector<double>& expected,
                 double jitter = 0) {
    std::vector<double> aims;
    for (const Shot& fired : shots) {
        if (fired.step == at_step) aims.push_back(fired.aim);
    }
    ASSERT_EQ(aims.size(), expected.size()) << "step " << at_step;
    for (size_t i = 0; i < aims.size(); ++i) EXPECT_NEAR(aims[i], expected[i], jitter) << "step " << at_step;
}

void hurt(Self enemy, Num damage) {
    enemy[hp] -= damage;
    event_user(enemy, kHurt);
}

class Bosses : public EnemyTest {
public:
    Val begin(const EnemyCase& enemy, int players = 1) {
        start_fight(players);
        return spawn(enemy);
    }
};

TEST_F(Bosses, HitPointsGrowWithThePlayers) {
    const struct {
        int object, alone, together;
    } rows[] = {{obj::o_enemy05c, 700, 1400}, {obj::o_enemy05d, 1400, 2800}, {obj::o_enemy14, 2000, 4000},
                {obj::o_enemy19, 800, 800},   {obj::o_enemy20, 2000, 4000},  {obj::o_enemy22, 2200, 4400},
                {obj::o_enemy23, 700, 700},   {obj::o_enemy25, 300, 600},    {obj::o_enemy29, 2400, 4800},
                {obj::o_enemy30, 850, 1700}};
    for (const int players : {1, 2}) {
        EXPECT_EQ(number(begin(kCarrier, players)[get_hp]()), 4200 * players);
        for (const auto& row : rows) {
            EXPECT_EQ(number(spawn({row.object})[hp]), players == 1 ? row.alone : row.together) << row.object;
        }
    }
}

TEST_F(Bosses, DeathsTakeTheirTimeAndReportAtTheirMoments) {
    const struct {
        EnemyCase enemy;
        int steps, reports_at_once, reports_in_all;
    } rows[] = {{kCarrier, 160, 1, 2}, {kGate, 40, 1, 1},   {kMortar, 80, 0, 1},
                {kWalker, 128, 0, 1},  {kFrame, 160, 0, 1}, {{obj::o_enemy29, {208, 40}}, 40, 1, 1}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.enemy.object);
        const Val enemy = begin(row.enemy);
        step(5);
        event_user(enemy, kDie);
        step(row.steps - 1);
        EXPECT_TRUE(instance_exists(enemy));
        EXPECT_EQ(reports(), row.reports_at_once);
        step();
        EXPECT_FALSE(instance_exists(enemy));
        EXPECT_FALSE(instance_exists(obj::o_plat_boss_back));
        EXPECT_EQ(reports(), row.reports_in_all);
    }
}

TEST_F(Bosses, CarrierGunsFireInTurnAndTheLastOneBaresTheHeart) {
    const Val carrier = begin(kCarrier);
    EXPECT_EQ(volleys(watch_shots(carrier, 425)), (Steps{240, 260, 280, 300, 420}));
    shoot_all(700);
    const Self heart = first(obj::o_enemy05d);
    step(39);
    EXPECT_EQ(number(carrier[get_hp]()), 1400);
    EXPECT_EQ(number(heart[visible]), 0);
    step();
    EXPECT_EQ(number(heart[visible]), 1);
    EXPECT_EQ(number(heart[unhit]), 0);
    EXPECT_NEAR(number(heart[x] - carrier[x]), 31, 1e-3);
}

TEST_F(Bosses, CarrierDropsASquadOfFifteen) {
    const Val carrier = begin(kCarrier);
    step(779);
    for (int trooper = 1; trooper <= 15; ++trooper) {
        ASSERT_EQ(instance_number(obj::o_enemy), 6);
        step();
        const int object = trooper == 15      ? obj::o_enemy07
                           : trooper % 5 == 0 ? obj::o_enemy06
                                              : obj::o_enemy00;
        ASSERT_EQ(instance_number(object), 1) << trooper;
        instance_destroy(object);
        step(39);
    }
    step();
    EXPECT_EQ(string(carrier[anim]), "close");
    step(20);
    EXPECT_EQ(string(carrier[anim]), "fly");
}

TEST_F(Bosses, HeartFiresTwoTurnsAndThenAtThePlayer) {
    const auto shots = watch_shots(begin(kHeart), 660);
    const auto bullets = only(obj::o_blt_e_aimed, shots);
    ASSERT_EQ(bullets.size(), 55u);
    for (int i = 0; i < 36; ++i) expect_aims(bullets, 12 * (i + 1), {-20.0 * i});
    for (int i = 36; i < 54; ++i)
        expect_aims(bullets, 12 * (i + 1), {number(get_near_player_dir(200, 67))}, 1e-3);
    expect_aims(bullets, 660, {0});

    const auto grenades = only(obj::o_blt_e01, shots);
    ASSERT_EQ(volleys(grenades), (Steps{90, 180, 270, 360, 450, 540, 630}));
    for (int i = 0; i < 7; ++i) EXPECT_EQ(number(grenades[i].offset.x), (Steps{44, -18, -35}[i % 3]));
}

TEST_F(Bosses, GateOpensAfterFourGunsAndFiresBurstsWhenHalfDead) {
    const Val gate = begin({obj::o_enemy14, {300, 100}});
    anim_switch(gate, "guard");
    for (int i = 0; i < 3; ++i) gate[gun_die]();
    EXPECT_TRUE(watch_shots(gate, 270).empty());
    EXPECT_EQ(instance_number(obj::o_enemy26), 2);
    EXPECT_EQ(number(gate[unhit]), 1);

    gate[gun_die]();
    hurt(gate, 999);
    auto shots = watch_shots(gate, 310);
    EXPECT_EQ(volleys(shots), Steps{270});
    expect_aims(shots, 270, {120, 140, 160, 180, 200, 220, 240}, 1);

    hurt(gate, 1);
    gate[gun_die]();
    shots = watch_shots(gate, 600);
    EXPECT_EQ(volleys(shots), (Steps{230, 260, 290, 320, 590}));
    expect_aims(shots, 320, {108, 128, 148, 168, 188, 208, 228}, 1);
}

TEST_F(Bosses, GateKilledWhileShutIsNotOpenedByItsDyingGuns) {
    const Val gate = begin({obj::o_enemy14, {300, 100}});
    for (int i = 0; i < 4; ++i) create(330, 40 + 20 * i, obj::o_enemy13);
    event_user(gate, 4);
    step(40);
    EXPECT_FALSE(instance_exists(gate));
}

TEST_F(Bosses, MortarThrowsEighteenShellsInARow) {
    Steps expected;
    for (const int first_step : {118, 252}) {
        for (int shell = 0; shell < 18; ++shell) expected.push_back(first_step + shell);
    }
    EXPECT_EQ(volleys(watch_shots(begin(kMortar), 300)), expected);
}

TEST_F(Bosses, WalkerStopsFiveTimesAndRunsOnce) {
    const Val walker = begin(kWalker);
    const auto shots = watch_shots(walker, 784);
    EXPECT_EQ(volleys(only(obj::o_blt_e_cannon, shots)), (Steps{108, 200, 328, 420, 656, 784}));
    EXPECT_EQ(volleys(only(obj::o_blt_e_lob, shots)), (Steps{200, 420}));
    expect_aims(shots, 108, {135, 45, 225, 315, 180, 0});
    expect_aims(shots, 441, {240, 300, 200, 340});
    expect_aims(shots, 441 + 12 * 9, {240, 300, 200, 340});
    expect_aims(shots, 441 + 13 * 9, {120, 60, 160, 20});
    EXPECT_EQ(only(obj::o_blt_e_fast, shots).size(), 6 * 4 + 2 + 384u);
    EXPECT_EQ(number(first(obj::o_plat_boss_back)[x]), number(walker[x]));
}

TEST_F(Bosses, WalkersBackIsSafeToStandOn) {
    const Val walker = begin(kWalker);
    const Self player = first(obj::o_player);
    player[x] = walker[x];
    player[y] = walker[y] - 60;
    step(20);
    EXPECT_EQ(number(player[y]), number(walker[y]) - 48);
    EXPECT_FALSE(place_meeting(player, player[x], player[y], walker));
}

TEST_F(Bosses, FrameArrivesWithItsCrewAndFallsWithItsEye) {
    const Val frame = begin(kFrame);
    step(121);
    EXPECT_EQ(reports(), 0);
    step();
    EXPECT_EQ(reports(), 1);
    EXPECT_EQ(number(frame[y]), 75);
    EXPECT_EQ(instance_number(obj::o_enemy), 6);

    shoot_all(2200);
    EXPECT_EQ(reports(), 2);
    step(159);
    EXPECT_EQ(instance_number(obj::o_enemy), 2);
    step();
    EXPECT_EQ(instance_number(obj::o_enemy), 0);
    EXPECT_EQ(reports(), 3);
}

TEST_F(Bosses, EyeCallsTroopersAndSweepsTheFloor) {
    const Val eye = begin(kEye);
    step(659);
    EXPECT_FALSE(instance_exists(obj::o_enemy16));
    step();
    EXPECT_EQ(number(first(obj::o_enemy16)[xstart]), 420);
    step(276);
    const auto shots = only(obj::o_blt_e_fast, watch_shots(eye, 300));
    EXPECT_EQ(shots.size(), 92u);
    for (int pair = 0; pair < 46; ++pair) expect_aims(shots, 1 + 4 * pair, {4.0 * pair - 180, -4.0 * pair});
}

TEST_F(Bosses, EyeShutsAfterEnoughDamageAndCarriesTheRestOver) {
    const Val eye = begin(kEye);
    hurt(eye, 440);
    EXPECT_EQ(instance_number(obj::o_enemy25), 0);
    hurt(eye, 12);
    EXPECT_EQ(instance_number(obj::o_enemy25), 4);
    step(119);
    EXPECT_EQ(number(eye[unhit]), 1);
    step();
    EXPECT_EQ(number(eye[unhit]), 0);
    hurt(eye, 448);
    EXPECT_EQ(instance_number(obj::o_enemy25), 8);
}

TEST_F(Bosses, FrameCrewKeepsItsRhythm) {
    EXPECT_EQ(volleys(watch_shots(begin(kTurret), 400)), (Steps{190, 380}));
    const Val gunner = begin(kRailGunner);
    EXPECT_EQ(volleys(watch_shots(gunner, 400)), (Steps{200, 400}));
    EXPECT_EQ(number(gunner[x]), 220);

    const Val shield = begin({obj::o_enemy24, {208, 41}, [](Self part) { part[init](0, 34); }});
    const auto shots = watch_shots(shield, 376);
    EXPECT_EQ(volleys(shots), (Steps{94, 188, 282, 376}));
    EXPECT_EQ(number(shield[x]), 208);
    EXPECT_EQ(number(shield[y]), 41);
}

TEST_F(Bosses, IdolsFansGrowDenserWithEachPhase) {
    const Val idol = begin({obj::o_enemy29, {208, 40}, [](Self body) { anim_switch(body, "idle"); }});
    auto shots = watch_shots(idol, 259);
    EXPECT_EQ(volleys(shots), Steps{174});
    expect_aims(shots, 174, {240, 270, 300}, 3);
    EXPECT_EQ(number(idol[unhit]), 1);

    // The rest that has begun keeps its length.
    hurt(idol, 850);
    shots = watch_shots(idol, 259);
    EXPECT_EQ(volleys(only(obj::o_blt_e_floor_bomb, shots)), Steps{400 - 259});
    expect_aims(shots, 204, {225, 255, 285, 315}, 3);

    hurt(idol, 850);
    shots = only(obj::o_blt_e_fireball, watch_shots(idol, 200));
    EXPECT_EQ(volleys(shots), (Steps{154, 174, 194}));
    expect_aims(shots, 154, {210, 240, 270, 300, 330}, 3);
    expect_aims(shots, 174, {195, 225, 255, 285, 315, 345}, 3);
    expect_aims(shots, 194, {number(get_near_player_dir(208, 39))}, 1e-3);
    EXPECT_EQ(number(idol[unhit]), 0);
}

TEST_F(Bosses, ArmWhirlsLungesAndUnfoldsAgain) {
    const Val arm = begin({obj::o_enemy30, {208, 80}, [](Self claw) { claw[init](80, 0); }});
    const auto reach = [](Self part) { return number(point_distance(part[x], part[y], 208, 80)); };
    anim_switch(arm, "appear");
    EXPECT_EQ(volleys(watch_shots(arm, 719)), (Steps{209, 379, 549, 719}));
    EXPECT_NEAR(reach(arm), 160, 0.01);

    // The links stop where they belong, and do not drift on through the next whirl.
    ASSERT_TRUE(step_until([&] { return arm[anim] == "idle"; }, 132));
    step(2);
    for (int link = 1; link < 5; ++link) {
        EXPECT_EQ(string(arm[sub][link][anim]), "idle");
        EXPECT_NEAR(reach(arm[sub][link]), 16 * link, 2);
    }
    event_user(arm, kDie);
    EXPECT_EQ(instance_number(obj::o_enemy), 0);
}

}  // namespace
}  // namespace game

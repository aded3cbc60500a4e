// The bosses of stage 12: the chandelier, the pontiff, and the seraph with its serpents.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Stage12Bosses = BossTest;

void wake_pontiff(Self body) {
    for (Self part : with(body, obj::o_enemy)) anim_switch(part, kIdle);
}

// Nothing kills it, so the trials see it off as the stage does.
void send_away(Self seraph) { anim_switch(seraph, kLeave); }

const EnemyCase kChandelier{obj::chandelier, {200, 20}, [](Self lamps) { lamps[init](200); }, 0, false};
const EnemyCase kVeiled{obj::veiled_seraph, {208, -64}, [](Self seraph) { seraph[init](32); }};
const EnemyCase kPontiff{obj::pontiff, {344, 200}, wake_pontiff, 2, false};
const EnemyCase kSeraph{obj::seraph, {208, -56}, [](Self body) { body[init](24, 392, 200); }, 2, false};
const EnemyCase kSerpent{obj::serpent, {160, -16}, [](Self head) { head[init](0, 16, 400, 136, 184); }};

INSTANTIATE_TEST_SUITE_P(Stage12Bosses, EveryEnemy,
                         testing::Values(kChandelier,
                                         EnemyCase{obj::veiled_seraph, {208, 100}, send_away, 0, false},
                                         kPontiff, kSeraph, kSerpent));

Steps series(int from, int pitch, int length) {
    Steps steps;
    for (int i = 0; i < length; ++i) steps.push_back(from + i * pitch);
    return steps;
}

TEST_F(Stage12Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points(
        {{obj::pontiff_flame, 2500, 5000}, {obj::seraph_fang, 4000, 8000}, {obj::serpent, 700, 1400}});
}

TEST_F(Stage12Bosses, EachReportsWhenItsCoreDiesAndWhenItsBodyIsGone) {
    for (const auto& [row, core] : {std::pair{kPontiff, obj::pontiff_flame}, {kSeraph, obj::seraph_fang}}) {
        begin(row);
        step(150);
        if (core == obj::seraph_fang) {
            spawn(kSerpent);
            spawn({obj::cherub});
        }
        event_user(first(core), kDie);
        EXPECT_FALSE(instance_exists(obj::o_bullet_e));
        step(127);
        EXPECT_EQ(instance_number(obj::o_enemy), 1);
        EXPECT_EQ(reports(), 1);
        step();
        EXPECT_EQ(instance_number(obj::o_enemy), 0);
        EXPECT_EQ(reports(), 2);
    }
}

TEST_F(Stage12Bosses, ChandelierFiresThreeVolleysOfThreeAndIsHauledUp) {
    const Val lamps = begin(kChandelier);
    const auto shots = watch_shots(lamps, 182);
    EXPECT_EQ(volleys(shots), (Steps{101, 111, 121}));
    ASSERT_EQ(shots.size(), 9u);
    EXPECT_NEAR(shots[0].aim, number(get_near_player_dir(168, 34)), 1e-3);
    EXPECT_TRUE(instance_exists(lamps));
    step();
    EXPECT_FALSE(instance_exists(lamps));
}

TEST_F(Stage12Bosses, VeiledSeraphGoesRoundItsPatternsWithOrWithoutAPlayer) {
    for (const bool alone : {false, true}) {
        const Val seraph = begin(kVeiled);
        if (alone) instance_destroy(obj::o_player);
        const auto shots = watch_shots(seraph, 48 + 895 + 184);
        EXPECT_EQ(volleys(only(obj::o_blt_e_dart, shots)), series(233, 5, 30));
        EXPECT_EQ(volleys(only(obj::o_blt_e_fireball, shots)), series(568, 30, 4));
        EXPECT_EQ(volleys(only(obj::o_blt_e_plasma, shots)), (Steps{858, 903}));
        expect_aims(shots, 858, {225, 270, 315});
        EXPECT_EQ(only(obj::o_blt_e_dart, watch_shots(seraph, 1)).size(), 1u);
        shoot_all(1000);
        EXPECT_EQ(number(seraph[hp]), 10);
        // Of its 1080 steps from side to side, 46 since its third turn on the right.
        EXPECT_NEAR(number(seraph[x]), 377.2 - 46 * 1.8, 0.1);
    }
}

TEST_F(Stage12Bosses, PontiffsPartsKeepTheirOwnTimes) {
    const auto shots = watch_shots(begin(kPontiff), 1000);
    EXPECT_EQ(volleys(only(obj::o_blt_e_high_lob, shots)), series(316, 16, 14));
    EXPECT_EQ(volleys(only(obj::o_blt_e_fan, shots)), series(856, 16, 9));
    expect_aims(only(obj::o_blt_e_fan, shots), 984, {160});
    const Steps bursts = volleys(only(obj::o_blt_e_stream, shots));
    EXPECT_EQ(Steps(bursts.begin(), bursts.begin() + 9),
              (Steps{143, 146, 149, 152, 155, 158, 161, 164, 426}));
    const auto fans = only(obj::o_blt_e_aimed, shots);
    ASSERT_EQ(fans.size(), 12u);
    EXPECT_EQ(fans[6].step, 696);
    EXPECT_NEAR(fans[0].aim, 152, 10);
    EXPECT_NEAR(fans[5].aim - fans[0].aim, 60, 1e-3);
}

TEST_F(Stage12Bosses, PontiffsFlameAimsOnceForEachBurst) {
    const Val pontiff = begin(kPontiff);
    const auto first_shot = watch_shots(pontiff, 143);
    first(obj::o_player)[x] = 300;
    const auto others = watch_shots(pontiff, 21);
    ASSERT_EQ(others.size(), 7u);
    EXPECT_EQ(others[6].aim, first_shot.at(0).aim);
}

TEST_F(Stage12Bosses, PontiffsFlameIsHurtOnlyWhileOpenAndThenShootsFaster) {
    begin(kPontiff);
    const Self flame = first(obj::pontiff_flame);
    Steps open;
    for (int now = 1; now <= 283; ++now) {
        step();
        if (flame[unhit] == kShotsHurt) open.push_back(now);
    }
    EXPECT_EQ(open, series(140, 1, 123));
    hurt(flame, 899);
    EXPECT_NEAR(number(flame[bspd]), 3.8, 1e-6);
    hurt(flame, 1);
    EXPECT_NEAR(number(flame[bspd]), 4, 1e-6);
}

TEST_F(Stage12Bosses, SeraphMakesItsFiveAttacksInTurnAndHidesBetweenThem) {
    const Val seraph = begin(kSeraph);
    const auto next_attack = [&](int steps) {
        EXPECT_TRUE(step_until([&] { return in_state(seraph, kHide); }, 200));
        EXPECT_EQ(number(first(obj::seraph_fang)[unhit]), kShotsPass);
        EXPECT_TRUE(bool(seraph[undmg]));
        EXPECT_TRUE(step_until([&] { return in_state(seraph, kIdle); }, 80 + 52));
        EXPECT_EQ(number(first(obj::seraph_fang)[y]), 48);
        EXPECT_EQ(number(first(obj::seraph_fang)[unhit]), kShotsHurt);
        EXPECT_FALSE(bool(seraph[undmg]));
        step(28);
        return watch_shots(seraph, 1 + steps);
    };
    auto shots = watch_shots(seraph, 81 + 138);
    EXPECT_EQ(volleys(shots), series(87, 6, 13));
    expect_aims(shots, 93, {240});

    shots = next_attack(110);  // 106 steps from side to side
    EXPECT_EQ(only(obj::o_blt_e_plasma, shots).size(), 42u);

    shots = next_attack(250);
    EXPECT_NEAR(number(seraph[x]), 208, 96);
    EXPECT_EQ(volleys(only(obj::o_blt_e_fireball, shots)), series(26, 25, 6));
    EXPECT_EQ(volleys(only(obj::o_blt_e_spit, shots)), series(176, 25, 3));
    EXPECT_NEAR(shots.back().aim - shots[shots.size() - 3].aim, 68, 1e-3);

    expect_aims(next_attack(50), 1, {225, 315});
    EXPECT_EQ(instance_number(obj::cherub), 7);

    expect_aims(next_attack(20), 1, {55, 125}, 5);
    EXPECT_EQ(instance_number(obj::winged_sword), 2);

    EXPECT_EQ(only(obj::o_blt_e_fan, next_attack(138)).size(), 13u);
}

TEST_F(Stage12Bosses, FangHealsFasterAndCallsSerpentsSoonerWithEachPhase) {
    const Val fang = begin({obj::seraph_fang, {208, 48}});
    const auto healed_after = [&](int damage) {
        hurt(fang, damage);
        const double before = number(fang[hp]);
        step(400);
        return number(fang[hp]) - before;
    };
    EXPECT_EQ(healed_after(5), 5);
    EXPECT_EQ(healed_after(1399), 20);
    EXPECT_EQ(healed_after(21), 30);
    EXPECT_EQ(healed_after(1430), 40);
    EXPECT_EQ(healed_after(1200), 40);
    for (const auto& [wait, column] : {std::pair{600, 160}, {2240, 256}}) {
        step(wait - 1);
        EXPECT_FALSE(instance_exists(obj::serpent));
        step();
        ASSERT_TRUE(instance_exists(obj::serpent));
        EXPECT_NEAR(number(first(obj::serpent)[x]), column, 0.01);
        EXPECT_EQ(number(first(obj::serpent)[min_y]), 136);
        event_user(first(obj::serpent), kDie);
    }
}

TEST_F(Stage12Bosses, SerpentsBodyFollowsItsHeadRoundFourCornersAndAway) {
    for (const int turning : {0, 1}) {
        const Val head = begin(kSerpent);
        head[kind] = turning;
        step(126 + 13);  // down to the lower edge, and a little along it
        EXPECT_NEAR(number(head[x]), 160 + (turning ? -20.8 : 20.8), 0.01);
        const Self neck = first(obj::serpent_segment);
        EXPECT_NEAR(number(neck[y]), 183, 0.01);
        EXPECT_EQ(number(neck[image_angle]), 270);
        EXPECT_EQ(number(neck[unhit]), kShotsAbsorbed);

        step((turning ? 90 : 150) - 13 + 3 * 540 - 5);
        EXPECT_EQ(number(head[unhit]), kShotsHurt);
        step(20);
        EXPECT_EQ(number(head[unhit]), kShotsAbsorbed);
        EXPECT_EQ(number(head[x]), turning ? 16 : 400);
        step(195);
        EXPECT_EQ(instance_number(obj::o_enemy), 0);
        EXPECT_FALSE(instance_exists(obj::o_eft_explosion));

        event_user(spawn(kSerpent), kDie);
        EXPECT_EQ(instance_number(obj::o_enemy), 0);
        EXPECT_EQ(instance_number(obj::o_eft_explosion), 7);
    }
}

}  // namespace
}  // namespace game

// The bosses of stage 4: the idol and its arms.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Stage04Bosses = BossTest;

void unfold_arms(Self idol) {
    for (Self arm : with(idol, obj::idol_claw)) anim_switch(arm, kAppear);
}

const EnemyCase kIdol{obj::idol, {208, 40}, unfold_arms, 1};

INSTANTIATE_TEST_SUITE_P(Stage04Bosses, EveryEnemy, testing::Values(kIdol));

TEST_F(Stage04Bosses, HitPointsGrowWithThePlayers) {
    expect_hit_points({{obj::idol, 2400, 4800}, {obj::idol_claw, 850, 1700}});
}

TEST_F(Stage04Bosses, DeathsTakeTheirTimeAndReportAtTheirMoments) {
    expect_death({obj::idol, {208, 40}}, {.steps = 40, .reports_before = 1, .reports_in_all = 1});
}

TEST_F(Stage04Bosses, IdolsFansGrowDenserWithEachPhase) {
    const Val idol = begin({obj::idol, {208, 40}, [](Self body) { anim_switch(body, kIdle); }});
    auto shots = watch_shots(idol, 259);
    EXPECT_EQ(volleys(shots), Steps{174});
    expect_aims(shots, 174, {240, 270, 300}, 3);
    EXPECT_EQ(number(idol[unhit]), kShotsPass);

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
    EXPECT_EQ(number(idol[unhit]), kShotsHurt);

    // The pauses between the bombs: 400 steps, then 380, then 360.
    const auto bombs = only(obj::o_blt_e_floor_bomb, watch_shots(idol, 430));
    EXPECT_EQ(volleys(bombs), (Steps{780 - 718, 1140 - 718}));
}

TEST_F(Stage04Bosses, IdolDropsABombToEachSideAndTakesItsArmsAlong) {
    const Val idol = begin({obj::idol, {208, 40}, [](Self body) { anim_switch(body, kIdle); }});
    step(400);
    for (const int side : {0, 1}) {
        const Val bomb = instance_find(obj::o_blt_e_floor_bomb, side);
        EXPECT_EQ(number(bomb[xstart]), side == 0 ? 188 : 228);
    }
    // On the floor they run towards each other.
    step(80);
    EXPECT_GT(number(instance_find(obj::o_blt_e_floor_bomb, 0)[x]), 188);
    EXPECT_LT(number(instance_find(obj::o_blt_e_floor_bomb, 1)[x]), 228);
    event_user(idol, kDie);
    EXPECT_FALSE(instance_exists(obj::idol_claw) || instance_exists(obj::o_bullet_e));
}

TEST_F(Stage04Bosses, ArmWhirlsLungesAndUnfoldsAgain) {
    const Val arm = begin({obj::idol_claw, {208, 80}, [](Self claw) { claw[init](80, 0); }});
    const auto reach = [](Self part) { return number(point_distance(part[x], part[y], 208, 80)); };
    anim_switch(arm, kAppear);
    step(39);
    EXPECT_EQ(number(arm[unhit]), kShotsPass);
    step();
    EXPECT_EQ(number(arm[unhit]), kShotsHurt);
    step(100);
    // The claw drags the chain along.
    const Var heading{"tdir"};
    for (const int link : {4, 3}) {
        const Val leader = link == 4 ? arm : Val(arm[sub][link + 1]);
        EXPECT_NEAR(number(arm[sub][link][heading] - leader[heading]), 20, 1e-3);
    }
    EXPECT_EQ(volleys(watch_shots(arm, 579)), (Steps{69, 239, 409, 579}));
    EXPECT_NEAR(reach(arm), 160, 0.01);
    EXPECT_NEAR(number(point_direction(208, 80, arm[x], arm[y])), number(get_near_player_dir(208, 80)), 0.01);

    // The links stop where they belong, and do not drift on through the next whirl.
    ASSERT_TRUE(step_until([&] { return in_state(arm, kIdle); }, 132));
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

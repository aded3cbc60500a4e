// Stage 1: its script, and the ground that it relies on.
#include "game/objects/players/player.h"
#include "tests/game/bot/run.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

int attackers_from_behind() {
    int count = 0;
    for (Self enemy : with(global, obj::o_enemy)) {
        if (enemy[wake_side] == kLeftOfView && enemy[met] && in_view(enemy)) ++count;
    }
    return count;
}

TEST_F(StageTest, FirstStageHoldsItsPlayersWhileTheyDropIn) {
    start_stage(room::r_stage00);
    step_until([] { return instance_exists(obj::o_player); }, 110);
    step(29);
    EXPECT_TRUE(bool(controller()[lock]));
    step();
    EXPECT_FALSE(bool(controller()[lock]));
}

TEST_F(StageTest, FirstStageClimbsToTheCarrierOverUnbrokenGroundAndGathersNoMob) {
    bot::Run run(*this, {});
    while (phase() < 13) {
        bot::protect_players();
        run.step();
        if (phase() < 2) continue;
        ASSERT_TRUE(floor_below(cam_x() + 8, cam_y(), controller()[max_y])) << run.bot().describe();
        ASSERT_LE(attackers_from_behind(), 4) << run.bot().describe();
    }
    EXPECT_EQ(number(global[death][0]), 0);
    EXPECT_EQ(number(cam_y()), 0);
    EXPECT_EQ(number(controller()[boss_hp]), 4 * 700 + 1400);

    instance_destroy(obj::o_enemy);
    report();
    EXPECT_EQ(phase(), 14);
    report();
    expect_clear_after(150);
}

TEST_F(StageTest, TheCarriersArenaSheltersNoIdlePlayer) {
    for (const int at_x : {4490, 4596, 4672, 4704, 4780, 4886}) {
        start_stage(room::r_stage00);
        ASSERT_TRUE(step_until([&] { return phase() == 2; }, 400));
        controller()[game::step] = 12;
        controller()[min_x] = controller()[max_x];
        controller()[min_y] = 0;
        controller()[max_y] = 0;
        cam_set_pos(controller()[max_x], 0);
        const Self player = first(obj::o_player);
        player[x] = at_x;
        player[y] = 199;
        hit_points(player)[set](3);
        EXPECT_TRUE(step_until([&] { return hit_points(player)[get]() < 3; }, 60 * 60)) << at_x;
        EXPECT_EQ(number(player[x]), at_x);
    }
}

// The height at which players drop in lies inside the cliff here.
TEST_F(StageTest, ALeaderWhoDiesHighAboveHisPartnerGetsUpWhereHeLies) {
    start_stage(room::r_stage00, 2);
    ASSERT_TRUE(step_until([&] { return phase() == 2; }, 400));
    step(60);
    controller()[game::step] = 10;
    controller()[min_y] = 240;
    controller()[max_y] = 240;
    cam_set_pos(3743, 240);
    const Self leader = instance_find(obj::o_player, 0), partner = instance_find(obj::o_player, 1);
    for (const auto& [player, at] : {std::pair{leader, Point{4140, 295}}, {partner, {3751, 400}}}) {
        player[x] = at.x;
        player[y] = at.y;
        controller()[px][player[idx]] = at.x;
        controller()[py][player[idx]] = at.y;
    }
    ASSERT_TRUE(position_meeting(leader[x], controller()[get_born_pos](leader[x], 0)[1], obj::o_wall));

    global[hp][leader[idx]][set](0);
    anim_switch(leader, kDying);
    ASSERT_TRUE(step_until([&] { return global[hp][leader[idx]][get]() > 0; }, 600));
    EXPECT_EQ(string(leader[anim]), "stand");
    EXPECT_FALSE(position_meeting(leader[x], leader[y] - 4, obj::o_plat));
}

}  // namespace
}  // namespace game

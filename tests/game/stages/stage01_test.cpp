// Stage 1: its script, and the ground that it relies on.
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

TEST_F(StageTest, FirstStageClimbsToTheCarrierOverUnbrokenGround) {
    start_stage(room::r_stage00);
    step_until([] { return instance_exists(obj::o_player); }, 110);
    step(29);
    EXPECT_TRUE(bool(controller()[lock]));
    step();
    EXPECT_FALSE(bool(controller()[lock]));

    ASSERT_TRUE(run_until([&] {
        const Val born = controller()[get_born_pos](first(obj::o_player)[x], 0);
        if (phase() >= 2) {
            EXPECT_TRUE(floor_below(cam_x() + 8, cam_y(), controller()[max_y])) << number(cam_x());
            EXPECT_FALSE(position_meeting(born[0], born[1], obj::o_wall)) << number(born[0]);
        }
        return phase() == 13 || HasFailure();
    })) << number(first(obj::o_player)[x]);
    EXPECT_EQ(number(global[death][0]), 0);
    EXPECT_EQ(number(cam_y()), 0);
    EXPECT_EQ(number(controller()[boss_hp]), 4 * 700 + 1400);

    instance_destroy(obj::o_enemy);
    report();
    EXPECT_EQ(phase(), 14);
    report();
    expect_clear_after(150);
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

// Stage 10: its script, and the ground that it relies on.
#include "game/objects/enemies/states.h"
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

// Out of harm's way, and falling from there.
void hold_players_at(Point place) {
    for (Self player : with(global, obj::o_player)) {
        player[x] = place.x;
        player[y] = place.y;
        player[miss] = 1;
        anim_switch(player, kJump);
        player[yspd] = 0;
    }
}

// One player, who starts the fight.
void drop_into_lair(StageTest& test) {
    test.start_stage(room::r_stage09, 1, {obj::mother_lode, obj::mother_lode_lantern});
    test.controller()[game::step] = 4;
    test.controller()[max_y] = room_height() - kViewHeight;
    cam_set_pos(0, 4220);
    hold_players_at({120, 4400});
    test.controller()[py][0] = 4400;
    test.step(90);
    EXPECT_EQ(test.phase(), 5);
}

TEST_F(StageTest, TenthStageRebirthsLandOnGroundInView) {
    start_stage(room::r_stage09);
    const Stretch falling_into_lair{4248, 4351};  // no ledge holds the view there with the floor out of reach
    for (int view_top = 0; view_top <= room_height() - kViewHeight; view_top += 4) {
        if (falling_into_lair.contains(view_top)) continue;
        cam_set_pos(0, view_top);
        const Val place = controller()[get_born_pos](77, 0);
        EXPECT_TRUE(floor_below(place[0], place[1], view_top)) << view_top;
    }
}

TEST_F(StageTest, TenthStageBorerDescendsOnceAllAreOnTheLanding) {
    start_stage(room::r_stage09, 2);
    hold_players_at({260, 2559});
    instance_find(obj::o_player, 1)[y] = 2480;
    controller()[min_y] = 2400;
    cam_set_pos(0, 2400);
    step(30);
    EXPECT_EQ(phase(), 0);

    hold_players_at({260, 2559});
    ASSERT_TRUE(step_until([&] { return phase() == 2; }, 34));
    const auto steps_in = [&](int current) {
        int steps = 0;
        for (; phase() == current && steps < 6000; ++steps) {
            hold_players_at({208, cam_y() + 120});
            step();
        }
        return steps;
    };
    EXPECT_EQ(steps_in(2), 24);
    EXPECT_EQ(steps_in(3), 5280);
    EXPECT_EQ(number(first(obj::borer)[y]), 4048);
    EXPECT_EQ(number(first(obj::borer)[alarm][0]), -1);
}

TEST_F(StageTest, TenthStageLedgesAreThereInTimeToCatchAFallingPlayer) {
    drop_into_lair(*this);
    EXPECT_EQ(number(first(obj::o_player)[y]), 4559);
    EXPECT_EQ(number(controller()[boss_hp]), 2800);
    EXPECT_TRUE(in_state(first(obj::mother_lode_lantern), kShot));

    event_user(first(obj::mother_lode), kDie);
    EXPECT_EQ(phase(), 6);
    ASSERT_TRUE(step_until([&] { return phase() == 7; }, 128));
    expect_clear_after(150);
}

TEST_F(StageTest, TenthStageViewGoesWithWhoeverDropsIntoTheLairFirst) {
    start_stage(room::r_stage09, 2, {obj::mother_lode, obj::mother_lode_lantern});
    controller()[game::step] = 4;
    controller()[min_y] = 4048;
    controller()[max_y] = room_height() - kViewHeight;
    cam_set_pos(0, 4128);
    hold_players_at({208, 4240});
    for (int player : {0, 1}) controller()[py][player] = 4240;
    step(30);
    ASSERT_EQ(number(instance_find(obj::o_player, 1)[y]), 4263);
    instance_find(obj::o_player, 0)[y] = 4380;
    controller()[py][0] = 4380;
    for (int i = 0; i < 200; ++i) {
        const Num view_top = cam_y();
        step();
        EXPECT_LE(number(cam_y() - view_top), 8);
        for (Self player : with(global, obj::o_player)) EXPECT_GT(number(hit_points(player)[get]()), 0) << i;
    }
    EXPECT_EQ(phase(), 5);
    for (Self player : with(global, obj::o_player)) EXPECT_GT(number(player[y]), 4400);
}

TEST_F(StageTest, TenthStageLairSheltersNoIdlePlayer) {
    for (const Point& place : std::initializer_list<Point>{{8, 4591},
                                                           {208, 4591},
                                                           {408, 4591},
                                                           {52, 4559},
                                                           {160, 4559},
                                                           {256, 4559},
                                                           {8, 4511},
                                                           {48, 4511},
                                                           {400, 4511}}) {
        drop_into_lair(*this);
        first(obj::o_player)[miss] = 0;
        expect_idle_player_hit(place);
    }
}

}  // namespace
}  // namespace game

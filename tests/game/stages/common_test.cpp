// What all stage controllers do: the camera, the shake and the item carriers.
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

constexpr int kSecondLeft = 37, kSecondRight = 39;

// Positions are on the screen, after the move.
struct CameraCase {
    const char* what;
    std::vector<std::pair<int, int>> position_and_move;
    int camera_moves;
    bool upright = false;
};

TEST_F(StageTest, CameraFollowsWhoeverPushesAndLeavesNobodyBehind) {
    const CameraCase cases[] = {
        {"inside the dead zone", {{248, 2}}, 0},
        {"running on", {{260, 2}}, 2},
        {"running back", {{100, -3}}, -3},
        {"returning to the zone", {{300, -2}}, 0},
        {"catching up", {{288, 0}}, 4},
        {"catching up the last bit", {{166, 0}}, -2},
        {"two who stand", {{400, 0}, {380, 0}}, 0},
        {"the faster of two", {{300, 2}, {280, 3}}, 3},
        {"the faster of two, back", {{30, -2}, {80, -1}}, -2},
        {"held by the other", {{10, 0}, {300, 3}}, 2},
        {"the other is too near the edge", {{300, 3}, {2, 0}}, -6},
        {"held at the far edge", {{50, -3}, {407, 0}}, -1},
        {"apart: first on, then back", {{169, -1}, {300, 3}}, 2},
        {"climbing", {{90, -2}}, -2, true},
        {"catching up downwards", {{178, 0}}, 2, true},
        {"the upper one needs more room", {{34, 0}, {200, 3}}, 2, true},
        {"than the lower one", {{50, -3}, {231, 0}}, -1, true},
        {"one who stands above the view", {{3, 0}, {130, 0}}, -4, true},
        {"one who stands below it", {{100, 0}, {250, 0}}, 4, true},
        {"no room for both", {{3, 0}, {230, 0}}, 0, true},
    };
    for (const CameraCase& test : cases) {
        const int players = static_cast<int>(test.position_and_move.size());
        const bool upright = test.upright;
        start_stage(upright ? room::r_stage03 : room::r_stage01, players);
        cam_set_pos(upright ? 0 : 1000, upright ? 1000 : 0);
        for (int i = 0; i < players; ++i) {
            const Self player = instance_find(obj::o_player, i);
            const auto [position, move] = test.position_and_move[i];
            player[yoffset] = 16;
            player[upright ? y : x] = 1000 + position - (upright ? 16 : 0);
            controller()[upright ? py : px][player[idx]] = 1000 + position - move;
        }
        skl::test::call_on(controller().object(), "event_perform",
                           {skl::RValue(3.0), skl::RValue(2.0)});  // End Step
        EXPECT_EQ(number(upright ? cam_y() : cam_x()), 1000 + test.camera_moves) << test.what;
    }
}

// As after a fight, which holds the view.
TEST_F(StageTest, CameraGivesWayToWhomItsEdgeStopped) {
    for (const auto& [way, keys] : {std::pair{1, Keys{'D'}},
                                    {1, Keys{'D', kSecondRight}},
                                    {-1, Keys{'A'}},
                                    {-1, Keys{'A', kSecondLeft}}}) {
        enter_arena();
        const Self leader = add_player(obj::o_vosk, 208);
        add_player(obj::o_vosk, 208 + 92 * way);
        const auto room_ahead = [&] {
            const Num on_screen = leader[x] - cam_x();
            return number(way > 0 ? kViewWidth - on_screen : on_screen);
        };
        hold_view(0, 0);
        for (int frame = 0; frame < 240; ++frame) step_holding(keys);
        ASSERT_EQ(room_ahead(), 8);
        hold_view(-1000, 1000);
        for (int frame = 0; frame < 90; ++frame) {
            const Num before = cam_x();
            step_holding(keys);
            EXPECT_LE(number(abs(cam_x() - before)), 4);
        }
        EXPECT_GE(room_ahead(), 160);
    }
}

TEST_F(StageTest, NobodyIsShutInBetweenTheViewAndAWallThatHisPartnerHasPassed) {
    for (const int number_of_his : {0, 1}) {
        enter_arena();
        for (const int each : {0, 1}) add_player(obj::o_vosk, each == number_of_his ? 8 : 408);
        const Self left_behind = instance_find(obj::o_player, number_of_his);
        const auto hold = [&](int key, int frames) {
            for (int frame = 0; frame < frames; ++frame) step_holding({key});
            return number(left_behind[x]);
        };
        const int back = number_of_his ? kSecondLeft : 'A', on = number_of_his ? kSecondRight : 'D';
        hold_view(-1000, 1000);
        left_behind[image_xscale] = -1;
        hit_points(left_behind)[set](1);
        take_hit(left_behind);  // which throws him to the right
        step_holding({});
        ASSERT_TRUE(step_until([&] { return is_alive(left_behind); }, 200));
        EXPECT_EQ(hold(back, 240), 8) << "his way on is free";
        add_ground(obj::o_wall, 40, kFloorY - 80, 16, 80);
        hold(on, 60);
        hold_view(0, 1000);
        EXPECT_EQ(hold(back, 180), 8) << "the stage itself ends there";
        hold_view(-1000, 1000);
        EXPECT_EQ(hold(back, 120), 8);
        EXPECT_GT(hold(back, 1), 400);
        EXPECT_TRUE(is_protected(left_behind));
    }
}

// With just enough room for both, until the upper one jumps.
TEST_F(StageTest, CameraStaysCalmWhenTheUpperOfTwoJumps) {
    enter_arena();
    const Self upper = add_player(obj::o_vosk, 100);
    add_player(obj::o_vosk, 300);
    add_ground(obj::o_plat, 80, kFloorY - 192, 40, 8);
    upper[y] = kFloorY - 192 - 1;
    controller()[min_y] = -1000;
    step(60);
    int turns = 0;
    double way = 0, top = number(cam_y());
    press('K');
    for (int frame = 0; frame < 70; ++frame) {
        step();
        const double moved = number(cam_y()) - std::exchange(top, number(cam_y()));
        turns += moved * way < 0;
        if (moved != 0) way = moved;
    }
    EXPECT_LE(turns, 1);
}

TEST_F(StageTest, ShakeShowsAtABoundAndEndsWhereItBegan) {
    start_stage(room::r_stage01);
    controller()[set_quake](30);
    Num least = 0;
    for (int i = 0; i < 29; ++i) {
        if (i == 10) controller()[set_quake]();
        step();
        EXPECT_LE(number(abs(cam_x())), 4);
        least = min(least, cam_x());
    }
    EXPECT_LT(number(least), 0);
    step();
    EXPECT_FALSE(bool(controller()[quake]));
    EXPECT_EQ(number(cam_y()), 0);
}

TEST_F(StageTest, AShakingEdgePushesNobodyAlong) {
    enter_arena();
    const Self idle = add_player(obj::o_vosk, 12);
    add_player(obj::o_vosk, 408);
    hold_view(0, 1000);
    controller()[set_quake]();
    for (int frame = 0; frame < 120; ++frame) step_holding({kSecondRight});
    EXPECT_EQ(number(idle[x]), 12);
}

TEST_F(StageTest, CarriersComeInTurn) {
    start_stage(room::r_stage01);
    for (const int carrier :
         {obj::o_box_a, obj::o_box_b, obj::o_box_c, obj::o_box_d, obj::o_box_s, obj::o_box_a}) {
        instance_destroy(obj::o_box);
        controller()[create_box]();
        const Self box = first(obj::o_box);
        EXPECT_EQ(box[object_index].to_int(), carrier);
        EXPECT_TRUE(box[y] >= 104 && box[y] < 144);
    }
}

TEST_F(StageTest, BackdropLagsBehindTheCamera) {
    start_stage(room::r_stage01);
    ASSERT_TRUE(run_until([] { return cam_x() > 200; }));
    EXPECT_NEAR(number(layer_get_x(layer_get_id("sky"))), number(cam_x()), 0.01);
    EXPECT_NEAR(number(layer_get_x(layer_get_id("middle"))), number(cam_x() * 0.75), 0.01);
}

}  // namespace
}  // namespace game

// The stage controllers in their real rooms: the camera, the stage scripts, and the ground that they rely on.
#include "game/objects/stages/stage.h"
#include "tests/game/game_test.h"

namespace game {
namespace {

constexpr int kTab = 9;

class StageTest : public GameTest {
public:
    Self controller() { return first(obj::o_stage); }
    int phase() { return controller()[game::step].to_int(); }
    void report() { event_user(controller(), 0); }

    // With nobody in it but the players and the bosses.
    void start_stage(int room, int players = 1) {
        enter(room::r_spare);
        global[two] = players - 1;
        enter(room);
        instance_destroy(obj::o_mess);
        for (Self enemy : with(controller(), obj::o_enemy)) {
            if (!is_any_of(enemy[object_index], obj::o_enemy13, obj::o_enemy13a, obj::o_enemy14))
                instance_destroy(enemy);
        }
    }

    // Whether ground lies under this point and above the view's bottom.
    bool floor_below(Num at_x, Num from_y, Num view_top) {
        return bool(coll_rect(controller(), at_x - 2, from_y, at_x + 2, view_top + kViewHeight, obj::o_plat));
    }

    // Holds right, and jumps at walls and gaps.
    bool run_until(const std::function<bool()>& arrived) {
        press('D');
        const bool done = step_until(
            [&] {
                release('K');
                if (!instance_exists(obj::o_player)) return false;
                const Self player = first(obj::o_player);
                const Num ahead = player[x] + 8;
                const bool wall = position_meeting(ahead + 4, player[y] - 12, obj::o_wall);
                const bool gap = !coll_rect(player, ahead, player[y] - 8, ahead, room_height(), obj::o_plat);
                if ((wall || gap) && player[anim] == "walk") press('K');
                return arrived();
            },
            6000);
        release('D');
        release('K');
        return done;
    }

    void expect_clear_after(int silence) {
        const int clear_step = phase();
        step(silence - 1);
        EXPECT_FALSE(bool(controller()[lock]));
        step();
        EXPECT_TRUE(bool(controller()[lock]));
        EXPECT_FALSE(bool(global[play]));
        step(259);
        EXPECT_EQ(phase(), clear_step + 1);
        step(59);
        EXPECT_EQ(number(global[stage]), 0);
        step();
        EXPECT_EQ(number(global[stage]), 1);
        step();
        EXPECT_EQ(current_room(), room::r_select);
    }
};

// Positions are on the screen, after the move.
struct CameraCase {
    const char* what;
    std::vector<std::pair<int, int>> position_and_move;
    int camera_moves;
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
    };
    for (const CameraCase& test : cases) {
        const int players = static_cast<int>(test.position_and_move.size());
        start_stage(room::r_stage01, players);
        cam_set_pos(1000, 0);
        for (int i = 0; i < players; ++i) {
            const Self player = instance_find(obj::o_player, i);
            const auto [position, move] = test.position_and_move[i];
            player[x] = 1000 + position;
            controller()[px][player[idx]] = player[x] - move;
        }
        skl::test::call_on(controller().object(), "event_perform",
                           {skl::RValue(3.0), skl::RValue(2.0)});  // End Step
        EXPECT_EQ(number(cam_x()), 1000 + test.camera_moves) << test.what;
    }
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
    EXPECT_NEAR(number(layer_get_x(layer_get_id("near"))), number(cam_x() / 2), 0.01);
}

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
    anim_switch(leader, "die");
    ASSERT_TRUE(step_until([&] { return global[hp][leader[idx]][get]() > 0; }, 600));
    EXPECT_EQ(string(leader[anim]), "stand");
    EXPECT_FALSE(position_meeting(leader[x], leader[y] - 4, obj::o_plat));
}

TEST_F(StageTest, SecondStageScrollsIntoTheArenaAndKeepsASniperPosted) {
    start_stage(room::r_stage01);
    ASSERT_TRUE(run_until([&] { return phase() == 1; })) << number(first(obj::o_player)[x]);
    EXPECT_EQ(number(global[death][0]), 0);
    ASSERT_TRUE(step_until([&] { return phase() == 2; }, 100));
    EXPECT_EQ(number(cam_x()), 5728);
    EXPECT_EQ(instance_number(obj::o_enemy13), 6);

    event_user(first(obj::o_enemy15), 4);
    step(499);
    EXPECT_FALSE(instance_exists(obj::o_enemy15));
    step();
    EXPECT_TRUE(instance_exists(obj::o_enemy15));

    report();
    expect_clear_after(240);
}

TEST_F(StageTest, ThirdStageStopsTwiceAndHasTwoBosses) {
    start_stage(room::r_stage02);
    for (const auto& [stop, view] : {std::pair{1, 944}, std::pair{3, 3000}}) {
        ASSERT_TRUE(run_until([&, stop = stop] { return phase() == stop; }));
        step(100);
        EXPECT_EQ(number(cam_x()), view);
        report();
    }
    ASSERT_TRUE(run_until([&] { return phase() == 5; }));
    EXPECT_EQ(number(controller()[boss_hp]), 2000);
    report();
    instance_destroy(obj::o_enemy);
    ASSERT_TRUE(run_until([&] { return phase() == 7; }));
    EXPECT_TRUE(bool(controller()[quake]));
    ASSERT_TRUE(run_until([&] { return phase() == 9; })) << number(first(obj::o_player)[x]);
    EXPECT_FALSE(bool(controller()[quake]));
    EXPECT_EQ(number(global[death][0]), 0);

    step(24);
    EXPECT_EQ(phase(), 10);
    ASSERT_TRUE(step_until([&] { return phase() == 11; }, 200));
    EXPECT_EQ(number(controller()[boss_hp]), 2200);
    report();
    report();
    expect_clear_after(150);
}

// A report that came before the stop would be lost, and the view held there for ever.
TEST_F(StageTest, GatekeepersAreOutOfReachUntilTheViewStops) {
    enter(room::r_stage02);
    ASSERT_EQ(instance_number(obj::o_enemy19), 2);
    for (Self keeper : with(controller(), obj::o_enemy19)) {
        const bool second = keeper[x] > 2920;
        EXPECT_GT(number(keeper[bbox_left]), (second ? 2920 : 864) + kViewWidth);
        EXPECT_LT(number(keeper[x]), (second ? 3000 : 944) + kViewWidth);
    }
}

TEST_F(StageTest, TabSkipsToTheWalkerButNotBackToIt) {
    start_stage(room::r_stage02);
    tap(kTab);
    ASSERT_TRUE(run_until([&] { return phase() == 5; }));
    tap(kTab);
    step(5);
    EXPECT_EQ(instance_number(obj::o_enemy20), 1);
    report();
    tap(kTab);
    EXPECT_EQ(phase(), 6);
}

TEST_F(StageTest, RebirthIsOverFloorAndPrefersTheEarlierColumn) {
    for (const int room : {room::r_stage02, room::r_stage01}) {
        start_stage(room);
        for (int dead_x = 8; dead_x < room_width(); dead_x += 8) {
            cam_set_pos(clamp(dead_x - 208, 0, right_end()), cam_y());
            const Val born = controller()[get_born_pos](dead_x, 0);
            EXPECT_TRUE(floor_below(born[0], born[1], cam_y())) << dead_x;
        }
    }
    cam_set_pos(800, 0);
    EXPECT_EQ(controller()[get_born_pos](928, 0)[0], 864);
    cam_set_pos(833, 0);
    EXPECT_EQ(controller()[get_born_pos](928, 0)[0], 992);
}

TEST_F(StageTest, AnUnbuiltStageReturnsToTheTitle) {
    enter(room::r_kyr0a);
    EXPECT_TRUE(step_until([] { return current_room() == room::r_title; }, 400));
}

}  // namespace
}  // namespace game

// Stage 6: its script, and the ground that it relies on.
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

void arrive_at(int view) {
    first(obj::o_player)[x] = view + 260;
    first(obj::o_player)[y] = 183;
    first(obj::o_player)[hurt_tm] = 1'000'000;
    cam_set_pos(view, 0);
}

TEST_F(StageTest, SixthStageWallsOffTwoRamsAndEndsWithTheMirage) {
    start_stage(room::r_stage05);
    for (const auto& [view, wall_x] : {std::pair{3152, 3472}, {4204, 4520}}) {
        EXPECT_EQ(number(controller()[max_x]), view);
        arrive_at(view);
        step(2);
        EXPECT_EQ(number(controller()[min_x]), view);
        EXPECT_EQ(number(controller()[boss_hp]), 1400);
        ASSERT_EQ(instance_number(obj::o_wall_t), 1);
        EXPECT_EQ(number(first(obj::o_wall_t)[x]), wall_x);
        EXPECT_EQ(number(first(obj::o_wall_t)[bbox_top]), 0);
        EXPECT_GE(number(first(obj::o_wall_t)[bbox_bottom]), 183);

        event_user(first(obj::road_ram_gauge), kDie);
        step(80);
        const int between_fights = phase();
        report();
        EXPECT_EQ(phase(), between_fights);
    }
    EXPECT_FALSE(instance_exists(obj::o_wall_t));

    arrive_at(right_end().to_int());
    step(2);
    EXPECT_EQ(number(controller()[boss_hp]), 2500);
    const auto is_dark = [] { return bool(Val(skl::test::call("layer_get_visible", "stolen_sky"))); };
    EXPECT_TRUE(is_dark());
    event_user(first(obj::mirage), kDie);
    step(30);
    EXPECT_FALSE(is_dark()) << "the mirage has given the sun back";
    expect_clear_after(150 - 30);
}

TEST_F(StageTest, NowhereBeforeARamIsSafeForAPlayerWhoOnlyDucks) {
    constexpr int kPatience = 3000;  // where the shells land is left to chance
    start_stage(room::r_stage05);
    press('S');
    for (const int view : {3152, 4204}) {
        arrive_at(view);
        step(122);
        const Self player = first(obj::o_player);
        for (int across = 12; across < 300; across += 8) {
            player[x] = view + across;
            player[y] = 170;
            player[hurt_tm] = global[time] + 30;
            hit_points(player)[set](3);
            const Num unharmed = player[hurt_tm];
            EXPECT_TRUE(step_until([&] { return player[hurt_tm] != unharmed; }, kPatience)) << view + across;
        }
        event_user(first(obj::road_ram_gauge), kDie);
        player[hurt_tm] = 1'000'000;
        step(80);
    }
}

TEST_F(StageTest, SixthStageHasFirmGroundUnderEveryRebirth) {
    start_stage(room::r_stage05);
    for (const int passing : {obj::mined_bridge, obj::loose_block}) instance_destroy(passing);
    for (int dead_x = 8; dead_x < room_width(); dead_x += 4) {
        cam_set_pos(clamp(dead_x - 208, 0, right_end()), 0);
        const Val born = controller()[get_born_pos](dead_x, 300);
        EXPECT_TRUE(floor_below(born[0], born[1], 0)) << dead_x;
        EXPECT_TRUE(born[0] == dead_x || (dead_x >= 1904 && dead_x <= 2992)) << dead_x;
    }
}

TEST_F(StageTest, NoPlaceOnTheBeachIsSafeFromTheMirageForLong) {
    start_stage(room::r_stage05);
    set_drawing(false);
    for (int fight : {1, 3}) {
        controller()[game::step] = fight;
        report();
    }
    arrive_at(right_end().to_int());
    step(2);
    // Floor, also below the diving tower, and the roofs.
    for (const Point place :
         {Point{4968, 183}, {5172, 183}, {5368, 183}, {5024, 143}, {5172, 135}, {5312, 143}}) {
        expect_idle_player_hit(place);
    }
}

}  // namespace
}  // namespace game

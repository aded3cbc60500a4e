// Stage 1 of KYR world: its script, and the ground that it relies on.
#include "game/objects/enemies/states.h"
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

constexpr int kLastFreeView = 5088;
constexpr int kFade = 60;

TEST_F(StageTest, KyrMeadowsScrollOnToTheSundial) {
    start_stage(room::r_kyr0a, 1, {obj::sundial});
    const Self sundial = first(obj::sundial);
    const Self player = first(obj::o_player);
    player[x] = kLastFreeView + 260;
    player[y] = 191;
    player[hurt_tm] = 1'000'000;
    cam_set_pos(kLastFreeView, 0);
    step();
    EXPECT_EQ(phase(), 1);
    const Val outrun = create(kLastFreeView + 20, 100, obj::burr);
    const Val in_view_still = create(right_end() + 20, 100, obj::burr);

    const int run = ((right_end() - kLastFreeView) / 4).to_int();
    step(run - 1);
    EXPECT_EQ(number(cam_x()), number(right_end() - 4));
    EXPECT_TRUE(in_state(sundial, kWait));
    step();
    EXPECT_EQ(number(cam_x()), number(right_end()));
    EXPECT_EQ(phase(), 2);
    EXPECT_TRUE(in_state(sundial, kIdle));
    EXPECT_EQ(number(controller()[boss_hp]), 1500);
    EXPECT_FALSE(instance_exists(outrun));
    EXPECT_TRUE(instance_exists(in_view_still));

    event_user(sundial, kDie);
    EXPECT_EQ(phase(), 3);
    step(80);
    EXPECT_EQ(phase(), 4);
    step(60);
    EXPECT_TRUE(bool(controller()[lock]));
    step(kFade);
    step();
    EXPECT_EQ(current_room(), room::r_kyr0b);
}

TEST_F(StageTest, KyrMeadowsHaveFirmGroundUnderEveryRebirth) {
    start_stage(room::r_kyr0a);
    const std::pair<int, int> broken[] = {
        {1072, 1152}, {2080, 2256}, {2416, 3072}, {3360, 3456}, {3616, 3888}};
    for (int dead_x = 8; dead_x < room_width(); dead_x += 4) {
        const bool columns_apply = std::ranges::any_of(
            broken, [&](const auto& stretch) { return dead_x >= stretch.first && dead_x <= stretch.second; });
        for (const int ahead : {60, 208, 350}) {
            cam_set_pos(clamp(dead_x - ahead, 0, right_end()), 0);
            const Val born = controller()[get_born_pos](dead_x, 300);
            EXPECT_TRUE(floor_below(born[0], born[1], 0)) << dead_x;
            EXPECT_EQ(number(born[1]), 48);
            EXPECT_TRUE(columns_apply || born[0] == dead_x) << dead_x;
        }
    }
}

TEST_F(StageTest, KyrMeadowsHaveTwoBackdropsThatLagBehind) {
    start_stage(room::r_kyr0a);
    first(obj::o_player)[x] = 1700;
    cam_set_pos(1500, 0);
    step();
    EXPECT_EQ(number(cam_x()), 1500);
    EXPECT_NEAR(number(layer_get_x(layer_get_id("bg00"))), 1410, 0.01);
    EXPECT_NEAR(number(layer_get_x(layer_get_id("bg04"))), 900, 0.01);
}

TEST_F(StageTest, KyrMeadowsTakeTheFirstOfTheNearestColumnsWellInView) {
    start_stage(room::r_kyr0a);
    const struct {
        int view, dead_x, born_x;
    } cases[] = {{1000, 1100, 1072}, {1000, 1112, 1072},  // as far from 1152
                 {1040, 1075, 1072}, {1041, 1075, 1152},  // 32 pixels inside the view are just enough
                 {768, 1150, 1152},  {767, 1150, 1072},  {1300, 1100, 1100}, {1000, 1500, 1500}};
    for (const auto& [view, dead_x, born_x] : cases) {
        cam_set_pos(view, 0);
        EXPECT_EQ(number(controller()[get_born_pos](dead_x, 300)[0]), born_x) << view << ' ' << dead_x;
    }
}

TEST_F(StageTest, NobodyCanWaitOutTheSundialOrTheSamara) {
    constexpr int kPatience = 4000;
    const auto find_safe_spots = [&](const std::vector<Point>& spots) {
        const Self player = first(obj::o_player);
        for (const Point& spot : spots) {
            hit_points(player)[set](3);
            player[hurt_tm] = 0;
            const bool hit = step_until(
                [&] {
                    player[x] = spot.x;
                    player[y] = spot.y - 1;
                    return player[hurt_tm] != 0;
                },
                kPatience);
            EXPECT_TRUE(hit) << number(spot.x) << ", " << number(spot.y);
            step(5);
        }
    };
    start_stage(room::r_kyr0a, 1, {obj::sundial});
    cam_set_pos(kLastFreeView, 0);
    first(obj::o_player)[x] = kLastFreeView + 260;
    ASSERT_TRUE(step_until([&] { return phase() == 2; }, 300));
    set_drawing(false);
    std::vector<Point> spots{{5512, 152}, {5564, 152}, {5596, 112}, {5652, 112},
                             {5676, 72},  {5740, 72},  {5910, 192}};
    for (int at_x = 5512; at_x < 5912; at_x += 16) spots.push_back({at_x, 192});
    find_safe_spots(spots);

    start_stage(room::r_kyr0b, 1, {obj::samara, obj::samara_body});
    set_drawing(false);
    spots = {{28, 136}, {84, 136}, {124, 176}, {196, 176}};
    for (int at_x = 8; at_x < 408; at_x += 16) {
        if (at_x < 112 || at_x > 208) spots.push_back({at_x, 192});
    }
    find_safe_spots(spots);
}

TEST_F(StageTest, KyrMeadowsEndWithTheSamara) {
    start_stage(room::r_kyr0b, 2, {obj::samara, obj::samara_body});
    EXPECT_EQ(number(controller()[boss_hp]), 5000);
    event_user(first(obj::samara), kDie);
    EXPECT_EQ(phase(), 1);
    step(160);
    expect_clear_after(150);
}

}  // namespace
}  // namespace game

// Stage 3: its script, and the ground that it relies on.
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

constexpr int kTab = 9;

class FoundryTest : public StageTest {
public:
    Self player() { return first(obj::o_player); }

    // Carries the player to the right, above all ground. The trials show that it can be done on foot.
    bool fly_until(const std::function<bool()>& arrived) {
        return step_until(
            [&] {
                player()[x] += 4;
                player()[y] = 100;
                player()[yspd] = 0;
                return arrived();
            },
            2000);
    }

    bool fly_to_phase(int wanted) {
        return fly_until([&] { return phase() == wanted; });
    }

    void skip_to_walker() {
        start_stage(room::r_stage02);
        set_drawing(false);
        tap(kTab);
        ASSERT_TRUE(fly_to_phase(5));
    }
};

TEST_F(FoundryTest, ItStopsTwiceAndHasTwoBosses) {
    start_stage(room::r_stage02);
    for (const auto& [stop, view] : {std::pair{1, 944}, std::pair{3, 3000}}) {
        ASSERT_TRUE(fly_to_phase(stop));
        step(100);
        EXPECT_EQ(number(cam_x()), view);
        report();
    }
    ASSERT_TRUE(fly_to_phase(5));
    EXPECT_EQ(number(controller()[boss_hp]), 2000);
    report();
    instance_destroy(obj::o_enemy);
    ASSERT_TRUE(fly_to_phase(7));
    EXPECT_TRUE(bool(controller()[quake]));
    ASSERT_TRUE(fly_to_phase(9));
    EXPECT_FALSE(bool(controller()[quake]));

    step(24);
    EXPECT_EQ(phase(), 10);
    ASSERT_TRUE(step_until([&] { return phase() == 11; }, 200));
    EXPECT_EQ(number(controller()[boss_hp]), 2200);
    report();
    report();
    expect_clear_after(150);
}

// A report that came before the stop would be lost, and the view held there for ever.
TEST_F(FoundryTest, GatekeepersAreOutOfReachUntilTheViewStops) {
    enter(room::r_stage02);
    ASSERT_EQ(instance_number(obj::gatekeeper), 2);
    for (Self keeper : with(controller(), obj::gatekeeper)) {
        const bool second = keeper[x] > 2920;
        EXPECT_GT(number(keeper[bbox_left]), (second ? 2920 : 864) + kViewWidth);
        EXPECT_LT(number(keeper[x]), (second ? 3000 : 944) + kViewWidth);
    }
}

TEST_F(FoundryTest, TheStopsPushNobodyIntoAWall) {
    start_stage(room::r_stage02);
    const auto floor_at = [&](int at_x) {
        int at_y = 112;
        while (at_y < room_height() && !position_meeting(at_x, at_y, obj::o_wall)) ++at_y;
        return at_y;
    };
    for (const int stop : {864, 2920}) {
        for (int at_x = stop; at_x < stop + 96; at_x += 8)
            EXPECT_LE(floor_at(at_x), floor_at(at_x + 8)) << at_x;
    }
}

TEST_F(FoundryTest, TabSkipsToTheWalkerButNotBackToIt) {
    skip_to_walker();
    tap(kTab);
    step(5);
    EXPECT_EQ(instance_number(obj::walking_platform), 1);
    report();
    tap(kTab);
    EXPECT_EQ(phase(), 6);
}

// A slab that stopped just short of the line of removal would be unseen ground below the view.
TEST_F(FoundryTest, TheCollapseLeavesPitsBetweenTheRebirthColumns) {
    constexpr int kSlabWidth = 32, kHalfStance = 6, kFirstColumn = 4112, kLastColumn = 6128;
    skip_to_walker();
    const auto is_ground = [&](Num at_x) {
        return bool(coll_rect(controller(), at_x, 208, at_x, room_height() + 48, obj::o_plat));
    };
    for (int at_x = kFirstColumn; at_x <= kLastColumn; ++at_x) ASSERT_TRUE(is_ground(at_x)) << at_x;
    for (Self piece : with(controller(), obj::sinking_floor))
        EXPECT_EQ(bool(piece[image_index] == 2), bool(piece[ty] == 88)) << "cracks at " << number(piece[x]);

    report();
    instance_destroy(obj::o_enemy);
    ASSERT_TRUE(fly_to_phase(9));
    step(80);
    std::vector<int> pits;
    for (int at_x = kFirstColumn; at_x <= kLastColumn; ++at_x) {
        if (is_ground(at_x)) continue;
        if (is_ground(at_x - 1)) pits.push_back(0);
        ++pits.back();
    }
    EXPECT_EQ(pits, std::vector<int>(24, kSlabWidth));
    for (int column = 0; column < array_length(controller()[born_x]); ++column) {
        const Num at_x = controller()[born_x][column];
        EXPECT_TRUE(is_ground(at_x - kHalfStance) && is_ground(at_x + kHalfStance)) << number(at_x);
    }
}

TEST_F(FoundryTest, TheFurnaceReachesUnderTheAwnings) {
    constexpr int kToFurnace = 8;
    start_stage(room::r_stage02);
    set_drawing(false);
    controller()[game::step] = kToFurnace;
    controller()[min_x] = right_end();
    cam_set_pos(right_end(), 48);
    ASSERT_TRUE(step_until([&] { return phase() == kToFurnace + 3; }, 400));
    for (const int at_x : {6184, 6232, 6384, 6536, 6584}) expect_idle_player_hit({at_x, 215});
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

}  // namespace
}  // namespace game

// Stage 2 of KYR world: its script, and the ground that it relies on.
#include "game/objects/enemies/states.h"
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

constexpr int kDeathSteps = 80;  // of each boss in the first room
constexpr int kStepsOfView = 4;

void hold_players_at(Num at_x, Num at_y) {
    for (Self player : with(global, obj::o_player)) {
        player[x] = at_x;
        player[y] = at_y;
        player[hurt_tm] = 1'000'000;
    }
}

TEST_F(StageTest, KyrTowerOpensItsShaftOnceAllAreInside) {
    start_stage(room::r_kyr1a, 2);
    cam_set_pos(1500, 0);
    hold_players_at(1740, 207);
    instance_find(obj::o_player, 1)[x] = 1727;
    step();
    EXPECT_EQ(phase(), 0);
    instance_find(obj::o_player, 1)[x] = 1728;
    step();
    EXPECT_EQ(phase(), 1);
    ASSERT_TRUE(step_until([&] { return phase() == 2; }, 35));
    EXPECT_EQ(number(cam_x()), 1632);

    hold_players_at(1700, 860);
    cam_set_pos(1632, 660);
    step();
    EXPECT_EQ(phase(), 3);
    ASSERT_TRUE(step_until([&] { return phase() == 4; }, 16));
    EXPECT_EQ(number(cam_y()), 720);
}

TEST_F(StageTest, KyrTowerHasABossAndALiftOnEachFloor) {
    const struct {
        int phase, view_top, last_free_view, boss_view, boss, hit_points, lift_x, floor_y;
        State state;
    } floors[] = {{4, 720, 2176, 2304, obj::sundial, 1500, 2424, 895, kIdle},
                  {11, 480, 3056, 3168, obj::wader, 1600, 3288, 655, kWalk},
                  {18, 240, 4736, 4800, obj::prism, 1800, 0, 447, kWalk}};
    start_stage(room::r_kyr1a, 1, {obj::sundial, obj::wader, obj::prism});
    controller()[game::step] = floors[0].phase;
    controller()[max_x] = floors[0].last_free_view;
    controller()[min_y] = floors[0].view_top;
    controller()[max_y] = floors[0].view_top;
    for (const auto& floor : floors) {
        SCOPED_TRACE(floor.phase);
        ASSERT_EQ(phase(), floor.phase);
        hold_players_at(floor.last_free_view + 250, floor.floor_y);
        cam_set_pos(floor.last_free_view, floor.view_top);
        step();
        EXPECT_EQ(phase(), floor.phase + 1);
        const Self boss = first(floor.boss);
        step((floor.boss_view - floor.last_free_view) / kStepsOfView - 1);
        EXPECT_TRUE(in_state(boss, kWait));
        step();
        EXPECT_EQ(phase(), floor.phase + 2);
        EXPECT_TRUE(in_state(boss, floor.state));
        EXPECT_EQ(number(controller()[boss_hp]), floor.hit_points);

        event_user(boss, kDie);
        EXPECT_EQ(phase(), floor.phase + 3);
        step(kDeathSteps);
        EXPECT_EQ(phase(), floor.phase + 4);
        if (floor.lift_x == 0) break;

        ASSERT_TRUE(step_until([] { return instance_exists(obj::rising_lift); }, 97));
        hold_players_at(floor.lift_x, floor.view_top + 159);
        ASSERT_TRUE(step_until([&] { return phase() == floor.phase + 5; }, 3));
        EXPECT_TRUE(bool(controller()[lock]));
        ASSERT_TRUE(step_until([&] { return phase() == floor.phase + 6; }, 96));
        EXPECT_FALSE(bool(controller()[lock]));
        EXPECT_EQ(number(first(obj::o_player)[y]), floor.view_top - 33);
        ASSERT_TRUE(step_until([&] { return phase() == floor.phase + 7; }, 60));
        instance_destroy(obj::rising_lift);
    }
    step(60);
    EXPECT_TRUE(bool(controller()[lock]));
    step(61);
    EXPECT_EQ(current_room(), room::r_kyr1b);
}

TEST_F(StageTest, KyrTowerHasFirmGroundUnderEveryRebirth) {
    start_stage(room::r_kyr1a);
    const auto expect_ground = [&](Num dead_x) {
        const Val born = controller()[get_born_pos](dead_x, 0);
        EXPECT_TRUE(floor_below(born[0], born[1], cam_y())) << number(dead_x) << ", " << number(cam_y());
        // A leap begins 16 pixels higher.
        EXPECT_FALSE(
            bool(coll_rect(controller(), born[0] - 6, born[1] - 31, born[0] + 6, born[1] - 17, obj::o_wall)))
            << number(born[0]) << ", " << number(born[1]);
    };
    for (int view_top = 0; view_top <= 720; view_top += 4) {
        cam_set_pos(1632, view_top);
        expect_ground(1800);
    }
    const struct {
        int view_top, from, to;
    } floors[] = {{0, 0, 2048}, {720, 2048, 2720}, {480, 2304, 3584}, {240, 3168, 5216}};
    for (const auto& floor : floors) {
        for (int dead_x = floor.from + 8; dead_x < floor.to; dead_x += 4) {
            cam_set_pos(clamp(dead_x - 200, floor.from, floor.to - kViewWidth), floor.view_top);
            const bool lift_shaft = abs(dead_x - 2424) < 36 || abs(dead_x - 3288) < 36;
            if (!lift_shaft) expect_ground(dead_x);
        }
    }
}

TEST_F(StageTest, KyrTowerBellsFallUntilSomethingCatchesThem) {
    start_stage(room::r_kyr1a);
    int bells = 0;
    for (Self bell : with(controller(), obj::hanging_block)) {
        const Num drop = bell[y];
        for (int height = 1; height < 24; ++height)
            ASSERT_FALSE(place_meeting(bell, bell[x], drop + height, obj::o_plat));
        EXPECT_TRUE(floor_below(bell[x], drop, drop)) << number(bell[x]);
        ++bells;
    }
    EXPECT_GE(bells, 10);
}

TEST_F(StageTest, KyrTowerArenasShelterNoIdlePlayer) {
    struct Spot {
        int at_x, ground;
    };
    const struct {
        int room, phase, view_x, view_top;
        std::set<int> kept;
        std::vector<Spot> spots;
    } arenas[] = {{room::r_kyr1a,
                   12,
                   3168,
                   480,
                   {obj::wader},
                   {{3176, 656}, {3260, 656}, {3400, 656}, {3576, 656}, {3424, 608}}},
                  {room::r_kyr1a,
                   19,
                   4800,
                   240,
                   {obj::prism},
                   {{4808, 448}, {4900, 448}, {5100, 448}, {5208, 448}, {5008, 352}}},
                  {room::r_kyr1b,
                   0,
                   0,
                   0,
                   {obj::mill, obj::mill_armour, obj::mill_arm},
                   {{8, 192}, {60, 192}, {130, 192}, {300, 192}, {408, 192}, {20, 144}, {108, 144}}}};
    for (const auto& arena : arenas) {
        for (const auto [at_x, ground] : arena.spots) {
            start_stage(arena.room, 1, arena.kept);
            controller()[game::step] = arena.phase;
            if (arena.phase > 0) {
                controller()[min_x] = arena.view_x;
                controller()[min_y] = arena.view_top;
                controller()[max_y] = arena.view_top;
                cam_set_pos(arena.view_x, arena.view_top);
            }
            const Self player = first(obj::o_player);
            player[x] = at_x;
            player[y] = ground - 1;
            hit_points(player)[set](3);
            EXPECT_TRUE(step_until([&] { return hit_points(player)[get]() < 3; }, 60 * 60))
                << at_x << ", " << ground;
            EXPECT_EQ(number(player[x]), at_x);
        }
    }
}

TEST_F(StageTest, KyrTowerClawPassesOverWhoeverDucks) {
    const struct {
        int ground;
        bool ducks, hurts;
    } cases[] = {{192, false, true}, {192, true, false}, {144, false, true}};
    for (const auto& strike : cases) {
        start_stage(room::r_kyr1b, 1, {obj::mill_arm});
        controller()[game::step] = 1;
        const Self player = first(obj::o_player), claw = first(obj::mill_arm);
        player[x] = 100;
        player[y] = strike.ground - 1;
        claw[x] = 300;
        if (strike.ducks) press('S');
        step(30);
        hit_points(player)[set](3);
        anim_switch(claw, kReady);
        step(64);
        release('S');
        EXPECT_EQ(hit_points(player)[get]() < 3, strike.hurts) << strike.ground << ", " << strike.ducks;
    }
}

TEST_F(StageTest, KyrTowerEndsWithTheMill) {
    start_stage(room::r_kyr1b, 2, {obj::mill, obj::mill_armour, obj::mill_arm});
    EXPECT_EQ(number(controller()[boss_hp]), 5200);
    event_user(first(obj::mill), kDie);
    EXPECT_EQ(phase(), 1);
    step(160);
    expect_clear_after(150);
}

}  // namespace
}  // namespace game

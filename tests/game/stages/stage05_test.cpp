// Stage 5: its script, and the ground that it relies on.
#include "game/objects/enemies/states.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

constexpr int kForever = 1'000'000;

class ClockTower : public StageTest {
public:
    void put_player(Self player, Num at_x, Num at_y) {
        player[x] = at_x;
        player[y] = at_y;
        controller()[px][player[idx]] = at_x;
        controller()[py][player[idx]] = at_y;
        player[hurt_tm] = kForever;
    }

    int shoot_out_open_jewels() {
        int jewels = 0;
        for (Self jewel : with(global, obj::lift_jewel)) {
            if (!jewel[met]) continue;
            EXPECT_TRUE(in_view(jewel, 16));
            event_user(jewel, kDie);
            ++jewels;
        }
        return jewels;
    }

    void kill_all(int object) {
        for (Self enemy : with(global, object)) event_user(enemy, kDie);
    }
};

TEST_F(ClockTower, TheLiftsCarryAPlayerFromFightToFight) {
    start_stage(room::r_stage04, 1,
                {obj::lift_gargoyle, obj::lift_jewel, obj::carillon, obj::brass_bell, obj::iron_bell});
    set_drawing(false);
    step(60);
    const Self player = first(obj::o_player);
    put_player(player, 1488, 3543);
    cam_set_pos(1280, cam_y());
    steps_until_phase(2);
    cam_set_pos(1280, 2380);
    put_player(player, 1488, 2479);
    steps_until_phase(4);
    EXPECT_EQ(steps_until_phase(5), 1080);
    EXPECT_NEAR(number(player[y]), 2047, 0.5);

    cam_set_pos(1280, 1660);
    put_player(player, 1488, 1759);
    steps_until_phase(7);
    EXPECT_EQ(steps_until_phase(9), 880 + 28);
    EXPECT_EQ(shoot_out_open_jewels(), 7);
    EXPECT_EQ(number(controller()[boss_hp]), 600);
    kill_all(obj::cuckoo);
    EXPECT_EQ(steps_until_phase(15), 60 + 27 + 2180 + 28);

    step(541);
    EXPECT_EQ(instance_number(obj::jack), 2);
    EXPECT_EQ(shoot_out_open_jewels(), 3);
    EXPECT_EQ(number(controller()[boss_hp]), 720);
    kill_all(obj::hourglass);
    EXPECT_FALSE(instance_exists(obj::o_mess) || instance_exists(obj::lift_gargoyle));
    EXPECT_EQ(steps_until_phase(21), 60 + 27 + 840 + 16);
    EXPECT_NEAR(number(player[y]), 199, 0.5);
    EXPECT_EQ(number(global[death][0]), 0);
    EXPECT_EQ(number(controller()[boss_hp]), 1700 + 11 * 300);

    kill_all(obj::carillon);
    EXPECT_EQ(steps_until_phase(23), 160);
    expect_clear_after(150);
}

// They are the floors of the arenas.
TEST_F(ClockTower, NobodyDropsThroughALift) {
    start_stage(room::r_stage04);
    set_drawing(false);
    step(60);
    const Self player = first(obj::o_player);
    put_player(player, 1488, 2470);
    controller()[min_x] = 1280;
    controller()[min_y] = 2312;
    cam_set_pos(1280, 2312);
    step(20);
    for (const Keys& keys : {Keys{'S'}, Keys{'S', 'K'}, Keys{}}) {
        for (int frame = 0; frame < 60; ++frame) step_holding(keys);
    }
    EXPECT_NEAR(number(player[y]), number(controller()[plat][y]), 2);
}

TEST_F(ClockTower, NoLiftTakesUpWhoeverStandsOnALedgeBelowIt) {
    constexpr int kReach = 96, kSecondClimb = 5;
    start_stage(room::r_stage04);
    set_drawing(false);
    step(60);
    const Self player = first(obj::o_player);
    controller()[min_x] = 1280;
    controller()[game::step] = kSecondClimb;
    int ledges = 0;
    for (const int lift : {2480, 1760}) {
        controller()[min_y] = lift - 168;
        cam_set_pos(1280, lift - 168);
        for (int top = lift + 24; top <= lift + kReach; top += 8) {
            for (int at_x = 1292; at_x < 1696; at_x += 8) {
                if (!position_meeting(at_x, top, obj::o_plat) || position_meeting(at_x, top - 1, obj::o_plat))
                    continue;
                ++ledges;
                put_player(player, at_x, top - 1);
                anim_switch_force(player, kStand);
                step(2);
                ASSERT_NEAR(number(player[y]), top - 1, 1) << at_x;
            }
        }
    }
    EXPECT_GT(ledges, 0);
}

TEST_F(ClockTower, TheCarillonReachesUnderTheRoofs) {
    constexpr int kToBelfry = 20;
    const Var second_lift{"plat2"};
    for (const int at_x : {1288, 1388, 1488, 1588, 1688}) {
        start_stage(room::r_stage04, 1, {obj::carillon, obj::brass_bell, obj::iron_bell});
        set_drawing(false);
        controller()[second_lift][y] = 200;
        put_player(first(obj::o_player), 1488, 199);
        controller()[min_x] = 1280;
        controller()[max_x] = 1280;
        controller()[min_y] = 32;
        controller()[game::step] = kToBelfry;
        cam_set_pos(1280, 32);
        ASSERT_TRUE(step_until([&] { return phase() == kToBelfry + 1; }, 100));
        expect_idle_player_hit({at_x, 199});
    }
}

TEST_F(ClockTower, TheTowerWaitsForBothPlayers) {
    start_stage(room::r_stage04, 2);
    cam_set_pos(1100, cam_y());
    put_player(instance_find(obj::o_player, 0), 1400, 3543);
    put_player(instance_find(obj::o_player, 1), 1359, 3543);
    step(5);
    EXPECT_EQ(phase(), 0);
    put_player(instance_find(obj::o_player, 1), 1360, 3543);
    steps_until_phase(2);
    step();
    EXPECT_EQ(number(cam_x()), 1280);
}

TEST_F(ClockTower, EveryViewOfTheClimbsHasGroundUnderTheRebirthPoint) {
    start_stage(room::r_stage04);
    for (const Stretch climb : {Stretch{2312, 3344}, Stretch{1592, 1880}}) {
        controller()[plat][y] = climb.from == 2312 ? 2480 : 2048;
        for (int top = climb.from; top <= climb.to; top += 8) {
            cam_set_pos(1280, top);
            const Val born = controller()[get_born_pos](0, 0);
            EXPECT_TRUE(floor_below(born[0], born[1], top - 16)) << top;
            EXPECT_FALSE(position_meeting(born[0], born[1], obj::o_wall)) << top;
        }
    }
}

}  // namespace
}  // namespace game

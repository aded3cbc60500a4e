// Stage 2: its script, and the arena at the gate.
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

class GateTest : public StageTest {
public:
    static constexpr int kGrating = 6000;

    Self player() { return first(obj::o_player); }

    void put_player(Point at) {
        player()[x] = at.x;
        player()[y] = at.y;
        controller()[px][0] = at.x;
    }

    void start_fight() {
        start_stage(room::r_stage01, 1, {obj::gate_mortar, obj::hooded_gate_mortar, obj::gate_core});
        set_drawing(false);
        cam_set_pos(5616, 0);
        put_player({5839, 199});
        step(5);
        EXPECT_EQ(phase(), 0);
        put_player({5840, 199});
        step(70);
        EXPECT_EQ(phase(), 1);
        step(2);
        EXPECT_EQ(phase(), 2);
    }
};

TEST_F(GateTest, TheViewScrollsIntoTheArenaAndASniperStaysPosted) {
    start_fight();
    EXPECT_EQ(number(cam_x()), 5728);
    EXPECT_EQ(instance_number(obj::gate_mortar), 6);

    event_user(first(obj::hidden_spread_gunman), kDie);
    step(499);
    EXPECT_FALSE(instance_exists(obj::hidden_spread_gunman));
    step();
    EXPECT_TRUE(instance_exists(obj::hidden_spread_gunman));

    report();
    expect_clear_after(240);
}

TEST_F(GateTest, NobodyWalksJumpsOrIsRebornIntoTheJaws) {
    start_fight();
    // From the floor, from the high ledge, and from the height of a rebirth right at the grating.
    for (const Point from : {Point{5960, 199}, Point{5948, 103}, Point{kGrating - 7, 40}}) {
        put_player(from);
        for (int frame = 0; frame < 200; ++frame) {
            hit_points(player())[set](3);
            step_holding(frame % 2 == 0 ? Keys{'D'} : Keys{'D', 'K'});
            ASSERT_LT(number(player()[x]), kGrating) << number(from.y);
        }
        EXPECT_GT(number(player()[x]), kGrating - 8) << number(from.y);
    }
}

TEST_F(GateTest, TheWayInIsOpenOnceTheGateHasFallen) {
    start_fight();
    event_user(first(obj::gate_core), kDie);
    put_player({5960, 199});
    for (int frame = 0; frame < 100; ++frame) step_holding({'D'});
    EXPECT_GT(number(player()[x]), kGrating + 8);
}

TEST_F(GateTest, NoSpotSheltersAnIdlePlayer) {
    const Point spots[] = {{5736, 199}, {5832, 199}, {5920, 199}, {5993, 199}, {5832, 151}, {5950, 103}};
    for (const bool open : {false, true}) {
        for (const Point spot : spots) {
            start_fight();
            put_player(spot);
            hit_points(player())[set](3);
            for (Self mortar : with(controller(), obj::gate_mortar)) {
                if (open) event_user(mortar, kDie);
            }
            EXPECT_TRUE(step_until([&] { return hit_points(player())[get]() < 3; }, 1200))
                << number(spot.x) << "," << number(spot.y) << (open ? " open" : " shut");
        }
    }
}

}  // namespace
}  // namespace game

// Stage 11: its script, its eggs, and the ground that it relies on.
#include "game/objects/enemies/states.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

class EleventhStage : public StageTest {
public:
    void start(int players = 1) {
        start_stage(room::r_stage10, players,
                    {obj::lamprey, obj::spore_gland, obj::spitting_gland, obj::brood_queen});
        set_drawing(false);
    }

    // The view starts from an odd place, which must not show in where it ends.
    void walk_into_fight(int trigger_x) {
        const int before = phase();
        cam_set_pos(trigger_x - 231, 0);
        for (Self player : with(global, obj::o_player)) {
            player[x] = trigger_x - player[idx];
            player[y] = 150;
            player[hurt_tm] = 1'000'000;
        }
        if (global[two]) {
            step();
            EXPECT_EQ(phase(), before);
            for (Self player : with(global, obj::o_player)) player[x] = trigger_x;
        }
        EXPECT_TRUE(step_until([&] { return phase() == before + 2; }, 200));
    }

    void pass_gates() {
        for (const auto& [trigger_x, view] : {std::pair{544, 488}, {2464, 2408}}) {
            walk_into_fight(trigger_x);
            EXPECT_EQ(number(cam_x()), view);
            const Val lamprey = instance_nearest(view, 0, obj::lamprey);
            EXPECT_TRUE(in_state(lamprey, kIdle));
            EXPECT_EQ(number(controller()[boss_hp]), number(lamprey[hp]));
            event_user(lamprey, kDie);
            step(80);
            EXPECT_EQ(instance_number(obj::o_wall_gate), instance_number(obj::lamprey));
        }
    }

    // The columns of the eggs that are open, on the floor or on the ceiling.
    std::vector<int> open_eggs(int upright) {
        std::vector<int> columns;
        for (Self egg : with(global, obj::brood_egg)) {
            if (egg[image_index] > 0 && egg[image_yscale] == upright)
                columns.push_back((egg[x].to_int() - 4256) / 32);
        }
        return columns;
    }
};

TEST_F(EleventhStage, WaitsForBothPlayersAtEachFightAndEndsWithTheQueen) {
    start(2);
    pass_gates();
    walk_into_fight(4320);
    EXPECT_EQ(number(cam_x()), 4240);
    EXPECT_EQ(number(controller()[boss_hp]), 12000);
    EXPECT_TRUE(in_state(first(obj::spitting_gland), kIdle));
    event_user(first(obj::brood_queen), kDie);
    step(128);
    expect_clear_after(150);
}

TEST_F(EleventhStage, OpensEveryEggOnceInEachShuffledRound) {
    start();
    pass_gates();
    walk_into_fight(4320);
    step(239);
    std::set<std::vector<int>> orders{{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}};
    for (int round = 0; round < 2; ++round) {
        std::vector<int> floor_order, ceiling_order;
        for (int turn = 0; turn < 12; ++turn) {
            ASSERT_TRUE(open_eggs(1).empty());
            step();
            floor_order.push_back(open_eggs(1).at(0));
            ceiling_order.push_back(open_eggs(-1).at(0));
            step(359);
            EXPECT_TRUE(instance_exists(obj::ceiling_nurse));
        }
        for (const auto& order : {floor_order, ceiling_order}) {
            EXPECT_TRUE(std::ranges::is_permutation(order, *orders.begin()));
            EXPECT_TRUE(orders.insert(order).second);
        }
    }
}

TEST_F(EleventhStage, BasicGunFromTheShelfOutpacesTheQueensHealing) {
    start();
    pass_gates();
    walk_into_fight(4320);
    global[gun_level][0] = array(0, 0, 0, 0);
    global[use][0] = 0;
    controller()[alarm][0] = -1;  // no item carriers
    first(obj::o_player)[x] = 4380;
    first(obj::o_player)[y] = 135;
    press('J');
    const Val queen = first(obj::brood_queen)[id];
    EXPECT_TRUE(step_until([&] { return queen[hp] == 0; }, 3 * 60 * 60));
}

// He would be shut in there with the lamprey.
TEST_F(EleventhStage, NobodyJumpsFromTheToothIntoTheGate) {
    constexpr int kToothY = 160, kGateX = 2688;
    start();
    controller()[game::step] = 5;  // the fight
    controller()[min_x] = 2408;
    controller()[max_x] = 2408;
    cam_set_pos(2408, 0);
    const Self player = first(obj::o_player);
    player[hurt_tm] = 1'000'000;
    for (int at_x = 2560; at_x < kGateX; at_x += 2) {
        if (!position_meeting(at_x - 3, kToothY, obj::o_wall)) continue;
        player[x] = at_x - 12;
        player[y] = kToothY - 1;
        anim_switch(player, kStand);
        press('D');
        step_until([&] { return player[x] >= at_x; }, 30);
        press('K');
        step(50);
        release('K');
        release('D');
        EXPECT_LT(number(player[x]), kGateX) << at_x;
    }
}

TEST_F(EleventhStage, HasFirmGroundUnderEveryRebirth) {
    start();
    for (int dead_x = 8; dead_x < room_width(); dead_x += 4) {
        cam_set_pos(clamp(dead_x - 208, 0, right_end()), 0);
        const Val born = controller()[get_born_pos](dead_x, 300);
        EXPECT_TRUE(floor_below(born[0], born[1], 0)) << dead_x;
        EXPECT_FALSE(position_meeting(born[0], born[1], obj::o_wall)) << dead_x;
    }
    cam_set_pos(300, 0);
    EXPECT_EQ(number(controller()[get_born_pos](400, 300)[0]), 336);
    EXPECT_EQ(number(controller()[get_born_pos](700, 300)[0]), 700);
}

TEST_F(EleventhStage, TheNurserySheltersNoIdlePlayer) {
    for (const Point& place : std::initializer_list<Point>{{4248, 183},
                                                           {4368, 183},
                                                           {4480, 183},
                                                           {4580, 183},
                                                           {4648, 183},
                                                           {4340, 135},
                                                           {4396, 135},
                                                           {4440, 111}}) {
        start();
        pass_gates();
        walk_into_fight(4320);
        expect_idle_player_hit(place);
    }
}

}  // namespace
}  // namespace game

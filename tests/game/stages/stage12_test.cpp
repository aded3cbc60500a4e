// Stage 12: its script, the ground that it relies on, and the end of the story.
#include "game/objects/bosses/fall.h"
#include "game/objects/enemies/states.h"
#include "game/objects/players/player.h"
#include "tests/game/bot/run.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

class LastStage : public StageTest {
public:
    // The players stand side by side at the place, in a view that may go anywhere to its right.
    void skip_to(int script_step, Point view, Point place) {
        controller()[game::step] = script_step;
        controller()[min_y] = view.y;
        controller()[max_y] = view.y;
        controller()[max_x] = script_step > 2 ? 5495 : 1408;
        cam_set_pos(view.x, view.y);
        for (Self player : with(controller(), obj::o_player)) put(player, place);
    }

    void put(Self player, Point place) {
        player[x] = place.x;
        controller()[px][player[idx]] = place.x;
        player[y] = place.y;
        controller()[py][player[idx]] = place.y;
        player[yoffset] = 0;
        player[hurt_tm] = 1'000'000;
        anim_switch(player, kStand);
    }

    std::pair<double, double> reborn(Point view, Num dead_x) {
        cam_set_pos(view.x, view.y);
        const Val place = controller()[get_born_pos](dead_x, 0);
        return {number(place[0]), number(place[1])};
    }
};

TEST_F(LastStage, RebirthsDependOnThePlaceAndLandOnGroundInView) {
    start_stage(room::r_stage11);
    EXPECT_EQ(reborn({1100, 1540}, 1311), std::pair(1232.0, 1640.0));
    EXPECT_EQ(reborn({1100, 1540}, 1312), std::pair(1312.0, 1604.0));
    EXPECT_EQ(reborn({1407, 1360}, 1500), std::pair(1632.0, 1424.0));
    EXPECT_EQ(reborn({1408, 1360}, 1500), std::pair(1584.0, 1424.0));

    const auto expect_ground = [&](Point view, Num dead_x) {
        const auto [at_x, at_y] = reborn(view, dead_x);
        EXPECT_TRUE(floor_below(at_x, at_y, view.y - 16)) << number(view.x) << "," << number(view.y);
    };
    for (int top = 0; top <= 1360; top += 4) expect_ground({1408, top}, 1600);
    for (int edge = 1412; edge <= 5495; edge += 16) {
        for (const int across : {8, 208, 408}) expect_ground({edge, 0}, edge + across);
    }
}

TEST_F(LastStage, TheBurstHeartStaysBehindTheLedges) {
    start_stage(room::r_stage11);
    take_backdrop_along("beating_heart", "s_nave_heart", {1000, 200}, 80);
    const Self heart = first(obj::o_boss_fall);
    step(300);
    EXPECT_EQ(number(heart[depth]), kBackdropDepth);
}

// Above the stairs lies the tower, where a partner may wait.
TEST_F(LastStage, WhoeverIsBackOnTheStairsComesBackToLife) {
    for (const int players : {1, 2}) {
        for (const Point& place : {Point{1350, 1631}, {1220, 1679}}) {
            start_stage(room::r_stage11, players);
            skip_to(1, {1200, 1360}, {1760, 1407});
            controller()[max_y] = room_height() - kViewHeight;
            put(first(obj::o_player), place);
            step(600);
            const double fallen = number(global[death][0]);
            step(600);
            EXPECT_EQ(number(global[death][0]), fallen) << players << " players, from " << number(place.x);
        }
    }
}

TEST_F(LastStage, TowerRisesOnceAllAreAtItsFootAndChandeliersRiseWithIt) {
    start_stage(room::r_stage11, 2);
    skip_to(1, {1408, 1360}, {1760, 1455});
    put(instance_find(obj::o_player, 1), {1660, 1495});
    step(400);
    EXPECT_EQ(phase(), 1);
    put(instance_find(obj::o_player, 1), {1720, 1455});
    step(101);
    EXPECT_NEAR(number(cam_y()), 1330, 0.01);
    EXPECT_NEAR(number(first(obj::chandelier)[y] - cam_y()), 20, 0.01);

    instance_destroy(obj::o_player);
    step(4433);
    EXPECT_EQ(phase(), 2);
    step();
    EXPECT_EQ(phase(), 3);
    EXPECT_EQ(number(cam_y()), 0);
}

TEST_F(LastStage, HuntLastsUntilAllHaveCrossedTheRuin) {
    start_stage(room::r_stage11, 2);
    skip_to(4, {2344, 0}, {2500, 207});
    step(61);
    EXPECT_EQ(instance_number(obj::cherub), 5);
    step(60);
    EXPECT_EQ(instance_number(obj::veiled_seraph), 1);
    step(300);
    EXPECT_EQ(instance_number(obj::cherub), 10);

    skip_to(5, {5400, 0}, {5575, 199});
    put(first(obj::o_player), {5600, 199});
    step(10);
    EXPECT_EQ(phase(), 5);
    put(instance_find(obj::o_player, 1), {5576, 199});
    step(60);
    EXPECT_EQ(number(cam_x()), 5495);
    EXPECT_FALSE(instance_exists(obj::veiled_seraph));
}

// The floor lies a whole view below them, and more when the partner is jumping.
TEST_F(LastStage, WhoeverLeavesTheRoofsFirstTakesTheViewAlong) {
    start_stage(room::r_stage11, 2);
    skip_to(6, {5490, 120}, {5690, 199});
    controller()[max_y] = 240;
    controller()[min_y] = 0;
    put(instance_find(obj::o_player, 1), {5850, 300});
    press('K');
    step(90);
    EXPECT_EQ(number(global[death][0] + global[death][1]), 0);
    EXPECT_EQ(number(instance_find(obj::o_player, 1)[y]), 439);
}

TEST_F(LastStage, TwoFightsLeadToTheEndingAndStopTheClock) {
    start_stage(room::r_stage11, 1, {obj::pontiff, obj::pontiff_flame, obj::pontiff_horn});
    skip_to(7, {5832, 240}, {6100, 439});
    controller()[max_x] = 5832;
    step(88);
    EXPECT_TRUE(in_state(first(obj::pontiff_horn), kWait));
    step();
    EXPECT_TRUE(in_state(first(obj::pontiff_horn), kIdle));
    EXPECT_EQ(number(controller()[boss_hp]), 2500);
    event_user(first(obj::pontiff_flame), kDie);

    ASSERT_TRUE(run_until([&] { return instance_exists(obj::seraph); }));
    EXPECT_EQ(number(first(obj::seraph)[x]), 6584);
    EXPECT_EQ(number(controller()[boss_hp]), 4000);
    event_user(first(obj::seraph_fang), kDie);

    global[starttime] = current_time() - 90'000;
    global[usetime] = 0;
    step(128 + 149);
    EXPECT_EQ(number(global[usetime]), 0);
    step();
    EXPECT_FALSE(bool(global[play]));
    EXPECT_GE(number(global[usetime]), 90'000);
    step(260 + 48);
    EXPECT_EQ(current_room(), room::r_stage11);
    step(2);
    EXPECT_EQ(current_room(), room::r_end);
}

// The fang heals, and a player may have lost every gun.
TEST_F(LastStage, BasicGunAloneWinsAndTheEndingLeadsToTheTitle) {
    bot::Run run(*this, {.stage = 12});
    while (run.in_stage()) {
        global[gun_level][0] = array(0, 0, 0, 0);
        global[use][0] = 0;
        instance_destroy(obj::o_item);
        run.step();
    }
    ASSERT_EQ(current_room(), room::r_end);
    while (current_room() == room::r_end) run.step();
    EXPECT_EQ(current_room(), room::r_title);
}

// The serpent is too long to jump.
TEST_F(LastStage, SerpentsMissWhoeverStandsOnALectern) {
    for (const auto& [place, health] : {std::pair{Point{6468, 415}, 3}, {{6700, 415}, 3}, {{6584, 439}, 2}}) {
        start_stage(room::r_stage11);
        skip_to(10, {6376, 240}, place);
        controller()[max_x] = 6376;
        controller()[min_x] = 6376;
        const Self player = first(obj::o_player);
        player[hurt_tm] = 0;
        hit_points(player)[set](3);
        create(6536, 224, obj::serpent)[init](0, 6392, 6776, 376, 424);
        step_until([&] { return hit_points(player)[get]() < 3; }, 800);
        EXPECT_EQ(number(hit_points(player)[get]()), health);
    }
}

TEST_F(LastStage, TheApseSheltersNoIdlePlayer) {
    for (const Point& place : std::initializer_list<Point>{{6384, 439},
                                                           {6468, 439},
                                                           {6584, 439},
                                                           {6784, 439},
                                                           {6450, 415},
                                                           {6486, 415},
                                                           {6718, 415},
                                                           {6532, 375},
                                                           {6640, 375},
                                                           {6436, 335},
                                                           {6468, 335},
                                                           {6732, 335}}) {
        start_stage(room::r_stage11);
        set_drawing(false);
        skip_to(11, {6376, 240}, place);
        controller()[max_x] = 6376;
        ASSERT_TRUE(step_until([&] { return instance_exists(obj::seraph); }, 2));
        expect_idle_player_hit(place);
    }
}

}  // namespace
}  // namespace game

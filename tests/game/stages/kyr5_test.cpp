// Stage 5 of KYR world: the scripts of its three rooms, and the ground that the first relies on.
#include "game/objects/enemies/states.h"
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

constexpr int kLastFreeView = 5152;
constexpr int kFade = 60;

class Kyr5Test : public StageTest {
public:
    void move_view(Num left_edge) {
        const Self player = first(obj::o_player);
        player[x] = left_edge + 208;
        player[y] = 100;
        player[hurt_tm] = 1'000'000;
        controller()[px][0] = player[x];
        cam_set_pos(left_edge, 0);
    }
};

TEST_F(Kyr5Test, WispsComeFromAheadUntilTheLastFreeView) {
    start_stage(room::r_kyr4a);
    const struct { int view, wisps; } views[] = {{40, 0}, {700, 1}, {kLastFreeView, 0}};
    for (const auto& row : views) {
        move_view(row.view);
        controller()[alarm][1] = 1;
        step();
        EXPECT_EQ(instance_number(obj::wisp), row.wisps) << row.view;
        EXPECT_EQ(number(controller()[alarm][1]), 240);
        for (Self wisp : with(controller(), obj::wisp)) {
            EXPECT_TRUE(wisp[ystart] >= 104 && wisp[ystart] <= 144);
        }
        instance_destroy(obj::wisp);
    }
}

TEST_F(Kyr5Test, ScaffoldScrollsOnToTheColossus) {
    start_stage(room::r_kyr4a, 1, {obj::colossus});
    const Self colossus = first(obj::colossus);
    EXPECT_EQ(number(colossus[min_x]), 5232);
    EXPECT_EQ(number(colossus[max_x]), 5616);
    move_view(kLastFreeView);
    first(obj::o_player)[x] = kLastFreeView + 260;
    step();
    ASSERT_EQ(phase(), 1);
    step(15);
    EXPECT_TRUE(in_state(colossus, kWait));
    step();
    EXPECT_EQ(number(cam_x()), 5216);
    EXPECT_TRUE(in_state(colossus, kWalk));
    EXPECT_EQ(number(colossus[unhit]), kShotsHurt);
    EXPECT_EQ(number(controller()[boss_hp]), 2000);

    event_user(colossus, kDie);
    EXPECT_EQ(phase(), 3);
    step(80);
    EXPECT_EQ(phase(), 4);
    step(60);
    EXPECT_TRUE(bool(controller()[lock]));
    step(kFade + 1);
    EXPECT_EQ(current_room(), room::r_kyr4b);
}

TEST_F(Kyr5Test, ScaffoldHasFirmGroundUnderEveryRebirth) {
    start_stage(room::r_kyr4a);
    for (int dead_x = 8; dead_x < room_width(); dead_x += 4) {
        for (const int ahead : {60, 208, 350}) {
            cam_set_pos(clamp(dead_x - ahead, 0, right_end()), 0);
            const Val born = controller()[get_born_pos](dead_x, 300);
            EXPECT_TRUE(floor_below(born[0], born[1], 0)) << dead_x;
            EXPECT_EQ(number(born[1]), 80);
        }
    }
}

TEST_F(Kyr5Test, TheSunwingsBarSumsItsWingsAndTheLastRoomFollows) {
    start_stage(room::r_kyr4b, 1, {obj::sunwing, obj::sunwing_wing});
    first(obj::o_player)[hurt_tm] = 1'000'000;
    EXPECT_EQ(number(controller()[boss_hp]), 6400);
    event_user(first(obj::sunwing_wing), kDie);
    step();
    EXPECT_EQ(number(controller()[boss_hp]), 3200);
    event_user(first(obj::sunwing_wing), kDie);
    step();
    EXPECT_EQ(phase(), 1);
    ASSERT_TRUE(step_until([&] { return phase() == 2; }, 161));
    step(60);
    EXPECT_TRUE(bool(controller()[lock]));
    EXPECT_FALSE(bool(global[play]));
    step(kFade + 1);
    EXPECT_EQ(current_room(), room::r_kyr4c);
}

TEST_F(Kyr5Test, TheRunIsTimedUntilKyrLiesStill) {
    start_stage(room::r_kyr4c, 1, {obj::duellist});
    first(obj::o_player)[hurt_tm] = 1'000'000;
    EXPECT_TRUE(bool(controller()[lock]));
    ASSERT_TRUE(step_until([&] { return phase() == 1; }, 300));
    EXPECT_FALSE(bool(controller()[lock]));
    EXPECT_EQ(number(controller()[boss_hp]), 5000);

    global[usetime] = -1;
    event_user(first(obj::duellist), kDie);
    EXPECT_EQ(phase(), 2);
    step(239);
    EXPECT_EQ(number(global[usetime]), -1);
    step();
    EXPECT_EQ(phase(), 3);
    EXPECT_GT(number(global[usetime]), 0);
    step(260 + kFade + 1);
    EXPECT_EQ(current_room(), room::r_end);
}

// It may be away for long: its stampers strike whoever keeps to an end.
TEST_F(Kyr5Test, TheEndsOfTheSlipAreNoRefugeFromTheColossus) {
    start_stage(room::r_kyr4a, 1, {obj::colossus, obj::stamper});
    move_view(kLastFreeView);
    const Self player = first(obj::o_player);
    player[x] = kLastFreeView + 260;
    ASSERT_TRUE(step_until([&] { return phase() == 2; }, 200));
    set_drawing(false);
    for (const int at_x : {5224, 5240, 5608, 5624}) {
        player[x] = at_x;
        player[hurt_tm] = 0;
        EXPECT_TRUE(step_until([&] { return player[hurt_tm] != 0; }, 600)) << at_x;
        step(5);
    }
    for (const int shelf_x : {5320, 5528}) expect_idle_player_hit({shelf_x, 130});
}

TEST_F(Kyr5Test, TheLastFightsShelterNoIdlePlayer) {
    for (const int room : {room::r_kyr4b, room::r_kyr4c}) {
        for (const int at_x : {12, 208, 404}) {
            start_stage(room, 1, {obj::sunwing, obj::sunwing_wing, obj::duellist});
            set_drawing(false);
            expect_idle_player_hit({at_x, 100});
        }
    }
}

}  // namespace
}  // namespace game

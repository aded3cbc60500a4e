// Stage 4: its script, and the ground that it relies on.
#include "game/objects/enemies/states.h"
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

void put_at(Self player, Point place) {
    player[x] = place.x;
    player[y] = place.y;
    anim_switch(player, kStand);
}

TEST_F(StageTest, FourthStageRebirthsLandOnFixedGroundInView) {
    start_stage(room::r_stage03);
    instance_destroy(obj::shuttle);
    const auto reborn = [&](Num view_top) {
        cam_set_pos(0, view_top);
        const Val place = controller()[get_born_pos](77, 0);
        return std::pair{number(place[0]), number(place[1])};
    };
    EXPECT_EQ(reborn(1504), std::pair(368.0, 1656.0));
    EXPECT_EQ(reborn(16), std::pair(77.0, 136.0));
    for (int view_top = 16; view_top <= room_height() - kViewHeight; view_top += 4) {
        const auto [at_x, at_y] = reborn(view_top);
        EXPECT_TRUE(floor_below(at_x, at_y, view_top)) << view_top;
    }
}

TEST_F(StageTest, FourthStageWakesTheIdolWhenAllAreOnTheSummit) {
    start_stage(room::r_stage03, 2, {obj::idol, obj::idol_claw, obj::tracking_turret});
    put_at(instance_find(obj::o_player, 0), {40, 223});
    put_at(instance_find(obj::o_player, 1), {208, 231});
    controller()[max_y] = 64;
    cam_set_pos(0, 64);
    step(30);
    EXPECT_EQ(phase(), 0);

    put_at(instance_find(obj::o_player, 1), {380, 223});
    step(24);
    EXPECT_EQ(phase(), 1);
    step();
    EXPECT_EQ(phase(), 2);
    EXPECT_EQ(number(cam_y()), 16);
    EXPECT_EQ(number(controller()[boss_hp]), 4800);
    EXPECT_EQ(instance_number(obj::idol_arm_link), 10);
    EXPECT_FALSE(instance_exists(obj::tracking_turret));

    event_user(first(obj::idol), kDie);
    expect_clear_after(240);
}

// They lie beyond the reach of its first fans.
TEST_F(StageTest, FourthStageBombsSweepTheRaisedEndsOfTheTerrace) {
    for (const int end : {10, 406}) {
        start_stage(room::r_stage03, 1, {obj::idol});
        put_at(first(obj::o_player), {end, 223});
        cam_set_pos(0, 16);
        anim_switch(first(obj::idol), kIdle);
        hit_points(first(obj::o_player))[set](3);
        const auto health = [] { return number(hit_points(first(obj::o_player))[get]()); };
        step(500);
        EXPECT_EQ(health(), 3);
        step(100);
        EXPECT_EQ(health(), 2) << end;
    }
}

TEST_F(StageTest, FourthStageFireballsFallOnTheAltarAndOnTheShuttleBelowTheJaws) {
    for (const Point place : {Point{208, 215}, {352, 175}}) {
        start_stage(room::r_stage03, 1, {obj::idol});
        cam_set_pos(0, 16);
        anim_switch(first(obj::idol), kIdle);
        expect_idle_player_hit(place);
    }
}

}  // namespace
}  // namespace game

// Stage 7: its script, its rebirth points, and the dragonfly's quarterdeck.
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

class MastTest : public StageTest {
public:
    // Players are put down from a little above the floor, since they are still in their entry jump.
    static constexpr int kAboveGallery = 120, kAboveDeck = 590;

    Self player(int which = 0) { return instance_find(obj::o_player, which); }

    void put_player(Point at, int which = 0) {
        player(which)[x] = at.x;
        player(which)[y] = at.y;
        controller()[px][which] = at.x;
        controller()[py][which] = at.y;
    }

    void reach_mast_head(int players) {
        start_stage(room::r_stage06, players);
        set_drawing(false);
        cam_set_pos(0, 40);
        put_player({208, kAboveGallery});
    }

    void start_fight() {
        reach_mast_head(1);
        step();
        cam_set_pos(right_end(), 448);
        controller()[game::step] = 3;
        controller()[min_y] = 448;
        controller()[max_y] = 448;
        put_player({right_end() + 248, kAboveDeck});
        step(28);
        EXPECT_EQ(phase(), 4);
        step();
        EXPECT_EQ(phase(), 5);
    }

    Val born_point(Point view) {
        cam_set_pos(view.x, view.y);
        return controller()[get_born_pos](77, 0);
    }
};

TEST_F(MastTest, RebirthFollowsTheView) {
    start_stage(room::r_stage06);
    const struct {
        Point view, born;
    } rows[] = {{{0, 1400}, {48, 1520}}, {{0, 1116}, {160, 1296}}, {{0, 1705}, {77, 1825}},
                {{0, 0}, {224, 88}},     {{320, 0}, {336, 88}},    {{321, 0}, {529, 48}},
                {{400, 300}, {608, 348}}};
    for (const auto& [view, born] : rows) {
        const Val point = born_point(view);
        EXPECT_EQ(number(point[0]), number(born.x));
        EXPECT_EQ(number(point[1]), number(born.y));
    }
}

TEST_F(MastTest, EveryRebirthOfTheClimbIsClearOfWallsAndHasALedgeInView) {
    start_stage(room::r_stage06);
    for (int top = 0; top <= room_height() - kViewHeight; ++top) {
        const Val point = born_point({0, top});
        ASSERT_FALSE(
            coll_rect(controller(), point[0] - 8, point[1] - 40, point[0] + 8, point[1], obj::o_wall))
            << top;
        ASSERT_TRUE(floor_below(point[0], point[1], top)) << top;
    }
}

// The view would follow a player down it, and he would be reborn beneath the ship for ever.
TEST_F(MastTest, ThereIsNoPitOnceTheViewCanDescend) {
    start_stage(room::r_stage06);
    instance_destroy(obj::mined_bridge);
    for (int at_x = 416; at_x < room_width(); at_x += 8) ASSERT_TRUE(floor_below(at_x, 48, 448)) << at_x;
}

TEST_F(MastTest, NobodySlipsOutOfTheHullBesideTheBow) {
    reach_mast_head(1);
    controller()[game::step] = 2;
    controller()[max_x] = 1136;
    controller()[max_y] = 400;
    cam_set_pos(1136, 400);
    put_player({1320, 500});
    press('A');
    step(120);
    EXPECT_GE(number(player()[x]), 1304);
    EXPECT_EQ(number(global[death][0]), 0);
}

TEST_F(MastTest, TheClimbEndsOnlyWhenBothPlayersAreOnTop) {
    reach_mast_head(2);
    put_player({207, kAboveGallery}, 1);
    step(5);
    EXPECT_EQ(phase(), 0);
    put_player({208, kAboveGallery}, 1);
    step(11);
    EXPECT_EQ(phase(), 1);
    EXPECT_EQ(number(cam_y()), 0);
}

TEST_F(MastTest, TheWayDownEndsAtTheDragonflyWhomFlyersJoinUntilItDies) {
    reach_mast_head(1);
    step(20);
    cam_set_pos(200, 0);
    put_player({430, kAboveGallery});  // beyond the mined span
    ASSERT_TRUE(run_until([&] { return phase() == 5; }));
    EXPECT_EQ(number(cam_x()), number(right_end()));
    EXPECT_EQ(number(cam_y()), 392);
    player()[hurt_tm] = global[time] + 2000;
    step(599);
    EXPECT_FALSE(instance_exists(obj::rocket_gunner));
    step();
    EXPECT_TRUE(instance_exists(obj::rocket_gunner));

    event_user(first(obj::emperor), kDie);
    EXPECT_EQ(phase(), 6);
    ASSERT_TRUE(step_until([&] { return phase() == 7; }, 160));
    expect_clear_after(150);
}

TEST_F(MastTest, TheDragonflysSweepHitsWhoStandsAndMissesWhoDucks) {
    for (const bool ducks : {false, true}) {
        start_fight();
        hit_points(player())[set](3);
        const Val dragonfly = first(obj::emperor);
        for (int frame = 0; frame < 1000 && !in_state(dragonfly, State{"up"}); ++frame) {
            instance_destroy(obj::o_bullet_e);
            instance_destroy(obj::rocket_gunner);
            step_holding(ducks ? Keys{'S'} : Keys{});
        }
        EXPECT_TRUE(in_state(dragonfly, State{"up"}));
        EXPECT_EQ(hit_points(player())[get]() == 3, ducks);
    }
}

TEST_F(MastTest, NoPlaceOnTheQuarterdeckIsSafeForLong) {
    // Floor, and the lifeboats.
    for (const Point place : {Point{2408, 607}, {2608, 607}, {2808, 607}, {2484, 559}, {2724, 559}}) {
        start_fight();
        expect_idle_player_hit(place);
    }
}

}  // namespace
}  // namespace game

// Stage 4 of KYR world: its script, from lift to lift to the lantern, and the ground that it relies on.
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

class GlowingCaves : public StageTest {
public:
    void begin() {
        start_stage(room::r_kyr3a, 1, {obj::lantern, obj::lantern_head});
        set_drawing(false);
        step(60);
    }

    void put_player(Num at_x, Num ground, Point view) {
        const Self player = first(obj::o_player);
        player[x] = at_x;
        player[y] = ground - 1;
        controller()[px][0] = player[x];
        controller()[py][0] = player[y];
        cam_set_pos(view.x, view.y);
    }

    void expect_view(double left_edge, double top_edge) {
        step(150);
        EXPECT_EQ(number(cam_x()), left_edge);
        EXPECT_EQ(number(cam_y()), top_edge);
    }
};

TEST_F(GlowingCaves, LiftsAndShaftsLeadToTheLanternAndItsHeadToTheNextRoom) {
    begin();
    const Self player = first(obj::o_player);
    put_player(768, 184, {400, 0});
    steps_until_phase(1);
    EXPECT_TRUE(bool(controller()[lock]) && bool(player[miss]));
    EXPECT_EQ(steps_until_phase(2), 108);
    EXPECT_EQ(number(player[y]), 399);
    EXPECT_FALSE(bool(controller()[lock]) || bool(player[miss]));
    expect_view(520, 240);

    put_player(2080, 400, {1776, 240});
    steps_until_phase(3);
    EXPECT_EQ(steps_until_phase(4), 128);
    put_player(1665, 656, {1500, 480});
    step(30);
    EXPECT_EQ(phase(), 4);
    put_player(1664, 656, {1500, 480});
    steps_until_phase(5);
    expect_view(1360, 480);
    put_player(1500, 896, {1360, 680});
    steps_until_phase(6);
    expect_view(1360, 720);

    put_player(5120, 880, {4848, 720});
    steps_until_phase(7);
    EXPECT_EQ(steps_until_phase(8), 104);
    expect_view(4872, 480);
    put_player(7060, 680, {6800, 480});
    steps_until_phase(9);
    put_player(7000, 1120, {6800, 900});
    steps_until_phase(10);
    expect_view(6800, 960);

    put_player(8700, 1152, {8368, 960});
    steps_until_phase(11);
    const Self lantern = first(obj::lantern);
    EXPECT_EQ(number(lantern[unhit]), kShotsPass);
    EXPECT_EQ(steps_until_phase(12), 104);
    EXPECT_EQ(number(lantern[unhit]), kShotsHurt);
    EXPECT_EQ(number(controller()[boss_hp]), 1200);
    player[hurt_tm] = global[time] + 9999;
    event_user(lantern, kDie);
    step();
    EXPECT_EQ(number(controller()[boss_hp]), 600);
    event_user(first(obj::lantern_head), kDie);
    EXPECT_EQ(phase(), 14);
    EXPECT_EQ(steps_until_phase(15), 80);
    step(60 + 58);
    EXPECT_EQ(current_room(), room::r_kyr3a);
    step(2);
    EXPECT_EQ(current_room(), room::r_kyr3b);
}

TEST_F(GlowingCaves, WhoeverIsRebornLandsInView) {
    begin();
    struct Sweep {
        int view_top, from, to;  // of the view's left edge
    };
    for (const auto& [view_top, from, to] : {Sweep{0, 0, 416},
                                             {240, 416, 1776},
                                             {480, 1360, 1776},
                                             {720, 1360, 4848},
                                             {480, 4848, 6800},
                                             {960, 6800, 8784}}) {
        for (int left_edge = from; left_edge <= to; left_edge += 104) {
            cam_set_pos(left_edge, view_top);
            for (int across = 8; across < kViewWidth; across += 8) {
                const Val born = controller()[get_born_pos](left_edge + across, 0);
                SCOPED_TRACE(testing::Message() << left_edge + across << " at " << view_top);
                EXPECT_TRUE(floor_below(born[0], born[1], view_top));
                EXPECT_GE(number(born[1]), view_top + 32);
            }
        }
    }
    for (const auto& [column, top, bottom] : {std::tuple{1500, 480, 720}, {7000, 480, 960}}) {
        for (int view_top = top; view_top <= bottom; view_top += 8) {
            cam_set_pos(column == 1500 ? 1360 : 6800, view_top);
            const Val born = controller()[get_born_pos](column, 0);
            EXPECT_TRUE(floor_below(born[0], born[1], view_top)) << column << " at " << view_top;
        }
    }
}

TEST_F(GlowingCaves, WhoeverFallsIntoAPitStandsOnItsBankAgain) {
    begin();
    const Self player = first(obj::o_player);
    controller()[max_x] = right_end();
    controller()[max_y] = 960;
    for (const auto& [pit, view_top] : {std::pair{4420, 720}, {4740, 720}, {5856, 480}, {6112, 480}}) {
        SCOPED_TRACE(pit);
        controller()[min_y] = view_top;
        controller()[max_y] = view_top;
        put_player(pit, view_top + 230, {pit - 208, view_top});
        anim_switch(player, kJump);
        ASSERT_TRUE(step_until([&] { return player[y] < view_top + 160; }, 600));
        step(60);
        EXPECT_TRUE(in_state(player, kStand));
        EXPECT_GT(number(player[y]), view_top + 120);
    }
}

// Belts that carry a player to a pounder included.
TEST_F(GlowingCaves, WhoeverRunsAsAPounderRisesIsNotTouched) {
    start_stage(room::r_kyr3a, 1, {obj::pounder, obj::steady_pounder});
    set_drawing(false);
    step(60);
    controller()[max_x] = right_end();
    controller()[max_y] = 960;
    const Self player = first(obj::o_player);
    constexpr std::pair<int, int> kPounders[] = {{1800, 656},  {1984, 656},  {2800, 896}, {2920, 896},
                                                 {3000, 896},  {3424, 896},  {3536, 896}, {7590, 1120},
                                                 {7690, 1120}, {7900, 1120}, {7980, 1120}};
    for (const auto& [at_x, ground] : kPounders) {
        const Point view{at_x - 208, ground > 1000 ? 960 : ground > 800 ? 720 : 480};
        SCOPED_TRACE(at_x);
        const Val pounder = instance_nearest(at_x, ground - 150, obj::o_enemy);
        ASSERT_EQ(number(pounder[x]), at_x);
        const int reach = pounder[object_index] == obj::pounder ? 20 : 26;
        const auto rises_clear = [&] {
            put_player(at_x - reach, ground, view);
            player[hurt_tm] = global[time] + 9;
            const Num before = pounder[y];
            step();
            return pounder[y] < before && pounder[bbox_bottom] < ground - 40;
        };
        ASSERT_TRUE(step_until(rises_clear, 300));
        put_player(at_x - 26, ground, view);
        player[hurt_tm] = 0;
        ASSERT_TRUE(run_until([&] { return player[x] >= at_x + 26; }));
        EXPECT_EQ(number(player[hurt_tm]), 0);
    }
}

TEST_F(GlowingCaves, TheOrganEndsTheStage) {
    enter(room::r_spare);
    global[two] = 0;
    enter(room::r_kyr3b);
    set_drawing(false);
    const Val born = controller()[get_born_pos](300, 150);
    EXPECT_EQ(number(born[0]), 88);
    EXPECT_EQ(number(born[1]), 80);
    first(obj::o_player)[hurt_tm] = 9999;
    step(2);
    EXPECT_EQ(number(controller()[boss_hp]), 2500);
    event_user(first(obj::spore_organ), kDie);
    EXPECT_EQ(phase(), 1);
    step(160);
    EXPECT_EQ(phase(), 2);
    expect_clear_after(150);
}

TEST_F(GlowingCaves, TheOrganSheltersNoIdlePlayer) {
    for (const int at_x : {12, 88, 200, 260}) {
        start_stage(room::r_kyr3b, 1, {obj::spore_organ});
        set_drawing(false);
        expect_idle_player_hit({at_x, 80});
    }
}

// The floor of the first shaft's upper gallery is solid.
TEST_F(GlowingCaves, WhoeverTheViewLeavesAboveAFloorIsBroughtToHisPartner) {
    for (const bool dies : {false, true}) {
        start_stage(room::r_kyr3a, 2);
        const Self left_above = first(obj::o_player), guide = instance_find(obj::o_player, 1);
        const auto put = [&](Self player, Point feet) {
            player[x] = feet.x;
            player[y] = feet.y - 1;
            player[yoffset] = 0;
            controller()[px][player[idx]] = player[x];
            controller()[py][player[idx]] = player[y];
            anim_switch(player, kStand);
        };
        controller()[game::step] = 5;
        controller()[min_x] = 1360;
        controller()[max_x] = 1492;
        controller()[max_y] = 720;
        cam_set_pos(1492, 664);
        put(left_above, {1660, 656});
        put(guide, {1600, 896});
        if (dies) {
            hit_points(left_above)[set](1);
            take_hit(left_above);
        } else {
            anim_switch(left_above, kSlide);
        }
        step(300);
        EXPECT_EQ(number(global[death][0]), dies);
        EXPECT_FALSE(bool(left_above[miss]));
        EXPECT_GT(number(left_above[y]), 720);
        const Num before = left_above[x];
        press('A');
        step(30);
        release('A');
        EXPECT_LT(number(left_above[x]), number(before) - 30);
    }
}

}  // namespace
}  // namespace game

// Stage 3 of KYR world: its script, and the ground that it relies on.
#include "game/objects/enemies/states.h"
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

constexpr int kFade = 60;

class StormMillStage : public StageTest {
public:
    // The view is where the stage lets it be.
    void stand_at(Num at_x, Num ground) {
        for (Self player : with(global, obj::o_player)) {
            player[x] = at_x;
            player[y] = ground - 1;
            player[hurt_tm] = 1'000'000;
        }
        const auto limited = [&](Num edge, const Var& least, const Var& most) {
            return clamp(edge, controller()[least], controller()[most]);
        };
        cam_set_pos(limited(at_x - 208, min_x, max_x), limited(ground - 150, min_y, max_y));
    }

    void expect_ride(int at_x, int from, int to) {
        const int before = phase();
        stand_at(at_x, from);
        ASSERT_TRUE(step_until([&] { return phase() == before + 1; }, 4));
        EXPECT_TRUE(bool(controller()[lock]));
        EXPECT_TRUE(bool(first(obj::o_player)[miss]));
        step(abs(Num(to - from)).to_int() / 2 - 1);
        EXPECT_EQ(phase(), before + 1);
        ASSERT_TRUE(step_until([&] { return phase() == before + 2; }, 2));
        EXPECT_FALSE(bool(controller()[lock]));
        EXPECT_FALSE(bool(first(obj::o_player)[miss]));
        EXPECT_EQ(number(first(obj::o_player)[y]), to - 1);
    }
};

TEST_F(StormMillStage, LiftsAndShaftsOpenTheMillPieceByPiece) {
    start_stage(room::r_kyr2a, 1, {obj::strider});
    ASSERT_TRUE(step_until([&] { return in_state(first(obj::o_player), kStand); }, 200));
    EXPECT_EQ(number(cam_y()), 240);
    expect_ride(1216, 432, 192);
    step(60);
    EXPECT_EQ(number(cam_y()), 0);
    expect_ride(3152, 192, 432);
    step(60);
    EXPECT_EQ(number(cam_y()), 240);
    EXPECT_EQ(phase(), 4);

    stand_at(2500, 432);
    step();
    EXPECT_EQ(phase(), 5);
    stand_at(2500, 816);
    step();
    EXPECT_EQ(phase(), 5);
    stand_at(2500, 912);
    step();
    EXPECT_EQ(phase(), 6);
    stand_at(3695, 912);
    step();
    EXPECT_EQ(phase(), 6);
    stand_at(3696, 912);
    step();
    EXPECT_EQ(phase(), 7);
    stand_at(3700, 1152);
    step();
    EXPECT_EQ(phase(), 8);
    step(120);
    EXPECT_EQ(number(cam_y()), 960);
    expect_ride(5376, 1152, 912);
    step(60);
    EXPECT_EQ(number(cam_y()), 720);

    stand_at(6700, 912);
    step();
    EXPECT_EQ(phase(), 11);
    const Self strider = first(obj::strider);
    step(((right_end() - 6400) / 4).to_int() - 1);
    EXPECT_TRUE(in_state(strider, kWait));
    step();
    EXPECT_EQ(phase(), 12);
    EXPECT_EQ(number(cam_x()), number(right_end()));
    EXPECT_TRUE(in_state(strider, kStand));
    EXPECT_EQ(number(strider[unhit]), kShotsHurt);
    EXPECT_EQ(number(controller()[boss_hp]), 1800);

    event_user(strider, kDie);
    EXPECT_EQ(phase(), 13);
    step(80);
    EXPECT_EQ(phase(), 14);
    step(60);
    EXPECT_TRUE(bool(controller()[lock]));
    step(kFade + 1);
    EXPECT_EQ(current_room(), room::r_kyr2b);
}

TEST_F(StormMillStage, TheDeadOfTheQuayReturnOverItsPiers) {
    start_stage(room::r_kyr2a);
    const struct {
        int view, dead_x, born_x, born_y;
    } cases[] = {{400, 700, 688, 368}, {400, 720, 688, 368}, {400, 721, 752, 368},
                 {400, 816, 752, 368}, {400, 817, 817, 352}, {0, 300, 300, 352}};
    for (const auto& [view, dead_x, born_x, born_y] : cases) {
        cam_set_pos(view, 240);
        const Val born = controller()[get_born_pos](dead_x, 480);
        EXPECT_EQ(number(born[0]), born_x) << view << ' ' << dead_x;
        EXPECT_EQ(number(born[1]), born_y) << view << ' ' << dead_x;
    }
}

TEST_F(StormMillStage, FirmGroundLiesUnderEveryRebirth) {
    start_stage(room::r_kyr2a);
    instance_destroy(obj::dropping_ledge);
    const auto expect_ground = [&](Num dead_x) {
        const Val born = controller()[get_born_pos](dead_x, 0);
        EXPECT_TRUE(floor_below(born[0], born[1], cam_y())) << number(dead_x) << ", " << number(cam_y());
        EXPECT_FALSE(
            bool(coll_rect(controller(), born[0] - 5, born[1] - 28, born[0] + 5, born[1] - 2, obj::o_wall)))
            << number(born[0]) << ", " << number(born[1]);
    };
    for (int view_top = 240; view_top <= 720; view_top += 4) {
        cam_set_pos(2400, view_top);
        expect_ground(2608);
    }
    for (int view_top = 720; view_top <= 960; view_top += 4) {
        cam_set_pos(3584, view_top);
        expect_ground(3800);
    }
    const struct {
        int view_top, from, to;
    } rows[] = {{240, 0, 1248}, {0, 864, 3200}, {720, 2424, 3984}, {960, 3616, 5400}, {720, 5024, 7024}};
    for (const auto& row : rows) {
        for (int dead_x = row.from + 8; dead_x < row.to; dead_x += 4) {
            cam_set_pos(clamp(dead_x - 200, row.from, row.to - kViewWidth), row.view_top);
            expect_ground(dead_x);
        }
    }
}

TEST_F(StormMillStage, AShaftCatchesWhoeverDropsInBeforeTheOthersAreThere) {
    const struct {
        int mouth, floor_y, view_x, view_top;
    } shafts[] = {{2456, 432, 2400, 240}, {3930, 912, 3584, 720}};
    for (const auto& shaft : shafts) {
        start_stage(room::r_kyr2a);
        controller()[game::step] = 13;  // in which the script rests
        controller()[min_x] = shaft.view_x;
        controller()[max_x] = shaft.view_x;
        controller()[min_y] = shaft.view_top;
        controller()[max_y] = shaft.view_top;
        stand_at(shaft.mouth, shaft.floor_y);
        step(120);
        EXPECT_GT(number(first(obj::o_player)[y]), shaft.floor_y);
        EXPECT_TRUE(in_state(first(obj::o_player), kStand));
    }
}

TEST_F(StormMillStage, NoIdlePlayerIsSafeFromTheBosses) {
    struct Spot {
        int at_x, ground;
    };
    const struct {
        int room, phase, view_top;
        std::set<int> kept;
        std::vector<Spot> spots;
    } arenas[] = {{room::r_kyr2a,
                   12,
                   720,
                   {obj::strider},
                   {{6632, 912}, {6800, 912}, {7020, 912}, {6700, 856}, {6960, 856}}},
                  {room::r_kyr2b,
                   0,
                   0,
                   {obj::accumulator, obj::accumulator_turret},
                   {{8, 208}, {60, 208}, {200, 208}, {290, 208}, {72, 112}, {200, 160}, {250, 160}}}};
    for (const auto& arena : arenas) {
        for (const auto [at_x, ground] : arena.spots) {
            start_stage(arena.room, 1, arena.kept);
            controller()[game::step] = arena.phase;
            controller()[min_x] = right_end();
            controller()[max_x] = right_end();
            controller()[min_y] = arena.view_top;
            controller()[max_y] = arena.view_top;
            stand_at(at_x, ground);
            for (Self strider : with(controller(), obj::strider)) {
                strider[unhit] = kShotsHurt;
                anim_switch(strider, kStand);
            }
            const Self player = first(obj::o_player);
            player[hurt_tm] = 0;
            hit_points(player)[set](3);
            EXPECT_TRUE(step_until([&] { return hit_points(player)[get]() < 3; }, 30 * 60))
                << at_x << ", " << ground;
        }
    }
}

TEST_F(StormMillStage, TurretsFireInTurnAndFallSilentWithTheAccumulator) {
    start_stage(room::r_kyr2b, 2, {obj::accumulator, obj::accumulator_turret});
    EXPECT_EQ(number(controller()[boss_hp]), 6000);
    std::vector<int> shots;
    int flying = 0;
    for (int now = 1; now <= 130; ++now) {
        step();
        const int seen = instance_number(obj::o_blt_kyr_aimed);
        if (seen > flying) shots.push_back(now);
        flying = seen;
    }
    EXPECT_EQ(shots, (std::vector{61, 91, 121}));
    event_user(first(obj::accumulator), kDie);
    EXPECT_EQ(phase(), 1);
    EXPECT_FALSE(instance_exists(obj::accumulator_turret));
    step(160);
    expect_clear_after(150);
}

}  // namespace
}  // namespace game

// What enemies draw beside their own frame, or at times instead of it.
#include "game/objects/bosses/stage05/clockwork.h"
#include "tests/game/bosses/boss_test.h"
#include "tests/game/drawn.h"

namespace game {
namespace {

using Drawing = BossTest;
using Calls = std::vector<std::string>;

const Var ang{"ang"};

constexpr State kMending{"broken2"};

template <const State& state>
void pose_in(Self enemy) {
    anim_switch(enemy, state);
}

template <int frame>
void show_frame(Self enemy) {
    enemy[image_index] = frame;
}

// Of what comes out of the clock, with the time at 0.
template <int steps>
void show_after(Self clockwork) {
    clockwork[came_at] = -steps;
}

void part_by_eight(Self hourglass) {
    anim_switch(hourglass, kMove);
    hourglass[dx] = 8;
}

void extend_by_two(Self piston) {
    anim_switch(piston, kIdle);
    piston[x] -= 2;
}

void glow(Self carillon) { carillon[anim_index] = 1; }
void rear_up(Self lamprey) { lamprey[init](noone, 1); }
void open_as_lamprey(Self lamprey) {
    lamprey[init](noone);
    lamprey[image_index] = 1;
}
void launch(Self missile) { missile[init](90, 200); }

// Shows a frame of one state, and gives what is drawn of it, without the names of the sprites.
Calls pose(Self enemy, State state, int index, int frame) {
    anim_switch(enemy, state);
    enemy[anim_index] = index;
    enemy[image_index] = frame;
    Calls calls = drawn_by(enemy);
    for (std::string& call : calls) call.erase(0, call.find('#'));
    return calls;
}

TEST_F(Drawing, StridesAndRecoilShiftTheFigure) {
    const struct {
        int object;
        State state;
        int index, frame;
        const char* drawn;
    } rows[] = {
        {obj::knife_runner, kWalk, 0, 0, "#0 at 300,99 mirrored"},
        {obj::knife_runner, kWalk, 1, 1, "#1 at 300,100 mirrored"},
        {obj::shield_gunner, kShot, 2, 0, "#0 at 300,99 mirrored"},
        {obj::shield_gunner, kShot, 3, 0, "#0 at 300,100 mirrored"},
        {obj::carbine_runner, kWalk, 1, 1, "#1 at 300,100 mirrored"},
        {obj::carbine_runner, kShot, 0, 6, "#6 at 299,99 mirrored"},
        {obj::dug_in_gunner, kIdle, 1, 0, "#0 at 300,100 mirrored"},
        {obj::diving_jack, kJump, 1, 4, "#4 at 300,99 mirrored"},
        {obj::diving_jack, kJump2, 0, 6, "#6 at 302,99 mirrored"},
        {obj::side_gun, kShot, 1, 0, "#0 at 301,99 mirrored"},
        {obj::harpooner, kShot, 3, 7, "#7 at 300,100 mirrored"},
        {obj::harpooner, kWalk, 3, 3, "#3 at 300,99 mirrored"},
    };
    for (const auto& row : rows) {
        const Val enemy = begin({row.object, {300, 100}});
        enemy[image_xscale] = -1;
        enemy[xdir] = -1;
        anim_switch(enemy, row.state);
        enemy[image_xscale] = -1;
        EXPECT_THAT(pose(enemy, row.state, row.index, row.frame), testing::ElementsAre(row.drawn))
            << row.object;
    }
}

TEST_F(Drawing, StoneShakesAndThenTumblesInQuarters) {
    const Val stone = begin({obj::loose_stone, {300, 100}});
    for (const auto& [time, drawn] : {std::pair{24, "#0 at 300,100"}, {25, "#0 at 301,100"}}) {
        global[game::time] = time;
        EXPECT_THAT(pose(stone, kWait, 0, 0), testing::ElementsAre(drawn));
    }
    const char* quarters[] = {"#0 at 300,100", "#0 at 300,100 mirrored", "#0 at 300,100 x-1",
                              "#0 at 300,100 x1,-1"};
    for (int quarter = 0; quarter < 4; ++quarter)
        EXPECT_THAT(pose(stone, State{"roll"}, quarter, 0), testing::ElementsAre(quarters[quarter]));
}

TEST_F(Drawing, BossesShowTheirParts) {
    const Val carrier = begin({obj::carrier, {200, 101}});
    carrier[ang] = -40;
    global[game::time] = 11;  // of the blades' six frames, the last repeats the second
    const std::string hull = "#0 at 200,100", rotor = "#0 at 91,70 turned -40", blades = "#1 at 230,74";
    const struct {
        State state;
        int index;
        const char* hatch;
    } rows[] = {{kOpen, 0, "#0 at 166,107"},
                {kOpen, 1, "#1 at 171,114"},
                {State{"open2"}, 0, "#2 at 175,116"},
                {kClose, 0, "#1 at 171,114"},
                {kClose, 1, "#0 at 166,107"}};
    for (const auto& row : rows)
        EXPECT_THAT(pose(carrier, row.state, row.index, 0),
                    testing::ElementsAre(hull, rotor, blades, row.hatch));
    EXPECT_THAT(pose(carrier, kFly, 0, 0), testing::ElementsAre(hull, rotor, blades));

    const Val gate = begin({obj::gate_core, {300, 100}});
    EXPECT_THAT(pose(gate, kGuard, 0, 3), testing::ElementsAre("#0 at 292,100", "#3 at 300,100"));

    const Val idol = begin({obj::idol, {200, 101}});
    global[game::time] = 20;
    for (const auto& [phase, side] : {std::pair{0, "#2"}, {1, "#2"}, {2, "#0"}}) {
        idol[game::step] = phase;
        EXPECT_THAT(pose(idol, kIdle, 0, 0),
                    testing::ElementsAre("#0 at 200,100", side + std::string(" at 216,100"),
                                         side + std::string(" at 184,100 mirrored"), "#0 at 200,173"));
    }
}

TEST_F(Drawing, BlinkingGhostsAndAttachments) {
    const struct {
        int object;
        void (*pose)(Self);
        int now;
        Calls expected;
    } rows[] = {
        {obj::cuckoo, show_after<0>, 0, {"s_enemy38#0 at 300,100 x0.25 colour 3355443"}},
        {obj::cuckoo, show_after<32>, 0, {"s_enemy38#0 at 300,100"}},
        {obj::hourglass, show_after<0>, 0, {"s_enemy41#0 at 300,100 x0.15,1 colour 3355443"}},
        {obj::hourglass, show_after<99>, 0, {"s_enemy41#0 at 300,100"}},
        {obj::hourglass, part_by_eight, 0, {"s_enemy41#0 at 308,100 60%", "s_enemy41#0 at 292,100 60%"}},
        {obj::carillon, nullptr, 0, {"s_enemy42#0 at 300,100"}},
        {obj::carillon, glow, 0, {"s_enemy42#0 at 300,100", "s_enemy42_glow#0 at 300,100"}},
        {obj::road_ram_piston, nullptr, 0, {"s_enemy45b#0 at 300,99"}},
        {obj::road_ram_piston,
         extend_by_two,
         0,
         {"s_enemy45b#0 at 298,99", "s_enemy45b_rod#0 at 299,99", "s_enemy45b_rod#0 at 300,99"}},
        {obj::mirage, pose_in<kOpen>, 3, {"s_enemy46#0 at 300,99", "s_enemy46_hatch#0 at 300,122"}},
        {obj::mirage, pose_in<kCome>, 2, {"s_enemy46#0 at 300,99", "s_enemy46_hatch#0 at 300,122"}},
        {obj::mirage, pose_in<kCome>, 3, {}},
        {obj::rocket_gunner, nullptr, 3, {"s_enemy50#0 at 300,100", "s_enemy50_exhaust#0 at 290,84"}},
        {obj::rocket_gunner, nullptr, 4, {"s_enemy50#0 at 300,100"}},
        {obj::mammoth_gun, pose_in<kMending>, 3, {"s_enemy60b#3 at 300,99"}},
        {obj::mammoth_gun, pose_in<kMending>, 4, {}},
        {obj::mammoth_missile,
         launch,
         5,
         {"s_missile_flame#1 at 300,109", "s_enemy61#0 at 300,99 turned 90"}},
        {obj::lamprey, open_as_lamprey, 0, {"s_enemy72#1 at 300,100"}},
        {obj::lamprey, rear_up, 0, {"s_enemy72#2 at 300,100"}},
        {obj::spore_gland, pose_in<kShow>, 3, {"s_enemy76#0 at 300,100"}},
        {obj::spore_gland, pose_in<kShow>, 4, {}},
        {obj::acolyte, show_frame<1>, 0, {"s_enemy80#1 at 300,100"}},
        {obj::acolyte, show_frame<2>, 0, {"s_enemy80#2 at 299,99"}},
        {obj::cherub, pose_in<kCome>, 3, {"s_enemy81#0 at 300,99"}},
        {obj::cherub, pose_in<kCome>, 4, {}},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        const Val enemy = begin({row.object, {300, 100}, row.pose});
        global[time] = row.now;
        EXPECT_EQ(drawn_by(enemy), row.expected);
    }
}

}  // namespace
}  // namespace game

// What enemies draw beside their own frame, or at times instead of it.
#include "tests/game/bosses/boss_test.h"
#include "tests/game/drawn.h"

namespace game {
namespace {

using Drawing = BossTest;

constexpr int kPeriod = 24;  // every blinking fits into it
constexpr int kVerticesOfSprite = 6;

const Var ang{"ang"};

constexpr State kMending{"broken2"}, kPush{"push"};

template <const State& state>
void pose_in(Self enemy) {
    enemy[visible] = true;
    anim_switch(enemy, state);
}

void part(Self hourglass) {
    pose_in<kMove>(hourglass);
    hourglass[dx] = 0;
}

void extend_by_four(Self piston) {
    pose_in<kIdle>(piston);
    piston[x] -= 4;
    anim_switch(piston, kPush);
}

// Shows a frame of one state, and gives what is drawn of it, without the names of the sprites.
std::vector<std::string> pose(Self enemy, State state, int index, int frame) {
    anim_switch(enemy, state);
    enemy[anim_index] = index;
    enemy[image_index] = frame;
    std::vector<std::string> calls = drawn_by(enemy);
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
        {obj::o_enemy00, kWalk, 0, 0, "#0 at 300,99 mirrored"},
        {obj::o_enemy00, kWalk, 1, 1, "#1 at 300,100 mirrored"},
        {obj::o_enemy02, kShot, 2, 0, "#0 at 300,99 mirrored"},
        {obj::o_enemy02, kShot, 3, 0, "#0 at 300,100 mirrored"},
        {obj::o_enemy06, kWalk, 1, 1, "#1 at 300,100 mirrored"},
        {obj::o_enemy06, kShot, 0, 6, "#6 at 299,99 mirrored"},
        {obj::o_enemy28, kIdle, 1, 0, "#0 at 300,100 mirrored"},
        {obj::o_enemy40, kJump, 1, 4, "#4 at 300,99 mirrored"},
        {obj::o_enemy40, kJump2, 0, 6, "#6 at 302,99 mirrored"},
        {obj::o_enemy44, kShot, 1, 0, "#0 at 301,99 mirrored"},
        {obj::o_enemy56, kShot, 3, 7, "#7 at 300,100 mirrored"},
        {obj::o_enemy56, kWalk, 3, 3, "#3 at 300,99 mirrored"},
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
    const Val stone = begin({obj::o_enemy26, {300, 100}});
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
    const Val carrier = begin({obj::o_enemy05, {200, 101}});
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

    const Val gate = begin({obj::o_enemy14, {300, 100}});
    EXPECT_THAT(pose(gate, kGuard, 0, 3), testing::ElementsAre("#0 at 292,100", "#3 at 300,100"));

    const Val idol = begin({obj::o_enemy29, {200, 101}});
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
        EnemyCase enemy;
        int sprites;  // in a period
    } rows[] = {
        {{obj::o_enemy41, {300, 100}}, 24},
        {{obj::o_enemy41, {300, 100}, part}, 2 * 24},
        {{obj::o_enemy45b, {300, 100}}, 24},
        {{obj::o_enemy45b, {300, 100}, extend_by_four}, 24 + 4 * 24},
        {{obj::o_enemy46, {300, 100}, pose_in<kOpen>}, 2 * 24},
        {{obj::o_enemy46, {300, 100}, pose_in<kCome>}, 2 * 12},
        {{obj::o_enemy50, {300, 100}}, 24 + 12},
        {{obj::o_enemy60b, {300, 100}, pose_in<kMending>}, 12},
        {{obj::o_enemy61, {300, 100}, [](Self missile) { missile[init](90, 200); }}, 2 * 24},
        {{obj::o_enemy72, {300, 100}, [](Self lamprey) { lamprey[init](noone); }}, 24},
        {{obj::o_enemy76, {300, 100}, pose_in<kShow>}, 12},
        {{obj::o_enemy81, {300, 100}, pose_in<kCome>}, 12},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        begin(row.enemy);
        // Whatever else there is to see goes.
        instance_destroy(obj::o_player);
        instance_destroy(obj::o_stage);
        const auto vertices_drawn = [&] {
            const auto before = gpu().counts.vertices;
            step(kPeriod);
            return gpu().counts.vertices - before;
        };
        const auto with_enemy = vertices_drawn();
        instance_destroy(obj::o_enemy);
        EXPECT_EQ((with_enemy - vertices_drawn()) / kVerticesOfSprite, row.sprites);
    }
}

}  // namespace
}  // namespace game

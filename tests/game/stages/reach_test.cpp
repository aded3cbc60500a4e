// The ledges that the bot's routes pass by: side ways, catwalks and the shelves under items.
#include "tests/game/bot/chart.h"
#include "tests/game/bot/senses.h"
#include "tests/game/stages/stage_test.h"

namespace game::bot {
namespace {

struct Stage {
    int room;
    Spot start, arena;
    Box part{{0, INFINITY}, {0, INFINITY}};  // of a room whose floors only a lift joins
};

using Ledges = StageTest;

TEST_F(Ledges, EachCanBeReachedAndLeftForTheArena) {
    constexpr Stage kStages[] = {{room::r_stage00, {128, 904}, {4700, 200}, {{0, 1590}, {0, 960}}},
                                 {room::r_stage00, {128, 904}, {4700, 200}, {{1710, 4896}, {0, 960}}},
                                 {room::r_stage01, {72, 200}, {5850, 200}, {{0, 5960}, {0, 240}}},
                                 {room::r_stage02, {72, 248}, {6400, 216}},
                                 {room::r_stage06, {72, 1776}, {2660, 608}},
                                 {room::r_stage07, {72, 200}, {5150, 208}},
                                 {room::r_stage08, {72, 200}, {6180, 184}},
                                 {room::r_kyr0a, {72, 192}, {5460, 192}},
                                 {room::r_kyr1a, {72, 200}, {2500, 896}, {{0, 2040}, {0, 960}}},
                                 {room::r_kyr1a, {1700, 896}, {2500, 896}, {{2080, 2720}, {760, 960}}},
                                 {room::r_kyr1a, {2480, 688}, {3400, 656}, {{2320, 3560}, {500, 700}}},
                                 {room::r_kyr1a, {3400, 448}, {5000, 448}, {{3340, 5200}, {260, 460}}},
                                 {room::r_kyr3a, {72, 184}, {660, 184}, {{0, 832}, {0, 200}}},
                                 {room::r_kyr3a, {760, 400}, {2010, 400}, {{416, 2192}, {250, 440}}},
                                 {room::r_kyr3a, {2000, 656}, {1500, 896}, {{1360, 1776}, {490, 900}}},
                                 {room::r_kyr3a, {1500, 896}, {5040, 888}, {{1776, 5264}, {760, 900}}},
                                 {room::r_kyr3a, {5200, 672}, {7060, 680}, {{4848, 7104}, {490, 700}}},
                                 {room::r_kyr3a, {7060, 680}, {8650, 1152}, {{6816, 7190}, {720, 1160}}},
                                 {room::r_kyr3a, {7060, 680}, {8650, 1152}, {{7230, 9200}, {1000, 1160}}},
                                 {room::r_kyr4a, {72, 184}, {5400, 184}}};
    constexpr double kHeadroom = 40;
    for (const auto& [stage_room, start, arena, part] : kStages) {
        start_stage(stage_room);
        ASSERT_TRUE(step_until([] { return instance_exists(obj::o_player); }, 110));
        Chart chart(see_players().front().gait);
        const Box whole{{0, number(room_width())}, {0, number(room_height())}};
        const auto footing = [&](Spot spot) { return Footing{chart.ledge_nearest(spot)->id, spot.x}; };
        for (const Ledge& ledge : chart.ledges_in(part)) {
            const bool sill_of_hatch =
                position_meeting(ledge.span.middle(), ledge.box().top() - 8, obj::runner_hatch);
            if (ledge.ground.prop || ledge.box().top() < kHeadroom || sill_of_hatch) continue;
            SCOPED_TRACE(to_text(ledge.box().middle()));
            const Footing there{ledge.id, ledge.span.middle()};
            EXPECT_TRUE(chart.find_path(footing(start), there, whole));
            EXPECT_TRUE(chart.find_path(there, footing(arena), whole));
        }
    }
}

}  // namespace
}  // namespace game::bot

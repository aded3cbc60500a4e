// The ledges that the bot's routes pass by: side ways, catwalks and the shelves under items.
#include "tests/game/bot/chart.h"
#include "tests/game/bot/senses.h"
#include "tests/game/stages/stage_test.h"

namespace game::bot {
namespace {

struct Stage {
    int room;
    Spot start, arena;
};

using Ledges = StageTest;

TEST_F(Ledges, EachCanBeReachedAndLeftForTheArena) {
    constexpr Stage kStages[] = {{room::r_stage06, {72, 1776}, {2660, 608}},
                                 {room::r_stage07, {72, 200}, {5150, 208}},
                                 {room::r_stage08, {72, 200}, {6180, 184}},
                                 {room::r_kyr0a, {72, 192}, {5460, 192}}};
    constexpr double kHeadroom = 40;
    for (const auto& [stage_room, start, arena] : kStages) {
        start_stage(stage_room);
        step();
        Chart chart(see_players().front().gait);
        const Box whole{{0, number(room_width())}, {0, number(room_height())}};
        const auto footing = [&](Spot spot) { return Footing{chart.ledge_nearest(spot)->id, spot.x}; };
        for (const Ledge& ledge : chart.ledges_in(whole)) {
            const bool sill_of_hatch =
                position_meeting(ledge.span.middle(), ledge.box().top() - 8, obj::o_plat06);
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

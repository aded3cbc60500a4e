// Each campaign from the logo on, played by keys alone, as far as its stages have routes.
#include "tests/game/bot/run.h"

namespace game::bot {
namespace {

std::vector<const Route*> first_stages() {
    std::vector<const Route*> routes = all_routes();
    std::erase_if(routes, [](const Route* route) { return route->stage != 1; });
    return routes;
}

class PlayThrough : public GameTest, public testing::WithParamInterface<const Route*> {
public:
    void play_campaign(int players, bool drawn) {
        const Mode campaign = GetParam()->mode;
        bot::Run run(*this, choices_for(*GetParam(), players));
        set_drawing(drawn);
        const auto play_while = [&](auto condition) {
            while (condition()) run.step();
        };
        for (int number = 1; find_route(campaign, number); ++number) {
            play_while([&] { return !run.in_stage(); });
            ASSERT_EQ(global[mode].to_int(), campaign);
            ASSERT_EQ(global[stage].to_int(), number - 1);
            play_while([&] { return run.in_stage(); });
            ASSERT_TRUE(run.cleared()) << "stage " << number << " ended in " << room_name();
            if (current_room() == room::r_end) break;
        }
        EXPECT_EQ(global[two].to_int(), players - 1);
        if (current_room() != room::r_end) return;
        play_while([] { return current_room() == room::r_end; });
        EXPECT_EQ(current_room(), room::r_title);
    }
};

TEST_P(PlayThrough, OnePlayer) { play_campaign(1, false); }
TEST_P(PlayThrough, TwoPlayersWithEveryFrameDrawn) { play_campaign(2, true); }

INSTANTIATE_TEST_SUITE_P(From, PlayThrough, testing::ValuesIn(first_stages()),
                         [](const auto& info) { return info.param->name(); });

using Replay = GameTest;

TEST_F(Replay, TheSameSeedRepeatsAStage) {
    const auto play_stage = [&] {
        bot::Run run(*this, {});
        std::vector<Keys> frames;
        while (run.in_stage()) frames.push_back(run.step());
        return std::pair(frames, number(irandom(1 << 30)));
    };
    const auto first_run = play_stage();
    EXPECT_TRUE(play_stage() == first_run);
}

}  // namespace
}  // namespace game::bot

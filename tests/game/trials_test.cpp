// The trials of every stage that has a route.
#include "tests/game/bot/figures.h"
#include "tests/game/bot/run.h"
#include "tests/game/bot/search.h"

namespace game::bot {
namespace {

class Trial : public GameTest, public testing::WithParamInterface<const Route*> {
public:
    const Route& route() const { return *GetParam(); }

    // The figures are for the designer.
    void clear_with(int players) {
        bot::Run run(*this, choices_for(route(), players));
        ASSERT_EQ(number(global[two]), players - 1);
        Figures figures;
        while (run.in_stage()) {
            run.step();
            figures.watch();
        }
        EXPECT_TRUE(run.cleared()) << "it ended in " << room_name();
        std::printf("stage %s, %dP: %s\n", route().name().c_str(), players, figures.summary().c_str());
    }
};

TEST_P(Trial, OnePlayerClearsIt) { clear_with(1); }
TEST_P(Trial, TwoPlayersClearIt) { clear_with(2); }

// There is no game over, so a player who is reborn beyond an impossible pit clears the stage all the same.
TEST_P(Trial, ItIsCrossedWithoutAFall) {
    bot::Run run(*this, choices_for(route()));
    const auto crossed = [&] {
        return route().legs.empty() ||
               (current_room() == route().legs.back().room && run.bot().finished_route());
    };
    while (run.in_stage() && !crossed()) {
        protect_players();
        run.step();
        ASSERT_EQ(number(global[death][0]), 0) << "a fall " << run.bot().describe();
    }
}

// `playtest` tries all of them.
TEST_P(Trial, ADeathLeadsBack) {
    constexpr int kOneIn = 1000;
    EXPECT_THAT(find_deadly_places(*this, {.choices = choices_for(route()), .one_in = kOneIn}),
                testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Stage, Trial, testing::ValuesIn(all_routes()),
                         [](const auto& info) { return info.param->name(); });

}  // namespace
}  // namespace game::bot

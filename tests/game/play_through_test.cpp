// The whole game, played by keys alone.
#include "tests/game/bot.h"

namespace game {
namespace {

constexpr int kMostFramesInARoom = 30000;

class PlayThrough : public GameTest {
public:
    // From the logo to the first stage that is not built. Gives an account of the run, room by room.
    std::string play_to_the_end(int players, bool drawn) {
        boot();
        set_drawing(drawn);
        Bot bot{.players = players};
        std::vector<int> rooms;
        std::string account;
        while (current_room() != room::r_stage03 && !HasFailure()) {
            rooms.push_back(current_room());
            account += play_room(bot) + "\n";
        }
        using namespace room;
        EXPECT_THAT(rooms, testing::ElementsAre(r_logo, r_title, r_rolesel, r_select, r_cutscene, r_stage00,
                                                r_select, r_cutscene, r_stage01, r_select, r_cutscene,
                                                r_stage02, r_select, r_cutscene));
        EXPECT_EQ(number(global[two]), players - 1);
        step_holding({});
        return account + "next random number " + string(irandom(1 << 30));
    }

private:
    std::string play_room(Bot& bot) {
        const int entered = current_room();
        for (int frame = 0; frame < kMostFramesInARoom; ++frame) {
            step_holding(bot.choose_keys());
            if (current_room() != entered) return state(bot);
        }
        ADD_FAILURE() << "Stuck: " << state(bot);
        return "";
    }

    static std::string state(const Bot& bot) {
        std::string text = "frame " + string(bot.frame) + ", room " + string(current_room()) + ", deaths " +
                           string(global[death]) + ", guns " + string(global[get]);
        for (Self body : with(global, obj::o_player)) {
            text += ", player at " + string(array(body[x], body[y]));
        }
        return text;
    }
};

TEST_F(PlayThrough, OnePlayerClearsThreeStagesAndTheSameSeedRepeatsTheRun) {
    const std::string account = play_to_the_end(1, false);
    ASSERT_FALSE(HasFailure());
    EXPECT_EQ(play_to_the_end(1, false), account);
}

TEST_F(PlayThrough, TwoPlayersClearThemWithEveryFrameDrawn) { play_to_the_end(2, true); }

}  // namespace
}  // namespace game

// A frame of the real game. The bot plays the stage once; what is timed is the replay of its keys.
#include <benchmark/benchmark.h>

#include "tests/game/bot.h"

namespace bench {
namespace {

constexpr size_t kMostFrames = 30000;

using Game = skl::test::Standalone<game::GameTest>;

// From the logo to the first frame of the stage, which is counted from 1.
game::Bot start_stage(Game& game, int stage) {
    game.boot();
    game.set_drawing(false);
    game::Bot bot{.first_stage = stage - 1};
    while (!game::instance_exists(game::obj::o_stage)) game.step_holding(bot.choose_keys());
    return bot;
}

std::vector<game::Keys> record_stage(int stage) {
    Game game;
    game::Bot bot = start_stage(game, stage);
    std::vector<game::Keys> frames;
    while (game::instance_exists(game::obj::o_stage) && frames.size() < kMostFrames) {
        game.step_holding(frames.emplace_back(bot.choose_keys()));
    }
    return frames;
}

void stage(benchmark::State& state) {
    const std::vector<game::Keys> frames = record_stage(state.range());
    while (state.KeepRunningBatch(frames.size())) {
        state.PauseTiming();
        {
            Game game;
            start_stage(game, state.range());
            state.ResumeTiming();
            for (const game::Keys& keys : frames) game.step_holding(keys);
            state.PauseTiming();
            if (game::current_room() != game::room::r_select) {
                return state.SkipWithError("the stage was not cleared");
            }
        }
        state.ResumeTiming();
    }
    state.counters["frames"] = frames.size();
}
BENCHMARK(stage)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

// A frame of the real game, in every stage that has a route. The bot plays, and its own time is left out.
#include <benchmark/benchmark.h>

#include "tests/game/bot/run.h"

namespace bench {
namespace {

using Game = skl::test::Standalone<game::GameTest>;
using game::bot::Route;
using game::bot::Run;

int count_frames(const Route& route) {
    Game game;
    int frames = 0;
    for (Run run(game, choices_for(route)); run.in_stage(); run.step()) ++frames;
    return frames;
}

void stage(benchmark::State& state, const Route* route) {
    const int frames = count_frames(*route);
    while (state.KeepRunningBatch(frames)) {
        state.PauseTiming();
        {
            Game game;
            Run run(game, choices_for(*route));
            // Recorded keys will not do: without the bot looking on, a stage can take another course.
            while (run.in_stage()) {
                const game::Keys keys = run.choose_keys();
                state.ResumeTiming();
                game.step_holding(keys);
                state.PauseTiming();
            }
            if (!run.cleared()) return state.SkipWithError("the stage was not cleared");
        }
        state.ResumeTiming();
    }
    state.counters["frames"] = frames;
}

void register_stage(const Route& route) {
    benchmark::RegisterBenchmark(("stage/" + route.name()).c_str(), stage, &route)
        ->Unit(benchmark::kMillisecond);
}

[[maybe_unused]] const bool kRegistered = (game::bot::for_every_route(register_stage), true);

}  // namespace
}  // namespace bench

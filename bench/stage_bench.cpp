// A frame of the real game, in every stage that has a route. The bot plays the stage once; what is timed is
// the replay of its keys.
#include <benchmark/benchmark.h>

#include "tests/game/bot/run.h"

namespace bench {
namespace {

using Game = skl::test::Standalone<game::GameTest>;
using game::bot::Route;
using game::bot::Run;

std::vector<game::Keys> record_stage(const Route& route) {
    Game game;
    std::vector<game::Keys> frames;
    for (Run run(game, choices_for(route)); run.in_stage();) frames.push_back(run.step());
    return frames;
}

void stage(benchmark::State& state, const Route* route) {
    const std::vector<game::Keys> frames = record_stage(*route);
    while (state.KeepRunningBatch(frames.size())) {
        state.PauseTiming();
        {
            Game game;
            const Run run(game, choices_for(*route));
            state.ResumeTiming();
            for (const game::Keys& keys : frames) game.step_holding(keys);
            state.PauseTiming();
            if (!run.cleared()) return state.SkipWithError("the stage was not cleared");
        }
        state.ResumeTiming();
    }
    state.counters["frames"] = frames.size();
}

void register_stage(const Route& route) {
    benchmark::RegisterBenchmark(("stage/" + route.name()).c_str(), stage, &route)
        ->Unit(benchmark::kMillisecond);
}

[[maybe_unused]] const bool kRegistered = (game::bot::for_every_route(register_stage), true);

}  // namespace
}  // namespace bench

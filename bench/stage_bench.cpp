// A frame of the real game, in every stage that has a route. The bot plays, and its own time is left out.
#include <benchmark/benchmark.h>

#include <chrono>

#include "runtime/platform/process.h"
#include "tests/game/bot/run.h"

namespace bench {
namespace {

using Game = skl::test::Standalone<game::GameTest>;
using game::bot::Route;
using game::bot::Run;

struct FirstRun {
    int frames = 0;
    uint64_t most_memory = 0;  // without what a driver would hold; the process must not have played before
};

FirstRun play_once(const Route& route) {
    Game game;
    FirstRun result;
    uint64_t peak = 0;
    for (Run run(game, choices_for(route)); run.in_stage(); run.step()) {
        ++result.frames;
        const uint64_t now = skl::Process_GetMemoryUsage().peak;
        if (std::exchange(peak, now) < now)
            result.most_memory = std::max(result.most_memory, now - game.gpu().texture_bytes());
    }
    return result;
}

void stage(benchmark::State& state, const Route* route) {
    using Clock = std::chrono::steady_clock;
    const auto [frames, most_memory] = play_once(*route);
    std::chrono::duration<double, std::milli> longest{};  // room changes aside
    while (state.KeepRunningBatch(frames)) {
        state.PauseTiming();
        {
            Game game;
            Run run(game, choices_for(*route));
            // Recorded keys will not do: without the bot looking on, a stage can take another course.
            while (run.in_stage()) {
                const game::Keys keys = run.choose_keys();
                const int room = game::current_room();
                state.ResumeTiming();
                const Clock::time_point start = Clock::now();
                game.step_holding(keys);
                const auto taken = Clock::now() - start;
                state.PauseTiming();
                if (game::current_room() == room) longest = std::max<decltype(longest)>(longest, taken);
            }
            if (!run.cleared()) return state.SkipWithError("the stage was not cleared");
        }
        state.ResumeTiming();
    }
    state.counters["frames"] = frames;
    state.counters["longest_ms"] = longest.count();
    state.counters["peak_MB"] = most_memory / 1e6;
}

void register_stage(const Route& route) {
    benchmark::RegisterBenchmark(("stage/" + route.name()).c_str(), stage, &route)
        ->Unit(benchmark::kMillisecond);
}

[[maybe_unused]] const bool kRegistered = (game::bot::for_every_route(register_stage), true);

}  // namespace
}  // namespace bench

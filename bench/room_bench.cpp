// The change from the weapon selection to a stage, up to the end of its first drawn frame.
#include <benchmark/benchmark.h>

#include "game/campaigns.h"
#include "runtime/platform/process.h"
#include "tests/game/game_test.h"

namespace bench {
namespace {

void room_change(benchmark::State& state) {
    skl::test::Standalone<game::GameTest> game;
    game.enter(game::room::r_title);
    for (auto _ : state) {
        state.PauseTiming();
        game.enter(game::room::r_select);
        game.step();
        state.ResumeTiming();
        game.enter(game::kStoryStages[state.range() - 1].room);
        game.step();
    }
    state.counters["peak_MB"] = skl::Process_GetMemoryUsage().peak / 1e6;
}
BENCHMARK(room_change)->DenseRange(1, std::size(game::kStoryStages))->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

// The change from the weapon selection to a stage, up to the end of its first drawn frame.
#include <benchmark/benchmark.h>

#include "runtime/platform/process.h"
#include "tests/game/game_test.h"

namespace bench {
namespace {

constexpr int kStages[] = {game::room::r_stage00, game::room::r_stage01, game::room::r_stage02,
                           game::room::r_stage03, game::room::r_stage04, game::room::r_stage05,
                           game::room::r_stage06, game::room::r_stage07, game::room::r_stage08,
                           game::room::r_stage09, game::room::r_stage10, game::room::r_stage11};

void room_change(benchmark::State& state) {
    skl::test::Standalone<game::GameTest> game;
    game.enter(game::room::r_title);
    for (auto _ : state) {
        state.PauseTiming();
        game.enter(game::room::r_select);
        game.step();
        state.ResumeTiming();
        game.enter(kStages[state.range() - 1]);
        game.step();
    }
    state.counters["peak_MB"] = skl::Process_GetMemoryUsage().peak / 1e6;
}
BENCHMARK(room_change)->DenseRange(1, std::size(kStages))->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

// A frame of sequences that play, without drawing. Each has three sprites that move, turn and grow.
#include <benchmark/benchmark.h>

#include "bench/swarm.h"

namespace bench {
namespace {

using pack::Track;
using skl::test::call;

constexpr int kLength = 120;

Track animated(Track::Parameter kind, float from, float to) {
    const pack::CurveChannel there_and_back{{{0, from}, {0.5, to}, {1, from}},
                                            pack::CurveChannel::kCatmullRom};
    return {Track::kReal, {{0, kLength, {{.curve = pack::Curve{"", {there_and_back}}}}}}, {}, kind};
}

void sequences(benchmark::State& state) {
    const Track sprite{Track::kGraphic,
                       {{0, kLength, {{.index = 0}}}},
                       {animated(Track::kPosition, 0, 100), animated(Track::kRotation, 0, 360),
                        animated(Track::kScale, 1, 2)}};
    Engine engine;
    engine.game.sequences = {{"q_dance", kLength, {sprite, sprite, sprite}, pack::Sequence::kLoop}};
    start_swarm(engine, false);
    const skl::RValue layer = call("layer_create", 0);
    for (int i = 0; i < state.range(); ++i) {
        const skl::RValue element = call("layer_sequence_create", layer, i % kViewWidth, i % kViewHeight, 0);
        call("layer_sequence_headpos", element, i * 37 % kLength);
    }
    for (auto _ : state) engine.step();
}
BENCHMARK(sequences)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

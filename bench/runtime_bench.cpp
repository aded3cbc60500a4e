// Steps, collisions, the collector and the mixer. docs/performance.md has the targets and the last figures.
#include <benchmark/benchmark.h>

#include "bench/swarm.h"

namespace bench {
namespace {

using benchmark::Counter;
using skl::test::call;

void step(benchmark::State& state) {
    Engine engine;
    start_swarm(engine, false);
    add_to_swarm(kBouncer, state.range());
    for (auto _ : state) engine.step();
    state.counters["per_instance"] =
        Counter(state.range(), Counter::kIsIterationInvariantRate | Counter::kInvert);
}
BENCHMARK(step)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

void collide(benchmark::State& state) {
    Engine engine;
    start_swarm(engine, false);
    add_to_swarm(kShot, state.range());
    add_to_swarm(kTarget, state.range() / 10);
    for (auto _ : state) engine.step();
}
BENCHMARK(collide)->Arg(2000)->Unit(benchmark::kMillisecond);

void collect(benchmark::State& state) {
    skl::test::Standalone<skl::test::CoreTest> core;
    const skl::Rooted live(skl::RValue_MakeArray());
    for (int i = 0; i < state.range(); ++i) {
        skl::ZVObjectBase* object = skl::Struct_Create();
        object->SetMember("number", i);
        object->SetMember("neighbour", i > 0 ? live->array()->items.back() : 0);
        live->array()->items.push_back(object);
    }
    for (auto _ : state) {
        skl::Struct_Create();  // so that there is something to sweep
        skl::GC_CollectAll();
    }
}
BENCHMARK(collect)->Arg(100000)->Unit(benchmark::kMillisecond);

void mix(benchmark::State& state) {
    constexpr int kSourceRate = 22050;
    std::vector<int16_t> wave(kSourceRate);
    for (size_t i = 0; i < wave.size(); ++i) wave[i] = static_cast<int16_t>(i * 200 % 4000 - 2000);

    Engine engine;
    engine.game.sounds = {{.name = "snd_buzz", .data = pack::wav_image(wave, 1, kSourceRate)}};
    engine.setup.audio = skl::AudioOutput::Offline;
    engine.load();
    for (int voice = 0; voice < state.range(); ++voice) {
        call("audio_sound_pitch", call("audio_play_sound", 0, 1, true), 0.7 + voice * 0.005);
    }
    for (auto _ : state) benchmark::DoNotOptimize(skl::Audio_MixOffline(skl::SoundFormat().rate));
}
BENCHMARK(mix)->Arg(128)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

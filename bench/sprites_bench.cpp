// Whole frames of moving sprites, and the same quads sent straight to OpenGL. Both use the display when there
// is one, and an offscreen window otherwise.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include "bench/raw_quads.h"
#include "bench/swarm.h"
#include "runtime/world/instances/commands.h"

namespace bench {
namespace {

// The first steps take the squares off their whole pixels, and some of them across the view's edge.
void start_sprites(Engine& engine, int count) {
    start_swarm(engine, true);
    add_to_swarm(kBouncer, count);
    engine.step(15);
}

void sprites(benchmark::State& state) {
    Engine engine;
    start_sprites(engine, state.range());
    for (auto _ : state) {
        engine.step();
        glFinish();
    }
}

void sprites_raw(benchmark::State& state) {
    // The engine only lends its window and the places of the squares.
    Engine engine;
    start_sprites(engine, state.range());
    RawQuads quads;
    for (const skl::CInstance* square : skl::Instance_GetActiveList())
        quads.add(square->i_x, square->i_y, kSide, 0xFFFFFFFF);
    quads.measure(state);
}

BENCHMARK(sprites)->Arg(200)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(sprites_raw)->Arg(200)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

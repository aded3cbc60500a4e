// A steady stream of particles from the middle of the view: its step alone, and whole frames of it.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include "bench/raw_quads.h"
#include "bench/swarm.h"
#include "runtime/particles/system.h"

namespace bench {
namespace {

using skl::test::call;

constexpr int kLife = 100;

// Gives the system, once as many particles die in a step as are born.
int start_stream(int count, double gravity = 0) {
    const skl::RValue type = call("part_type_create");
    call("part_type_sprite", type, kMoteSprite, false, false, false);
    call("part_type_life", type, kLife, kLife);
    call("part_type_speed", type, 1, 2, 0, 0);
    call("part_type_direction", type, 0, 360, 0, 0);
    call("part_type_colour3", type, 0xFFFFFF, 0x00C0FF, 0x2020C0);
    call("part_type_alpha3", type, 1, 0.8, 0.2);
    call("part_type_gravity", type, gravity, 270);

    const skl::RValue system = call("part_system_create"), emitter = call("part_emitter_create", system);
    call("part_emitter_region", system, emitter, kViewWidth / 2, kViewWidth / 2, kViewHeight / 2,
         kViewHeight / 2, 0, 0);
    call("part_emitter_stream", system, emitter, type, count / kLife);
    for (int step = 0; step < kLife; ++step) call("part_system_update", system);
    return skl::to_int(system.number());
}

void step_stream(benchmark::State& state, double gravity) {
    Engine engine;
    start_swarm(engine, false);
    const int system = start_stream(state.range(), gravity);
    for (auto _ : state) skl::ParticleSystem_Update(system);
    state.counters["alive"] = skl::ParticleSystem_CountParticles(system);
}

void particles_step(benchmark::State& state) { step_stream(state, 0); }
void particles_step_gravity(benchmark::State& state) { step_stream(state, 0.05); }

void particles(benchmark::State& state) {
    Engine engine;
    start_swarm(engine, true);
    start_stream(state.range());
    engine.step();
    for (auto _ : state) {
        engine.step();
        glFinish();
    }
}

// Like the engine, it leaves out what has left the view.
void particles_raw(benchmark::State& state) {
    Engine engine;
    start_swarm(engine, true);
    const int system = start_stream(state.range());
    RawQuads quads;
    for (const skl::Particle& mote : skl::ParticleSystem_Get(system)->emitters[0].particles) {
        if (mote.y > -kMoteSide && mote.y < kViewHeight)
            quads.add(mote.x, mote.y, kMoteSide, skl::Colour_WithAlpha(mote.colour, mote.alpha));
    }
    quads.measure(state);
}

BENCHMARK(particles_step)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(particles_step_gravity)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(particles)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(particles_raw)->Arg(10000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

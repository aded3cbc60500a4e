// A pyramid of boxes, through the runtime and on the bare library, and a liquid settling in a tank.
#include <benchmark/benchmark.h>
#include <box2d/box2d.h>

#include "runtime/world/world.h"
#include "tests/runtime/physics/physics_test.h"

namespace bench {
namespace {

using skl::Point;
using skl::test::call;
using Scene = skl::test::Standalone<skl::test::PhysicsTest>;

constexpr float kScale = 0.1f;
constexpr float kHalfSide = 5;
constexpr Point kFloor = {320, 460}, kFloorHalfSize = {320, 10};
constexpr int kWarmUpFrames = 60;
// The same stretch of each simulation is timed, however fast it runs.
constexpr int kTimedFrames = 240;

// The centres of that many boxes, in pixels, from the bottom row up.
std::vector<Point> pyramid(int boxes) {
    const int rows = static_cast<int>(std::sqrt(2 * boxes));
    std::vector<Point> centres;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < rows - row; ++column) {
            centres.push_back({kFloor.x + kHalfSide * (2 * column + row + 1 - rows),
                               kFloor.y - kFloorHalfSize.y - kHalfSide * (2 * row + 1)});
        }
    }
    return centres;
}

template <typename Frame>
void time_frames(benchmark::State& state, Frame frame) {
    for (int i = 0; i < kWarmUpFrames; ++i) frame();
    for (auto _ : state) frame();
}

void start(Scene& scene) {
    scene.boot();
    skl::g_World.globals.draw_events_enabled = false;
}

void physics(benchmark::State& state) {
    Scene scene;
    start(scene);
    scene.floor_at(kFloor.y - kFloorHalfSize.y);
    for (const Point centre : pyramid(state.range())) scene.crate(centre.x, centre.y);
    time_frames(state, [&] {
        call("physics_world_gravity", 0, 10);
        scene.step();
    });
}
BENCHMARK(physics)->Arg(820)->Iterations(kTimedFrames)->Unit(benchmark::kMillisecond);

void physics_raw(benchmark::State& state) {
    b2World world({0, 10});
    const auto add_box = [&](Point centre, Point half_size, float density) {
        b2BodyDef body;
        body.type = density > 0 ? b2_dynamicBody : b2_staticBody;
        body.position = {centre.x * kScale, centre.y * kScale};
        b2PolygonShape box;
        box.SetAsBox(half_size.x * kScale, half_size.y * kScale);
        world.CreateBody(&body)->CreateFixture(&box, density);
    };
    add_box(kFloor, kFloorHalfSize, 0);
    for (const Point centre : pyramid(state.range())) add_box(centre, {kHalfSide, kHalfSide}, 1);
    time_frames(state, [&] {
        for (b2Body* body = world.GetBodyList(); body; body = body->GetNext()) body->SetAwake(true);
        world.Step(1.0f / 60, 10, 10);
    });
}
BENCHMARK(physics_raw)->Arg(820)->Iterations(kTimedFrames)->Unit(benchmark::kMillisecond);

// A square block, with a particle every 3 pixels, collapses in a tank twice as wide.
void liquid(benchmark::State& state) {
    Scene scene;
    start(scene);
    const float side = 3 * (std::sqrt(static_cast<float>(state.range())) + 2);
    scene.body(Scene::kWall, 0, 0,
               Scene::with_points(Scene::fixture(0, "chain", true),
                                  {{0, -side}, {2 * side, -side}, {2 * side, side + 3}, {0, side + 3}}));
    call("physics_particle_set_radius", 2);
    call("physics_particle_set_max_count", state.range());
    call("physics_particle_group_begin", 0, 0, side / 2 + 3, side / 2, 0, 0, 0, 0, 0, 1, 1, 0);
    call("physics_particle_group_box", side / 2, side / 2);
    call("physics_particle_group_end");
    time_frames(state, [&] { scene.step(); });
    state.counters["particles"] = call("physics_particle_count").real();
}
BENCHMARK(liquid)->Arg(5000)->Arg(20000)->Iterations(kTimedFrames)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

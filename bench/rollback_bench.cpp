// What one rollback costs besides the frames that run again: a state is saved into the ring and restored.
#include <benchmark/benchmark.h>

#include "bench/swarm.h"
#include "runtime/rollback/game_listener.h"
#include "runtime/rollback/session/sync.h"
#include "runtime/world/instances/commands.h"

namespace bench {
namespace {

using skl::RValue;

void give_ten_variables(skl::CInstance& instance, const skl::CInstance& target) {
    for (const char* name : {"hp", "xspd", "yspd", "age", "damage", "owner"})
        instance.SetMember(name, instance.i_x);
    instance.SetMember("airborne", RValue::boolean(true));
    instance.SetMember("state", "walking");
    instance.SetMember("target", target.Reference());
    instance.SetMember("muzzle", skl::test::array_of(12, -20));
}

void rollback(benchmark::State& state) {
    Engine engine;
    engine.game.sprites = {{.name = "s_square"}};
    engine.game.objects = {pack::ObjectRecord{.name = "o_managed", .sprite = 0, .managed = true}};
    engine.game.rooms = {{.name = "r_arena"}};
    engine.boot();
    skl::test::call("rollback_create_game", 2);
    const skl::CInstance* previous = nullptr;
    for (int i = 0; i < state.range(); ++i) {
        skl::CInstance* instance = skl::Command_InstanceCreateDepth(0, i % kViewWidth, i % kViewHeight, 0);
        give_ten_variables(*instance, previous ? *previous : *instance);
        previous = instance;
    }

    skl::Rollback::SKSessionListener listener;
    skl::Sync sync;
    sync.Configure(listener);
    for (auto _ : state) {
        sync.NextFrame();
        sync.RestoreFrame(sync.FrameCount());
        skl::GC_Collect();
    }
}
BENCHMARK(rollback)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

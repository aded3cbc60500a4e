// A frame of skeletons that are animated and turned into vertices, on the device that draws nothing. Each is
// a ribbon: a chain of 30 bones that all sway, under a mesh of 100 vertices that follow two bones each.
#include <benchmark/benchmark.h>

#include "bench/swarm.h"
#include "runtime/base/text.h"
#include "runtime/graphics/images/codecs.h"
#include "tests/support/sample_rig.h"

namespace bench {
namespace {

using skl::format;

constexpr int kBones = 30, kBoneLength = 2;
constexpr int kColumns = 20, kRows = 5;
constexpr int kTriangles = (kColumns - 1) * (kRows - 1) * 2;

template <typename Item>
std::string joined(int count, Item item) {
    std::string text;
    for (int i = 0; i < count; ++i) text += (i ? "," : "") + item(i);
    return text;
}

std::string ribbon_mesh() {
    const std::string uvs = joined(kColumns * kRows, [](int vertex) {
        return format("%g,%g", vertex / kRows / (kColumns - 1.0), vertex % kRows / (kRows - 1.0));
    });
    const std::string vertices = joined(kColumns * kRows, [](int vertex) {
        const int bone = vertex / kRows * (kBones - 1) / kColumns, y = vertex % kRows;
        return format("2, %d,1,%d,0.5, %d,-1,%d,0.5", bone, y, bone + 1, y);
    });
    const std::string triangles = joined(kTriangles / 2, [](int cell) {
        const int a = cell + cell / (kRows - 1), b = a + kRows;
        return format("%d,%d,%d, %d,%d,%d", a, a + 1, b, b, a + 1, b + 1);
    });
    return format(R"({"type":"mesh", "uvs":[%s], "vertices":[%s], "triangles":[%s]})", uvs.c_str(),
                  vertices.c_str(), triangles.c_str());
}

std::string ribbon_rig() {
    const std::string bones = joined(kBones - 1, [](int parent) {
        return format(R"({"name":"%d", "parent":"%d", "x":%d})", parent + 1, parent, kBoneLength);
    });
    const std::string keys = joined(kBones, [](int bone) {
        return format(R"("%d": {"rotate": [{"curve":[0.2,0,0.3,9]}, {"time":0.5, "value":9}, {"time":1}],
                                "translate": [{}, {"time":0.5, "x":1, "y":1}, {"time":1}]})",
                      bone);
    });
    return format(
        R"({"bones": [{"name":"0"}, %s], "slots": [{"name":"cloth", "bone":"0", "attachment":"red"}],
                      "skins": [{"name":"default", "attachments": {"cloth": {"red": %s}}}],
                      "animations": {"sway": {"bones": {%s}}}})",
        bones.c_str(), ribbon_mesh().c_str(), keys.c_str());
}

void skeletons(benchmark::State& state) {
    Engine engine;
    pack::GameFile& game = engine.game;
    game.textures.add_page({skl::PNG_Encode(skl::test::parts_page())});
    const int page = game.textures.add_entry({.width = 32, .height = 16});
    game.sprites = {skl::test::skeleton_sprite("s_ribbon", ribbon_rig(), page)};
    game.objects = {pack::ObjectRecord{.name = "o_ribbon", .sprite = 0}};
    game.rooms = {{.name = "r_ribbons", .width = kViewWidth, .height = kViewHeight}};
    engine.boot();
    for (int i = 0; i < state.range(); ++i) {
        skl::test::call("instance_create_depth", i * 37 % kViewWidth, i * 101 % kViewHeight, 0, 0);
        engine.step();  // so that they are out of step
    }
    const int64_t before = engine.gpu().counts.vertices;
    for (auto _ : state) engine.step();
    if (engine.gpu().counts.vertices - before < state.iterations() * state.range() * kTriangles * 3)
        state.SkipWithError("not all were drawn");
}
BENCHMARK(skeletons)->Arg(200)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace bench

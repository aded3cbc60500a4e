// The floor for the drawing benchmarks: ready-made quads, sent straight to OpenGL in one call.
#pragma once

#include <benchmark/benchmark.h>

#include <vector>

#include "runtime/graphics/vertex_format.h"

namespace bench {

class RawQuads {
public:
    // In the room's coordinates. Each shows the whole of a plain texture.
    void add(float left, float top, float side, uint32_t colour);

    // Each iteration is a frame of them, in the window that the swarm's engine has open.
    void measure(benchmark::State& state) const;

private:
    std::vector<skl::TexturedVertex> vertices_;
};

}  // namespace bench

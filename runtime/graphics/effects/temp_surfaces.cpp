#include "runtime/graphics/effects/temp_surfaces.h"

#include <vector>

#include "runtime/graphics/surface.h"

namespace skl {
namespace {

constexpr int kIdleFramesKept = 2;

struct TempSurface {
    int width, height;
    int surface;
    bool in_use = true;
    int idle_frames = 0;
};

std::vector<TempSurface> g_pool;

}  // namespace

int TempSurface_Acquire(int width, int height) {
    for (TempSurface& entry : g_pool) {
        if (entry.in_use || entry.width != width || entry.height != height ||
            !GR_Surface_Exists(entry.surface))
            continue;
        entry = {width, height, entry.surface};
        return entry.surface;
    }
    g_pool.push_back({width, height, GR_Surface_Create(width, height)});
    return g_pool.back().surface;
}

void TempSurface_Release(int surface) {
    for (TempSurface& entry : g_pool) {
        if (entry.surface == surface) entry.in_use = false;
    }
}

void TempSurface_Purge() {
    for (TempSurface& entry : g_pool) {
        if (!entry.in_use && ++entry.idle_frames > kIdleFramesKept) GR_Surface_Free(entry.surface);
    }
    std::erase_if(g_pool, [](const TempSurface& entry) { return !GR_Surface_Exists(entry.surface); });
}

void TempSurface_FreeAll() {
    for (const TempSurface& entry : g_pool) GR_Surface_Free(entry.surface);
    g_pool.clear();
}

}  // namespace skl

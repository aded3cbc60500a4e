#include "runtime/graphics/timing_bars.h"

#include <array>

#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr size_t kMostBars = 1024;

struct Timings {
    bool started = false;
    size_t count = 0;
    size_t depth = 0;
    std::array<TimingBar, kMostBars> bars{};
    std::array<TimingBar*, kMostBars> open{};
} g_timings;

}  // namespace

void Debug_ResetTimings() {
    g_timings.started = true;
    g_timings.count = g_timings.depth = 0;
    Debug_TimingBegin(kBarTotal);
}

bool Debug_TimingBegin(TimingLabel label) {
    if (!g_timings.started) Debug_ResetTimings();
    if (g_timings.count == kMostBars) return false;
    const int64_t now = Timing_GetMicroseconds();
    TimingBar& bar = g_timings.bars[g_timings.count++] = {now, now, label};
    g_timings.open[g_timings.depth++] = &bar;
    return true;
}

void Debug_TimingEnd() {
    if (g_timings.depth > 0) g_timings.open[--g_timings.depth]->end = Timing_GetMicroseconds();
}

std::span<const TimingBar> Debug_FinishTimings() {
    if (!g_timings.started) Debug_ResetTimings();
    while (g_timings.depth > 0) Debug_TimingEnd();
    g_timings.started = false;
    return std::span(g_timings.bars).first(g_timings.count);
}

}  // namespace skl

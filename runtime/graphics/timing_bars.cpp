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
} timings;

}  // namespace

void Debug_ResetTimings() {
    timings.started = true;
    timings.count = timings.depth = 0;
    Debug_TimingBegin(kBarTotal);
}

bool Debug_TimingBegin(TimingLabel label) {
    if (!timings.started) Debug_ResetTimings();
    if (timings.count == kMostBars) return false;
    const int64_t now = Timing_GetMicroseconds();
    TimingBar& bar = timings.bars[timings.count++] = {now, now, label};
    timings.open[timings.depth++] = &bar;
    return true;
}

void Debug_TimingEnd() {
    if (timings.depth > 0) timings.open[--timings.depth]->end = Timing_GetMicroseconds();
}

std::span<const TimingBar> Debug_FinishTimings() {
    if (!timings.started) Debug_ResetTimings();
    while (timings.depth > 0) Debug_TimingEnd();
    timings.started = false;
    return std::span(timings.bars).first(timings.count);
}

}  // namespace skl

#include "runtime/platform/clock.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace skl {
namespace {

using Steady = std::chrono::steady_clock;
using Microseconds = std::chrono::microseconds;

constexpr int64_t kLongestSleep = 3'000'000;

// Linux wakes a sleeper within a fraction of a millisecond; spinning for longer only burns a core.
constexpr int64_t kLongestSpin = 250;

const Steady::time_point g_base = Steady::now();
std::atomic<int> g_sleep_margin = kDefaultSleepMargin;

class SystemClock final : public Clock {
public:
    int64_t microseconds() override {
        return std::chrono::duration_cast<Microseconds>(Steady::now() - g_base).count();
    }

    void sleep(int64_t microseconds, bool precise) override {
        const Steady::time_point deadline = Steady::now() + Microseconds(microseconds);
        const int64_t spin = precise ? std::min(g_sleep_margin * int64_t{1000}, kLongestSpin) : 0;
        std::this_thread::sleep_until(deadline - Microseconds(std::max<int64_t>(spin, 0)));
        while (Steady::now() < deadline) std::this_thread::yield();
    }
};

SystemClock g_system_clock;
std::atomic<Clock*> g_clock = &g_system_clock;

}  // namespace

void Timing_SetClock(Clock* clock) { g_clock = clock ? clock : &g_system_clock; }

int64_t Timing_GetMicroseconds() { return g_clock.load()->microseconds(); }

void Timing_Sleep(int64_t microseconds, bool precise) {
    if (microseconds > 0) g_clock.load()->sleep(std::min(microseconds, kLongestSleep), precise);
}

int64_t Timing_BaseCount() { return g_base.time_since_epoch().count(); }

void Timing_SetSleepMargin(int milliseconds) { g_sleep_margin = milliseconds; }
int Timing_GetSleepMargin() { return g_sleep_margin; }

}  // namespace skl

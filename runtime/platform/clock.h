// Time and sleep. Everything that waits or measures goes through here, so a test can replace the clock.
#pragma once

#include <atomic>
#include <cstdint>

namespace skl {

class Clock {
public:
    virtual ~Clock() = default;
    virtual int64_t microseconds() = 0;
    // A precise sleep may spin for its last stretch in order not to wake late.
    virtual void sleep(int64_t microseconds, bool precise) = 0;
};

// A clock that moves only when it is told to or slept on.
class ManualClock final : public Clock {
public:
    int64_t microseconds() override { return now_; }
    void sleep(int64_t microseconds, bool) override { now_ += microseconds; }
    void advance(int64_t microseconds) { now_ += microseconds; }

private:
    std::atomic<int64_t> now_ = 0;
};

// Null restores the system's monotonic clock.
void Timing_SetClock(Clock* clock);

// Since the start of the process. Any thread may ask.
int64_t Timing_GetMicroseconds();

// Returns at once for 0 or less, and waits three seconds at the most.
void Timing_Sleep(int64_t microseconds, bool precise);

// The raw counter at the start of the process; differs from run to run.
int64_t Timing_BaseCount();

// The longest stretch, in milliseconds, that a precise sleep may spend spinning.
inline constexpr int kDefaultSleepMargin = 10;
void Timing_SetSleepMargin(int milliseconds);
int Timing_GetSleepMargin();

}  // namespace skl

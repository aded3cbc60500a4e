// Time sources: callbacks that run after a period of seconds or steps, in trees under the built-in sources.
//
// An index that names no source, or one of the wrong kind, prints a console message and changes nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "runtime/core/values/value.h"

namespace skl {

inline constexpr int kGlobalTimeSource = 0;  // follows real time
inline constexpr int kGameTimeSource = 1;    // follows delta_time, and can be paused
inline constexpr int64_t kRepeatForever = -1;

enum class TimeUnits { Seconds, Frames };
enum class TimeSourceState { Inactive, Active, Paused, Stopped };
enum class TimeExpiry { Nearest, After };

struct TimeSourceSettings {
    double period = 1;
    TimeUnits units = TimeUnits::Seconds;
    RValue callback;
    RValue arguments = RValue::unset();  // an array, or unset
    int64_t repetitions = 1;
    TimeExpiry expiry = TimeExpiry::After;
};

// At the start of every frame: the real time since the last one.
void TimeSource_AddRealTime(int64_t microseconds);
// The time-source stage of a step: hands the time down the trees and runs the callbacks that are due.
void TimeSource_Tick(int64_t delta_microseconds);
void TimeSource_FreeAll();

// These raise for bad settings, and give the new index or -1.
int TimeSource_Create(int parent, const TimeSourceSettings& settings);
int TimeSource_CallLater(double period, TimeUnits units, const RValue& callback, bool repeat);
void TimeSource_CallCancel(int index);

void TimeSource_Destroy(int index);
void TimeSource_DestroyTree(int index);
void TimeSource_Start(int index);
void TimeSource_Stop(int index);
void TimeSource_Pause(int index);
void TimeSource_Resume(int index);
void TimeSource_Reset(int index);
void TimeSource_Reconfigure(int index, const TimeSourceSettings& settings);

// Of a source made by a script. Times are in its units.
struct TimeSourceProgress {
    double period;
    double time_remaining;
    TimeUnits units;
    int64_t reps_completed;
    int64_t reps_remaining;  // or kRepeatForever
    int parent;
};

bool TimeSource_Exists(int index);
std::optional<TimeSourceProgress> TimeSource_GetProgress(int index);
std::optional<TimeSourceState> TimeSource_GetState(int index);
std::optional<std::vector<int>> TimeSource_GetChildren(int index);
int TimeSource_CountAll();  // without the built-in ones

}  // namespace skl

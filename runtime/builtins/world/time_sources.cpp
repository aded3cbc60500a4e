// Time sources and delayed calls.
#include <limits>

#include "runtime/builtins/builtins.h"
#include "runtime/world/time/time_source.h"

namespace skl {
namespace {

std::optional<TimeSourceSettings> read_settings(const Args& args) {
    if (args.count() < 4 || args.count() > 7) {
        Error_Raise("%s: 4-7 arguments are required", args.function());
        return std::nullopt;
    }
    TimeSourceSettings settings{args.real(1), static_cast<TimeUnits>(args.int32(2)), args[3]};
    if (args.has(4)) settings.arguments = args[4];
    if (args.has(5)) settings.repetitions = args.int64(5);
    if (args.has(6)) settings.expiry = static_cast<TimeExpiry>(args.int32(6));
    return settings;
}

template <void (*Operation)(int)>
void control(SKL_NATIVE_PARAMETERS) {
    Operation(args.int32(0));
}

template <auto Field>
void get_progress(SKL_NATIVE_PARAMETERS) {
    const auto progress = TimeSource_GetProgress(args.int32(0));
    if (!progress) return;
    const auto value = static_cast<double>((*progress).*Field);
    if (value != kRepeatForever) result = value;
}

}  // namespace

SKL_BUILTIN_GROUP(Time) {
    Code_Function_Register("time_source_start", control<TimeSource_Start>, 1);
    Code_Function_Register("time_source_stop", control<TimeSource_Stop>, 1);
    Code_Function_Register("time_source_pause", control<TimeSource_Pause>, 1);
    Code_Function_Register("time_source_resume", control<TimeSource_Resume>, 1);
    Code_Function_Register("time_source_reset", control<TimeSource_Reset>, 1);
    Code_Function_Register("call_cancel", control<TimeSource_CallCancel>, 1);

    using Progress = TimeSourceProgress;
    Code_Function_Register("time_source_get_period", get_progress<&Progress::period>, 1);
    Code_Function_Register("time_source_get_reps_completed", get_progress<&Progress::reps_completed>, 1);
    Code_Function_Register("time_source_get_reps_remaining", get_progress<&Progress::reps_remaining>, 1);
    Code_Function_Register("time_source_get_units", get_progress<&Progress::units>, 1);
    Code_Function_Register("time_source_get_time_remaining", get_progress<&Progress::time_remaining>, 1);
    Code_Function_Register("time_source_get_parent", get_progress<&Progress::parent>, 1);
}

SKL_BUILTIN(time_source_create, kAnyCount) {
    if (const auto settings = read_settings(args)) result = TimeSource_Create(args.int32(0), *settings);
}

SKL_BUILTIN(time_source_reconfigure, kAnyCount) {
    if (const auto settings = read_settings(args)) TimeSource_Reconfigure(args.int32(0), *settings);
}

SKL_BUILTIN(time_source_destroy, kAnyCount) {
    (args.boolean_or(1, false) ? TimeSource_DestroyTree : TimeSource_Destroy)(args.int32(0));
}

SKL_BUILTIN(time_source_get_state, 1) {
    if (const auto state = TimeSource_GetState(args.int32(0))) result = static_cast<int>(*state);
}

SKL_BUILTIN(time_source_get_children, 1) {
    if (const auto children = TimeSource_GetChildren(args.int32(0)))
        result = RValue_MakeArray(std::vector<RValue>(children->begin(), children->end()));
}

SKL_BUILTIN(time_source_exists, 1) { result = RValue::boolean(TimeSource_Exists(args.int32(0))); }

SKL_BUILTIN(time_seconds_to_bpm, 1) {
    const double value = args.real(0);
    result = value > 0 ? 60 / value : std::numeric_limits<double>::infinity();
}
SKL_BUILTIN_ALIAS(time_bpm_to_seconds, time_seconds_to_bpm, 1);

SKL_BUILTIN(call_later, kAnyCount) {
    const double period = args.real(0);
    const auto units = static_cast<TimeUnits>(args.int32(1));
    result = TimeSource_CallLater(period, units, args[2], args.count() == 4 && args.boolean(3));
}

}  // namespace skl

// How time sources count, change state and fire.
#include "runtime/world/time/time_source_tree.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"

namespace skl {
namespace {

constexpr double kMicrosecondsPerSecond = 1e6;
constexpr double kShortestSeconds = 1e-6;
constexpr int64_t kLongestPeriod = 0x7FFFFFFFFFFFFC00;

void warn_about_period(double period, TimeUnits units) {
    if (units == TimeUnits::Seconds) {
        if (period < kShortestSeconds)
            g_ReleaseConsole.Output(
                "Warning: Second-based time source period was too low and will be clipped (min: 1e-6).\n");
    } else if (period < 1) {
        g_ReleaseConsole.Output(
            "Warning: Frame-based time source period was too low and will be clipped (min: 1).\n");
    } else if (period != std::floor(period)) {
        g_ReleaseConsole.Output(
            "Warning: Non-integral period for a frame-based time source will be converted to an integer.\n");
    }
}

double ticks_per_unit(TimeUnits units) { return units == TimeUnits::Seconds ? kMicrosecondsPerSecond : 1; }

}  // namespace

void CTimeSource::DistributePending() {
    for (const auto& child : children) child->Advance(pending_);
    pending_ = 0;
}

void CTimeSource::ProcessChildren() {
    // Callbacks add and remove sources, so walk a copy. Removal marks a source, which then does nothing.
    const auto snapshot = children;
    for (const auto& child : snapshot) {
        if (!child->destroy_requested) {
            if (child->IsDue()) child->Fire();
            child->ProcessChildren();
        }
        if (child->destroy_requested) RemoveChild(*child);
    }
}

CTimeSource* CTimeSource::FindByIndex(int wanted) {
    if (index == wanted) return this;
    for (const auto& child : children)
        if (CTimeSource* found = child->FindByIndex(wanted)) return found;
    return nullptr;
}

void CTimeSource::RemoveChild(const CTimeSource& child) {
    const auto place =
        std::find_if(children.begin(), children.end(), [&](const auto& own) { return own.get() == &child; });
    if (place == children.end()) return;
    (*place)->destroy_requested = true;
    child.ForEachDescendant([](CConfigurableTimeSource& source) { source.destroy_requested = true; });
    children.erase(place);
}

void CStatefulTimeSource::Start() {
    state = TimeSourceState::Active;
    ForEachDescendant([](CConfigurableTimeSource& source) {
        if (!source.IsFinished()) source.state = TimeSourceState::Active;
    });
}

void CStatefulTimeSource::ChangeTreeState(TimeSourceState from, TimeSourceState to) {
    if (state == from) state = to;
    for (const auto& child : children) child->ChangeTreeState(from, to);
}

bool CConfigurableTimeSource::Validate(const TimeSourceSettings& settings) {
    if (settings.units != TimeUnits::Seconds && settings.units != TimeUnits::Frames) {
        Error_Raise("Illegal time source unit type: %d", static_cast<int>(settings.units));
        return false;
    }
    warn_about_period(settings.period, settings.units);
    if (!RValue_IsCallable(settings.callback))
        Error_Raise("Time source callback must be a method or function");
    else if (!settings.arguments.is_unset() && !settings.arguments.is_array())
        Error_Raise("Time source callback arguments must be an array");
    else if (settings.repetitions == 0 || settings.repetitions < kRepeatForever)
        Error_Raise("Illegal time source repetition value: %d", static_cast<int>(settings.repetitions));
    else if (settings.expiry != TimeExpiry::Nearest && settings.expiry != TimeExpiry::After)
        Error_Raise("Illegal time source expiry type: %d", static_cast<int>(settings.expiry));
    else
        return true;
    return false;
}

void CConfigurableTimeSource::Configure(const TimeSourceSettings& settings) {
    units_ = settings.units;
    period_ =
        std::clamp<int64_t>(to_int<int64_t>(settings.period * ticks_per_unit(units_)), 1, kLongestPeriod);
    repetitions_ = settings.repetitions;
    expiry_ = settings.expiry;
    callback_ = settings.callback;
    const RefDynamicArrayOfRValue* arguments = settings.arguments.array();
    arguments_ = RValue_MakeArray(arguments ? arguments->items : std::vector<RValue>());
    ResetSelf();
    ForEachDescendant([](CConfigurableTimeSource& source) { source.state = TimeSourceState::Inactive; });
}

void CConfigurableTimeSource::Advance(int64_t microseconds) {
    pending_ = microseconds;  // kept, because IsDue compares what is left with the length of a step
    if (state == TimeSourceState::Active) elapsed_ += units_ == TimeUnits::Seconds ? microseconds : 1;
    for (const auto& child : children) child->Advance(microseconds);
}

void CConfigurableTimeSource::Start() {
    if (IsFinished()) {
        remaining_ = repetitions_;
        elapsed_ = 0;
    }
    CStatefulTimeSource::Start();
}

void CConfigurableTimeSource::StopSelf() {
    if (state == TimeSourceState::Inactive || IsFinished()) return;
    state = TimeSourceState::Stopped;
    elapsed_ = 0;
}

void CConfigurableTimeSource::Stop() {
    StopSelf();
    ForEachDescendant([](CConfigurableTimeSource& source) { source.StopSelf(); });
}

void CConfigurableTimeSource::ResetSelf() {
    state = TimeSourceState::Inactive;
    remaining_ = repetitions_;
    elapsed_ = 0;
    completed_ = 0;
}

void CConfigurableTimeSource::Reset() {
    ResetSelf();
    ForEachDescendant([](CConfigurableTimeSource& source) { source.ResetSelf(); });
}

bool CConfigurableTimeSource::IsDue() const {
    if (state != TimeSourceState::Active) return false;
    if (elapsed_ >= period_) return true;
    if (expiry_ != TimeExpiry::Nearest || units_ != TimeUnits::Seconds) return false;
    const int64_t left = period_ - elapsed_;
    return left <= pending_ && left < pending_ - left;
}

void CConfigurableTimeSource::Exhaust() {
    state = TimeSourceState::Stopped;
    elapsed_ = period_;
}

void CConfigurableTimeSource::Fire() {
    ++completed_;
    if (remaining_ > 0) --remaining_;
    if (IsFinished())
        Exhaust();
    else
        elapsed_ = elapsed_ >= period_ ? elapsed_ % period_ : elapsed_ - period_;

    // Copies, since the callback may reconfigure this source.
    const RValue callback = *callback_;
    const std::vector<RValue> arguments = arguments_->array()->items;
    const ScopedValue running(callback_running_, true);
    VM_InvokeMethodValue(&GlobalObject(), &GlobalObject(), callback, arguments);
}

bool CConfigurableTimeSource::HasRunningCallback() const {
    return callback_running_ || std::any_of(children.begin(), children.end(),
                                            [](const auto& child) { return child->HasRunningCallback(); });
}

TimeSourceProgress CConfigurableTimeSource::Progress() const {
    const double scale = ticks_per_unit(units_);
    const double left = std::max(static_cast<double>(period_) - static_cast<double>(elapsed_), 0.0);
    return {static_cast<double>(period_) / scale, left / scale, units_, completed_, remaining_, parent.index};
}

}  // namespace skl

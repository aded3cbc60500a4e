// The nodes of the time-source trees. Only time_source.cpp uses them directly.
#pragma once

#include <memory>

#include "runtime/core/collector/gc.h"
#include "runtime/world/time/time_source.h"

namespace skl {

class CConfigurableTimeSource;

class CTimeSource {
public:
    explicit CTimeSource(int source_index) : index(source_index) {}
    virtual ~CTimeSource() = default;

    // A root collects time until DistributePending hands it to its children.
    virtual void Advance(int64_t microseconds) { pending_ += microseconds; }
    void DistributePending();
    void ProcessChildren();

    CTimeSource* FindByIndex(int wanted);
    void RemoveChild(const CTimeSource& child);

    // Visits all sources below this one, parents first.
    template <typename Visit>
    void ForEachDescendant(Visit visit) const;

    const int index;
    // Shared so that a walk can hold on to a source that a callback removes.
    std::vector<std::shared_ptr<CConfigurableTimeSource>> children;

protected:
    int64_t pending_ = 0;
};

class CStatefulTimeSource : public CTimeSource {
public:
    CStatefulTimeSource(int source_index, TimeSourceState first_state)
        : CTimeSource(source_index), state(first_state) {}

    // These apply to the descendants too. One that has finished stays so, unless it is started itself.
    virtual void Start();
    void Pause() { ChangeTreeState(TimeSourceState::Active, TimeSourceState::Paused); }
    void Resume() { ChangeTreeState(TimeSourceState::Paused, TimeSourceState::Active); }

    TimeSourceState state;

protected:
    void ChangeTreeState(TimeSourceState from, TimeSourceState to);
};

class CConfigurableTimeSource : public CStatefulTimeSource {
public:
    CConfigurableTimeSource(int source_index, CTimeSource& parent_source)
        : CStatefulTimeSource(source_index, TimeSourceState::Inactive), parent(parent_source) {}

    // Raises and gives false for settings that Configure cannot take.
    static bool Validate(const TimeSourceSettings& settings);
    void Configure(const TimeSourceSettings& settings);

    void Advance(int64_t microseconds) override;
    void Start() override;
    void Stop();
    void Reset();

    bool IsFinished() const { return remaining_ == 0; }
    bool IsDue() const;
    void Fire();
    bool HasRunningCallback() const;  // here or below
    TimeSourceProgress Progress() const;

    CTimeSource& parent;
    bool destroy_requested = false;

protected:
    virtual void Exhaust();

private:
    void ResetSelf();
    void StopSelf();

    int64_t elapsed_ = 0;  // like the period, in microseconds or steps
    int64_t period_ = 1;
    TimeUnits units_ = TimeUnits::Seconds;
    TimeExpiry expiry_ = TimeExpiry::After;
    int64_t repetitions_ = 1;
    int64_t remaining_ = 1;
    int64_t completed_ = 0;
    Rooted callback_;
    Rooted arguments_;
    bool callback_running_ = false;
};

// A delayed call: it is removed after its last firing.
class CSelfDestructingTimeSource final : public CConfigurableTimeSource {
public:
    using CConfigurableTimeSource::CConfigurableTimeSource;

private:
    void Exhaust() override { destroy_requested = true; }
};

template <typename Visit>
void CTimeSource::ForEachDescendant(Visit visit) const {
    for (const auto& child : children) {
        visit(*child);
        child->ForEachDescendant(visit);
    }
}

}  // namespace skl

// The three trees of time sources, and the operations that reach a source by its index.
#include "runtime/world/time/time_source.h"

#include "runtime/core/reports/console.h"
#include "runtime/world/time/time_source_tree.h"

namespace skl {
namespace {

constexpr int kCallLaterTimeSource = 2;

constexpr const char* kStateless = "Error: Cannot change the state of a stateless built-in time source\n";
constexpr const char* kCannotStop = "Error: Cannot stop a built-in time source\n";
constexpr const char* kCannotReset = "Error: Cannot reset a built-in time source\n";
constexpr const char* kCannotDestroy = "Error: Cannot destroy a built-in time source\n";

struct TimeSources {
    CTimeSource global{kGlobalTimeSource};
    CStatefulTimeSource game{kGameTimeSource, TimeSourceState::Active};
    CTimeSource call_later{kCallLaterTimeSource};
    int next_index = kCallLaterTimeSource + 1;
};

std::optional<TimeSources> g_sources;

TimeSources& sources() { return g_sources ? *g_sources : g_sources.emplace(); }

CTimeSource* TimeSource_Find(int index) {
    CTimeSource* found = sources().global.FindByIndex(index);
    if (!found) found = sources().game.FindByIndex(index);
    const auto* configurable = dynamic_cast<CConfigurableTimeSource*>(found);
    return configurable && configurable->destroy_requested ? nullptr : found;
}

// Explains on the console why there is no such source of this class.
template <typename Class>
Class* checked(CTimeSource* source, int index, const char* wrong_class) {
    auto* result = dynamic_cast<Class*>(source);
    if (!source)
        g_ReleaseConsole.Output("Error: Index %d does not correspond to an existing time source\n", index);
    else if (!result && wrong_class)
        g_ReleaseConsole.Output("%s", wrong_class);
    return result;
}

template <typename Class = CConfigurableTimeSource>
Class* find(int index, const char* wrong_class = nullptr) {
    return checked<Class>(TimeSource_Find(index), index, wrong_class);
}

template <typename Class>
Class* add_source(CTimeSource& parent, const TimeSourceSettings& settings) {
    if (!Class::Validate(settings)) return nullptr;
    const auto source = std::make_shared<Class>(sources().next_index++, parent);
    source->Configure(settings);
    parent.children.push_back(source);
    return source.get();
}

void destroy(CConfigurableTimeSource& source) {
    if (!source.HasRunningCallback()) return source.parent.RemoveChild(source);
    source.destroy_requested = true;
    source.ForEachDescendant([](CConfigurableTimeSource& below) { below.destroy_requested = true; });
}

}  // namespace

void TimeSource_AddRealTime(int64_t microseconds) {
    sources().global.Advance(microseconds);
    sources().call_later.Advance(microseconds);
}

void TimeSource_Tick(int64_t delta_microseconds) {
    TimeSources& all = sources();
    CTimeSource* const roots[] = {&all.global, &all.call_later, &all.game};
    all.game.Advance(delta_microseconds);
    for (CTimeSource* root : roots) root->DistributePending();
    for (CTimeSource* root : roots) root->ProcessChildren();
}

void TimeSource_FreeAll() { g_sources.reset(); }

int TimeSource_Create(int parent, const TimeSourceSettings& settings) {
    CTimeSource* owner = find<CTimeSource>(parent);
    const auto* source = owner ? add_source<CConfigurableTimeSource>(*owner, settings) : nullptr;
    return source ? source->index : -1;
}

int TimeSource_CallLater(double period, TimeUnits units, const RValue& callback, bool repeat) {
    auto* source = add_source<CSelfDestructingTimeSource>(
        sources().call_later,
        {.period = period, .units = units, .callback = callback, .repetitions = repeat ? kRepeatForever : 1});
    if (!source) return -1;
    source->Start();
    return source->index;
}

void TimeSource_CallCancel(int index) {
    CTimeSource* found = sources().call_later.FindByIndex(index);
    if (auto* source = checked<CConfigurableTimeSource>(found, index, kCannotDestroy)) destroy(*source);
}

void TimeSource_Destroy(int index) {
    auto* source = find(index, kCannotDestroy);
    if (!source) return;
    if (source->children.empty()) return destroy(*source);
    g_ReleaseConsole.Output(
        "Error: Cannot destroy the time source (index %d) until its children have been destroyed\n", index);
}

void TimeSource_DestroyTree(int index) {
    CTimeSource* top = find<CTimeSource>(index);
    if (!top) return;
    if (auto* source = dynamic_cast<CConfigurableTimeSource*>(top)) return destroy(*source);
    for (const auto& child : std::vector(top->children)) destroy(*child);
}

void TimeSource_Start(int index) {
    if (auto* source = find<CStatefulTimeSource>(index, kStateless)) source->Start();
}

void TimeSource_Pause(int index) {
    if (auto* source = find<CStatefulTimeSource>(index, kStateless)) source->Pause();
}

void TimeSource_Resume(int index) {
    if (auto* source = find<CStatefulTimeSource>(index, kStateless)) source->Resume();
}

void TimeSource_Stop(int index) {
    if (auto* source = find(index, kCannotStop)) source->Stop();
}

void TimeSource_Reset(int index) {
    if (auto* source = find(index, kCannotReset)) source->Reset();
}

void TimeSource_Reconfigure(int index, const TimeSourceSettings& settings) {
    auto* source = find(index, kCannotReset);
    if (source && CConfigurableTimeSource::Validate(settings)) source->Configure(settings);
}

bool TimeSource_Exists(int index) { return TimeSource_Find(index) != nullptr; }

std::optional<TimeSourceProgress> TimeSource_GetProgress(int index) {
    const auto* source = find(index);
    return source ? std::optional(source->Progress()) : std::nullopt;
}

std::optional<TimeSourceState> TimeSource_GetState(int index) {
    const auto* source = find<CStatefulTimeSource>(index);
    return source ? std::optional(source->state) : std::nullopt;
}

std::optional<std::vector<int>> TimeSource_GetChildren(int index) {
    const CTimeSource* source = find<CTimeSource>(index);
    if (!source) return std::nullopt;
    std::vector<int> indices;
    for (const auto& child : source->children) indices.push_back(child->index);
    return indices;
}

int TimeSource_CountAll() {
    int count = 0;
    TimeSources& all = sources();
    for (const CTimeSource* root : {&all.global, static_cast<CTimeSource*>(&all.game), &all.call_later})
        root->ForEachDescendant([&](const CTimeSource&) { ++count; });
    return count;
}

}  // namespace skl

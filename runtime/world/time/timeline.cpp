// Time lines: their moments, their table, and the stage that runs them.
#include "runtime/world/time/timeline.h"

#include <algorithm>

#include "runtime/core/calls/call.h"
#include "runtime/world/named_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

NamedTable<CTimeLine> g_time_lines;

// A moment may edit or delete the time line, so `line` is read only before the first one runs.
void step_time_line(CInstance& instance, const CTimeLine& line) {
    const PathAndTimeline before = instance.PathState();
    const float position = before.i_timelineposition;
    const float speed = before.i_timelinespeed;
    const bool forwards = speed >= 0;
    const auto last_step = static_cast<float>(line.GetLastStep());
    const auto perform = [&](int moment) {
        PerformTimeLineMoment(&instance, &instance, before.i_timelineindex, moment);
    };

    if (forwards) {
        // At rest it catches up with a position that a script has moved on.
        const int end = line.FirstMomentAtOrAfter(position + speed);
        int moment = line.FirstMomentAtOrAfter(speed == 0 ? before.i_timelineprevposition : position);
        while (moment < end) perform(moment++);
    } else {
        const int end = line.LastMomentAtOrBefore(position + speed);
        for (int moment = line.LastMomentAtOrBefore(position); moment > end; --moment) perform(moment);
    }

    PathAndTimeline& state = instance.MutablePathState();
    if (state.i_timelineposition == position) state.i_timelineposition += speed;
    state.i_timelineprevposition = position;
    if (!instance.HasFlag(InstanceFlag::kTimelineLoop)) return;
    if (forwards && state.i_timelineposition > last_step) state.i_timelineposition = 0;
    if (!forwards && state.i_timelineposition < 0) state.i_timelineposition = last_step;
}

}  // namespace

void CTimeLine::LoadFromChunk(DataReader& record) {
    moments_.resize(record.count(2 * sizeof(uint32_t)));
    for (Moment& moment : moments_) {
        moment.step = record.i32();
        moment.action.event.Read(record.record());
    }
}

MomentAction CTimeLine::GetMomentAction(int moment) const {
    return HasMoment(moment) ? moments_[moment].action : MomentAction();
}

int CTimeLine::FindMoment(int step) const {
    const int moment = FirstMomentAtOrAfter(step);
    return HasMoment(moment) && moments_[moment].step == step ? moment : -1;
}

int CTimeLine::FirstMomentAtOrAfter(double position) const {
    int moment = 0;
    while (HasMoment(moment) && moments_[moment].step < position) ++moment;
    return moment;
}

int CTimeLine::LastMomentAtOrBefore(double position) const {
    int moment = GetMomentCount() - 1;
    while (moment >= 0 && moments_[moment].step > position) --moment;
    return moment;
}

void CTimeLine::AddScriptMoment(int step, int script) {
    if (FindMoment(step) < 0)
        moments_.insert(moments_.begin() + FirstMomentAtOrAfter(step), {step, {.script = script}});
}

void CTimeLine::SetScriptMoment(int step, int script) {
    ClearMoment(step);
    AddScriptMoment(step, script);
}

void CTimeLine::ClearMoment(int step) {
    if (const int moment = FindMoment(step); moment >= 0) moments_.erase(moments_.begin() + moment);
}

void TimeLine_LoadChunk(Chunk chunk) { g_time_lines.load(chunk.body); }
void TimeLine_Free() { g_time_lines.clear(); }
int TimeLine_Add() { return g_time_lines.create(g_time_lines.count(), "__newtimeline"); }
bool TimeLine_Delete(int index) { return g_time_lines.remove(index); }
CTimeLine* TimeLine_Get(int index) { return g_time_lines.get(index); }
const char* TimeLine_GetName(int index) { return g_time_lines.name(index); }
int TimeLine_Find(std::string_view name) { return g_time_lines.find(name); }
int TimeLine_Count() { return g_time_lines.count(); }

int TimeLine_CountLive() {
    int live = 0;
    for (int index = 0; index < TimeLine_Count(); ++index) live += TimeLine_Exists(index);
    return live;
}

void PerformTimeLineMoment(ZVObjectBase* self, ZVObjectBase* other, int time_line, int moment) {
    const CTimeLine* line = TimeLine_Get(time_line);
    if (!line || RoomChangePending()) return;
    const MomentAction action = line->GetMomentAction(moment);
    const ScopedValue running(g_World.event, {time_line, kEventTimeLineMoment, line->GetMomentTime(moment)});
    RValue result;
    if (action.script >= 0) Script_RunByIndex(action.script, self, other, result);
    if (action.event.code) action.event.Execute(self, other);
}

void HandleTimeLine() {
    const EventPass pass;
    for (CInstance* instance : World_ActiveInstances()) {
        if (!instance->HasFlag(InstanceFlag::kTimelineRunning) || !pass.Includes(*instance)) continue;
        const CTimeLine* line = TimeLine_Get(instance->PathState().i_timelineindex);
        if (line && line->GetMomentCount() > 0) step_time_line(*instance, *line);
    }
}

}  // namespace skl

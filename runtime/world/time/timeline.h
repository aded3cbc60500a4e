// Time lines: lists of moments that an instance steps through, and their table.
#pragma once

#include <string_view>
#include <vector>

#include "runtime/data/reader.h"
#include "runtime/world/objects/event.h"

namespace skl {

// An event from the data file, a script, or neither.
struct MomentAction {
    CEvent event{};
    int script = -1;  // an index into the script table
};

class CTimeLine {
public:
    // Reads a record from behind its name.
    void LoadFromChunk(DataReader& record);

    // By moment index. Outside the list: step 0 and no action.
    int GetMomentCount() const { return static_cast<int>(moments_.size()); }
    int GetMomentTime(int moment) const { return HasMoment(moment) ? moments_[moment].step : 0; }
    MomentAction GetMomentAction(int moment) const;
    int GetLastStep() const { return GetMomentTime(GetMomentCount() - 1); }

    int FindMoment(int step) const;                   // -1 for none
    int FirstMomentAtOrAfter(double position) const;  // the count for none
    int LastMomentAtOrBefore(double position) const;  // -1 for none

    // Add leaves an existing moment alone; Set replaces its action.
    void AddScriptMoment(int step, int script);
    void SetScriptMoment(int step, int script);
    void ClearMoment(int step);

private:
    struct Moment {
        int step;
        MomentAction action;
    };

    bool HasMoment(int moment) const { return static_cast<size_t>(moment) < moments_.size(); }

    std::vector<Moment> moments_;  // by ascending step
};

// The table. A deleted time line leaves a hole, so indices stay valid.
void TimeLine_LoadChunk(Chunk chunk);
void TimeLine_Free();

int TimeLine_Add();
bool TimeLine_Delete(int index);

CTimeLine* TimeLine_Get(int index);
inline bool TimeLine_Exists(int index) { return TimeLine_Get(index) != nullptr; }
const char* TimeLine_GetName(int index);
int TimeLine_Find(std::string_view name);  // -1 for none
int TimeLine_Count();                      // holes included
int TimeLine_CountLive();

// Runs one moment as an event of self. Does nothing while a room change is pending.
void PerformTimeLineMoment(ZVObjectBase* self, ZVObjectBase* other, int time_line, int moment);

// The time-line stage of a step: performs the moments that each running instance passes, and advances it.
void HandleTimeLine();

}  // namespace skl

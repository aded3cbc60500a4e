// Performing events on instances.
#pragma once

#include "runtime/core/reports/error.h"
#include "runtime/world/objects/event.h"
#include "runtime/world/world.h"

namespace skl {

// The event as `object_index` defines or inherits it. While a room change is pending most events are held
// back. Does not test whether self is alive.
void PerformEvent(ZVObjectBase* self, ZVObjectBase* other, int object_index, int type, int subtype);

// The event of self's own object. A script error in it ends the game instead of reaching the caller.
void PerformEventSafe(ZVObjectBase* self, ZVObjectBase* other, int type, int subtype);

// Without the tests for an instance, a room and a pending room change.
void PerformEventUnguarded(ZVObjectBase* self, ZVObjectBase* other, int object_index, int type, int subtype);

// What the events of a broadcast create gets the event as well, unless that has no end.
class EventBroadcast {
public:
    // More newcomers than this, in more than ten rounds, have no end.
    explicit EventBroadcast(int most_newcomers = 1000) : most_newcomers_(most_newcomers) {}

    // False once it has to stop.
    bool Reaches(const CInstance& instance) {
        if (!start_.Predates(instance)) return true;
        if (round_.Predates(instance)) {
            round_ = EventPass();
            ++rounds_;
        }
        return ++newcomers_ <= most_newcomers_ || rounds_ <= kMostRounds;
    }

private:
    static constexpr int kMostRounds = 10;

    const int most_newcomers_;
    EventPass start_, round_ = start_;
    int rounds_ = 1, newcomers_ = 0;
};

// On every alive instance of the current room, in the room's order.
void PerformEventAll(int type, int subtype);

// One pass over the instances that have the event, by object index. See also ForEachInstanceWithEvent.
// Between two events it frees what scripts have deleted, so its callers in the frame hold on to none of that.
void PerformEventPass(int type, int subtype);

// The same for an Other event that comes only once, and so is not held back by a room change.
void PerformAsyncEvent(int subtype);

// event_inherited and event_user.
void PerformInheritedEvent(ZVObjectBase* self, ZVObjectBase* other);
inline void PerformUserEvent(ZVObjectBase* self, ZVObjectBase* other, int number) {
    PerformEventSafe(self, other, kEventOther, static_cast<int>(int64_t{kOtherUser0} + number));
}

// The running event and its object, for error reports.
ErrorLocation Event_Locate();

}  // namespace skl

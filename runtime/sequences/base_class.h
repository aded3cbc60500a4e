// The base of sequences, animation curves and all their parts, and the change stamps by which what is cached
// from them notices an edit.
#pragma once

#include <cstdint>

#include "runtime/core/collector/gc.h"

namespace skl {

struct SequenceObjectKind {
    static constexpr ObjectKind kSequence{8}, kInstance{9}, kTrack{10}, kCurve{11}, kCurveChannel{12},
        kCurvePoint{13}, kKeyframeStore{14}, kKeyframe{15}, kKey{16}, kEvalNode{18};
};

using ChangeStamp = int64_t;

// Stamps are only ever compared with each other, so this needs no reset.
inline ChangeStamp g_ChangeCounter = 1;

class CSequenceBaseClass : public ZVObjectBase {
public:
    // Looks at the object's parts too, but only once for each value of the counter.
    bool IsChangedSince(ChangeStamp stamp) {
        if (BeginCheck()) RefreshStamp();
        return stamp < changeStamp;
    }
    void MarkChanged() { changeStamp = g_ChangeCounter++; }

    // Unlike its address, this names no other object after its death.
    const int64_t serial = g_ChangeCounter++;
    ChangeStamp changeStamp = serial;
    ChangeStamp checkedStamp = serial;

protected:
    CSequenceBaseClass(ObjectKind kind, const NativeClass& native_class) : ZVObjectBase(kind) {
        SetupPrototype(native_class);
    }

    // Pulls the stamps of the object's parts into its own.
    virtual void RefreshStamp() {}
    void RaiseStampFrom(CSequenceBaseClass& part) {
        if (part.IsChangedSince(changeStamp)) changeStamp = part.changeStamp;
    }

    // False when nothing at all has changed since the last check.
    bool BeginCheck() { return std::exchange(checkedStamp, g_ChangeCounter) < g_ChangeCounter; }
};

}  // namespace skl

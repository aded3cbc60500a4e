// What the six kinds of data structure share: the tables whose indices scripts hold, the precision of their
// comparisons, and the marks by which a list or map owns another.
//
// The tables are roots of the collector. They are locked, because other threads build the maps of
// asynchronous events; a structure's contents belong to the thread that made it until it is posted.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "runtime/base/slots.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/threads/thread.h"
#include "runtime/core/values/operators.h"

namespace skl {

class CDS_Grid;
class CDS_List;
class CDS_Map;
class CDS_Priority;
class CDS_Queue;
class CDS_Stack;
class Tracer;

enum class DsKind { Map = 1, List, Stack, Queue, Grid, Priority };

// RValue::marks() of a value that is the index of a structure owned by the list or map that holds it.
inline constexpr uint32_t kMapMark = 1u << 31;
inline constexpr uint32_t kListMark = 1u << 30;

inline RValue DS_WithMarks(RValue value, uint32_t marks) {
    value.set_marks(marks);
    return value;
}

// What a script gets of a stored value: a copy without marks, or undefined when there is none.
inline RValue DS_ValueOf(const RValue* stored) {
    return stored ? DS_WithMarks(*stored, 0) : RValue::undefined();
}

inline Mutex g_DsMutex{"DsMutex"};

template <typename Structure>
class DsTable {
public:
    Structure* Find(int index) const {
        const std::scoped_lock lock(g_DsMutex);
        return static_cast<size_t>(index) < slots_.size() ? slots_[index].structure.get() : nullptr;
    }

    // Stores the structure at the lowest empty index.
    int Add(Structure structure) {
        const std::scoped_lock lock(g_DsMutex);
        while (first_empty_ < slots_.size() && slots_[first_empty_].structure) ++first_empty_;
        if (first_empty_ == slots_.size()) slots_.emplace_back();
        slots_[first_empty_] = {std::make_unique<Structure>(std::move(structure)), ++last_serial_};
        return static_cast<int>(first_empty_);
    }

    // Empties the slot; null when it was empty.
    Deletable<Structure> Take(int index) {
        const std::scoped_lock lock(g_DsMutex);
        if (!Find(index)) return nullptr;
        first_empty_ = std::min<size_t>(first_empty_, index);
        return std::move(slots_[index].structure);
    }

    // Tells a structure from a later one at the same index. 0 for an empty slot.
    uint64_t Serial(int index) const {
        const std::scoped_lock lock(g_DsMutex);
        return Find(index) ? slots_[index].serial : 0;
    }

    // The number of indices handed out so far.
    int Length() const {
        const std::scoped_lock lock(g_DsMutex);
        return static_cast<int>(slots_.size());
    }

    SlotUsage Usage() const {
        SlotUsage usage{.capacity = Length()};
        for (int index = 0; index < usage.capacity; ++index) {
            if (Find(index)) usage = {usage.count + 1, index, usage.capacity};
        }
        return usage;
    }

    void Reset() {
        const std::scoped_lock lock(g_DsMutex);
        slots_.clear();
        first_empty_ = 0;
    }

private:
    struct Slot {
        Deletable<Structure> structure;
        uint64_t serial = 0;
    };

    std::vector<Slot> slots_;
    size_t first_empty_ = 0;  // no slot below it is empty
    uint64_t last_serial_ = 0;
};

// For example DS_Table<CDS_Grid>().Find(index).
template <typename Structure>
DsTable<Structure>& DS_Table();

// Raises "Data structure with index does not exist."
void DS_ReportMissing();

template <typename Structure>
Structure* DS_Require(int index) {
    Structure* structure = DS_Table<Structure>().Find(index);
    if (!structure) DS_ReportMissing();
    return structure;
}

// For lists and maps: destroys what the structure owns too. Only an index outside the table raises.
template <typename Structure>
void DS_DestroyOwner(int index) {
    const std::scoped_lock lock(g_DsMutex);
    DsTable<Structure>& table = DS_Table<Structure>();
    if (index < 0 || index >= table.Length()) return DS_ReportMissing();
    if (const auto structure = table.Take(index)) structure->Clear();
}

bool DS_Exists(int index, DsKind kind);
SlotUsage DS_GetUsage(DsKind kind);

// Every comparison inside a structure uses this tolerance, not the one of scripts.
void DS_SetPrecision(double precision);
int DS_Compare(const RValue& a, const RValue& b);

// Whether `a` belongs behind `b` in a sort.
bool DS_SortsAfter(const RValue& a, const RValue& b, bool ascending);

// Release mode drops the messages of the grid accessors; the checks stay.
void DS_SetReleaseMode(bool validating);
bool DS_IsValidating();

// Destroys the structures that the marked values name, and all that those own in turn, except `origin`.
void DS_DestroyNested(std::vector<RValue> marked, const void* origin);

// Raises the allocation error and gives false when that many values cannot be had. New ones are the real 0.
bool DS_ResizeValues(std::vector<RValue>& values, int64_t count);

// Empties all tables and restores the precision and the mode.
void DS_DestroyAll();

}  // namespace skl

// The collector: a precise, non-recursive mark and sweep.
//
// It runs only at the frame's collection point, when no script is running, so values on the C++ stack need no
// rooting and stores need no barrier. Whatever keeps a value from one frame to the next must be a collected
// object that traces it, a Rooted, or a RootProvider.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <list>
#include <utility>
#include <vector>

#include "runtime/core/values/object.h"

namespace skl {

class Tracer {
public:
    void mark(const ZVObjectBase* object) {
        if (object) pending_.push_back(object);
    }
    void mark(const RValue& value) { mark(value.collected()); }
    template <typename Range>
    void mark_all(const Range& values) {
        for (const auto& value : values) mark(value);
    }

private:
    friend class Heap;
    std::vector<const ZVObjectBase*> pending_;
};

// Takes part in every collection for as long as it exists; for a table or a queue of values.
class RootProvider {
public:
    explicit RootProvider(std::function<void(Tracer&)> trace);
    ~RootProvider();
    RootProvider(const RootProvider&) = delete;
    RootProvider& operator=(const RootProvider&) = delete;

private:
    std::list<std::function<void(Tracer&)>>::iterator entry_;
};

// A value that stays alive while this holder exists.
class Rooted {
public:
    Rooted(RValue value = RValue::undefined());
    Rooted(const Rooted& other) : Rooted(*other) {}
    Rooted& operator=(const Rooted& other) { return *this = *other; }
    Rooted& operator=(RValue value) {
        *entry_ = std::move(value);
        return *this;
    }
    ~Rooted();

    RValue& operator*() const { return *entry_; }
    RValue* operator->() const { return &*entry_; }

private:
    std::list<RValue>::iterator entry_;
};

void GC_Adopt(ZVObjectBase* object, size_t bytes);

template <typename Class, typename... Arguments>
Class* GC_New(Arguments&&... arguments) {
    auto* object = new Class(std::forward<Arguments>(arguments)...);
    GC_Adopt(object, sizeof(Class));
    return object;
}

// Counts memory that a collected object took for itself towards the next collection.
void GC_NoteAllocation(size_t bytes);

// A set, not a count. Prefer Rooted where something owns the reference.
void GC_AddRoot(ZVObjectBase* object);
void GC_RemoveRoot(ZVObjectBase* object);

// The frame's collection point: collects when asked to, or when enough was allocated since the last time.
void GC_Collect();
void GC_CollectAll();

inline constexpr int kGenerations = 5;

struct GCSettings {
    bool enabled = true;
    bool requested = false;       // collect at the next collection point, even while not enabled
    int64_t frame_time_us = 100;  // kept for scripts; a collection is never split across frames
    bool use_thread = false;      // likewise
};
GCSettings& GC_Settings();

// Of the last collection. An object's generation is the number of collections it survived, up to 3.
struct GCStats {
    int64_t objects_touched = 0;
    int64_t objects_collected = 0;
    int64_t traversal_us = 0;
    int64_t collection_us = 0;
    int64_t frame = 0;
    int generation = 0;
};
const GCStats& GC_Stats();
std::array<int, kGenerations> GC_CountByGeneration();
size_t GC_ObjectCount();

// The object that holds the global variables.
ZVObjectBase& GlobalObject();

}  // namespace skl

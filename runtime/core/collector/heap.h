// The collector's state. Private to runtime/core/.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "runtime/core/collector/dropped_arrays.h"
#include "runtime/core/collector/gc.h"

namespace skl {

class Heap {
public:
    // Never destroyed, so that static objects may hold values and roots in any order.
    static Heap& get();

    void adopt(ZVObjectBase* object, size_t bytes);
    void collect();
    void reset();
    bool is_due() const;
    std::array<int, kGenerations> count_by_generation() const;

    std::vector<ZVObjectBase*> objects;  // in order of creation
    std::vector<CWeakRef*> weak_refs;
    DroppedArrays dropped_arrays;

    ZVObjectBase* globals = nullptr;
    std::unordered_map<const void*, ZVObjectBase*> shared_prototypes;
    std::unordered_set<ZVObjectBase*> roots;
    std::list<RValue> rooted_values;
    std::list<std::function<void(Tracer&)>> providers;

    GCSettings settings;
    GCStats stats;
    size_t allocated_bytes = 0;  // since the last collection
    int64_t frame = 0;

private:
    void mark_roots();
    size_t mark_reachable();
    void clear_weak_refs();
    void sweep();
    bool is_live(const ZVObjectBase* object) const { return object->mark_ == live_mark_; }

    Tracer tracer_;
    // Flips with each collection, which unmarks all objects without a pass over them.
    bool live_mark_ = false;
    size_t survivors_ = 0;
};

}  // namespace skl

#include "runtime/core/collector/gc.h"

#include <algorithm>

#include "runtime/core/calls/deletable.h"
#include "runtime/core/collector/heap.h"
#include "runtime/core/values/array.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr int kOldestGeneration = 3;

// Collecting after about as much was allocated as survived last time keeps the cost per allocation constant.
constexpr size_t kLeastBytesBetweenCollections = 256 * 1024;
constexpr size_t kBytesPerSurvivor = 128;

}  // namespace

Heap& Heap::get() {
    static Heap& heap = *new Heap;
    return heap;
}

void Heap::adopt(ZVObjectBase* object, size_t bytes) {
    object->mark_ = live_mark_;
    objects.push_back(object);
    allocated_bytes += bytes;
}

bool Heap::is_due() const {
    return allocated_bytes >= std::max(kLeastBytesBetweenCollections, survivors_ * kBytesPerSurvivor);
}

void Heap::collect() {
    const int64_t start = Timing_GetMicroseconds();
    const size_t before = objects.size();
    dropped_arrays.restore();
    live_mark_ = !live_mark_;
    mark_roots();
    survivors_ = mark_reachable();
    const int64_t marked = Timing_GetMicroseconds();

    if (survivors_ < before) {
        clear_weak_refs();
        sweep();
    }
    allocated_bytes = 0;
    settings.requested = false;
    stats = {.objects_touched = static_cast<int64_t>(survivors_),
             .objects_collected = static_cast<int64_t>(before - survivors_),
             .traversal_us = marked - start,
             .collection_us = Timing_GetMicroseconds() - marked,
             .frame = frame,
             .generation = kOldestGeneration};
}

void Heap::mark_roots() {
    tracer_.mark(globals);
    for (const auto& [key, prototype] : shared_prototypes) tracer_.mark(prototype);
    tracer_.mark_all(roots);
    tracer_.mark_all(rooted_values);
    for (const auto& provider : providers) provider(tracer_);
}

size_t Heap::mark_reachable() {
    size_t count = 0;
    while (!tracer_.pending_.empty()) {
        const ZVObjectBase* object = tracer_.pending_.back();
        tracer_.pending_.pop_back();
        if (is_live(object)) continue;

        object->mark_ = live_mark_;
        if (object->generation_ < kOldestGeneration) ++object->generation_;
        ++count;
        tracer_.mark(object->prototype);
        for (const Member& member : object->members) tracer_.mark(member.value);
        object->Trace(tracer_);
    }
    return count;
}

void Heap::clear_weak_refs() {
    for (CWeakRef* weak : weak_refs) {
        if (weak->target_ && !is_live(weak->target_)) weak->target_ = nullptr;
    }
    std::erase_if(weak_refs, [this](const CWeakRef* weak) { return !is_live(weak) || !weak->target_; });
}

void Heap::sweep() {
    std::vector<ZVObjectBase*> dead;
    std::erase_if(objects, [&](ZVObjectBase* object) {
        if (!is_live(object)) dead.push_back(object);
        return !is_live(object);
    });
    for (ZVObjectBase* object : dead) object->PreRelease();

    // Arrays go last, because destroying a value that holds one lowers its count.
    std::vector<RefDynamicArrayOfRValue*> arrays;
    for (ZVObjectBase* object : dead) {
        if (object->kind() == ObjectKind::Array) {
            arrays.push_back(static_cast<RefDynamicArrayOfRValue*>(object));
            arrays.back()->items = std::vector<RValue>();
        } else {
            delete object;
        }
    }
    dropped_arrays.restore();  // some were dropped just now
    // One that an unrooted value still counts stays, empty, so that this value can be destroyed safely.
    for (RefDynamicArrayOfRValue* array : arrays) {
        if (array->references_ > 0) {
            adopt(array, 0);
        } else {
            delete array;
        }
    }
}

void Heap::reset() {
    globals = nullptr;
    shared_prototypes.clear();
    roots.clear();
    collect();
    settings = {};
    stats = {};
    frame = 0;
}

std::array<int, kGenerations> Heap::count_by_generation() const {
    std::array<int, kGenerations> counts{};
    for (const ZVObjectBase* object : objects) ++counts[object->generation_];
    return counts;
}

RootProvider::RootProvider(std::function<void(Tracer&)> trace)
    : entry_(Heap::get().providers.insert(Heap::get().providers.end(), std::move(trace))) {}

RootProvider::~RootProvider() { Heap::get().providers.erase(entry_); }

Rooted::Rooted(RValue value)
    : entry_(Heap::get().rooted_values.insert(Heap::get().rooted_values.end(), std::move(value))) {}

Rooted::~Rooted() { Heap::get().rooted_values.erase(entry_); }

void GC_Adopt(ZVObjectBase* object, size_t bytes) { Heap::get().adopt(object, bytes); }
void GC_NoteAllocation(size_t bytes) { Heap::get().allocated_bytes += bytes; }
void GC_AddRoot(ZVObjectBase* object) { Heap::get().roots.insert(object); }
void GC_RemoveRoot(ZVObjectBase* object) { Heap::get().roots.erase(object); }

void GC_Collect() {
    Deletable_FreeKept();
    Heap& heap = Heap::get();
    ++heap.frame;
    if (heap.settings.requested || (heap.settings.enabled && heap.is_due())) heap.collect();
}

void GC_CollectAll() { Heap::get().collect(); }
GCSettings& GC_Settings() { return Heap::get().settings; }
const GCStats& GC_Stats() { return Heap::get().stats; }
std::array<int, kGenerations> GC_CountByGeneration() { return Heap::get().count_by_generation(); }
size_t GC_ObjectCount() { return Heap::get().objects.size(); }

ZVObjectBase& GlobalObject() {
    Heap& heap = Heap::get();
    if (!heap.globals) heap.globals = Struct_Create();
    return *heap.globals;
}

}  // namespace skl

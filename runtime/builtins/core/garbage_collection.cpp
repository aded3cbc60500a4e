// The built-ins that steer and watch the collector, and weak references.
#include <algorithm>

#include "runtime/builtins/builtins.h"
#include "runtime/core/collector/gc.h"
#include "runtime/data/game_data.h"

namespace skl {
namespace {

bool takes(const Args& args, int least, int most) {
    const bool right = args.count() >= least && args.count() <= most;
    if (!right) Error_Raise("incorrect number of arguments to %s", args.function());
    return right;
}

}  // namespace

SKL_BUILTIN_IF(gc_collect, 0, Data_LayerMode) { GC_Settings().requested = true; }
SKL_BUILTIN_IF(gc_enable, 1, Data_LayerMode) { GC_Settings().enabled = args.boolean(0); }
SKL_BUILTIN_IF(gc_is_enabled, 0, Data_LayerMode) { result = GC_Settings().enabled; }

SKL_BUILTIN_IF(gc_target_frame_time, 1, Data_LayerMode) {
    GC_Settings().frame_time_us = std::max<int64_t>(args.int64(0), 0);
}

SKL_BUILTIN_IF(gc_get_target_frame_time, 1, Data_LayerMode) {
    result = RValue::int64(GC_Settings().frame_time_us);
}

SKL_BUILTIN_IF(gc_get_stats, 0, Data_LayerMode) {
    const GCStats& stats = GC_Stats();
    const std::array<int, kGenerations> counts = GC_CountByGeneration();
    ZVObjectBase* report = Struct_Create();
    report->SetMember("objects_touched", stats.objects_touched);
    report->SetMember("objects_collected", stats.objects_collected);
    report->SetMember("traversal_time", stats.traversal_us);
    report->SetMember("collection_time", stats.collection_us);
    report->SetMember("gc_frame", stats.frame);
    report->SetMember("generation_collected", stats.generation);
    report->SetMember("num_generations", kGenerations);
    report->SetMember("num_objects_in_generation", RValue_MakeArray({counts.begin(), counts.end()}));
    result = report;
}

SKL_BUILTIN(weak_ref_create, 1) {
    if (!takes(args, 1, 1)) return;
    if (!args[0].object()) return Error_Raise("invalid argument passed to weak_ref_create");
    result = GC_New<CWeakRef>(args[0].object());
}

SKL_BUILTIN(weak_ref_alive, 1) {
    if (!takes(args, 1, 1)) return;
    if (const auto* reference = args[0].as<CWeakRef>()) result = RValue::boolean(reference->target());
}

// Undefined for an empty range, and for one that holds anything but weak references.
SKL_BUILTIN(weak_ref_any_alive, kAnyCount) {
    if (!takes(args, 1, 3)) return;
    const RefDynamicArrayOfRValue* array = args[0].array();
    if (!array) return Error_Raise("first argument to weak_ref_any_alive is not an array");
    const int64_t offset = args.int32_or(1, 0);
    const int64_t first = std::max<int64_t>(offset, 0);
    const int64_t end = std::min<int64_t>(offset + args.int32_or(2, array->GetLength()), array->GetLength());
    if (first >= end) return;

    bool alive = false;
    for (int64_t i = first; i < end; ++i) {
        const auto* reference = array->items[i].as<CWeakRef>();
        if (!reference) return;
        alive = alive || reference->target();
    }
    result = RValue::boolean(alive);
}

}  // namespace skl

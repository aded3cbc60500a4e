#include "runtime/storage/ds/registry.h"

#include <tuple>

#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/reports/memory.h"
#include "runtime/core/values/array_operations.h"
#include "runtime/core/values/convert.h"
#include "runtime/storage/ds/grid.h"
#include "runtime/storage/ds/list.h"
#include "runtime/storage/ds/map.h"
#include "runtime/storage/ds/queues.h"

namespace skl {
namespace {

constexpr double kDefaultPrecision = 0.00000001;
constexpr int64_t kMostValues = INT32_MAX / sizeof(RValue);

struct Registry {
    // In the order of DsKind.
    std::tuple<DsTable<CDS_Map>, DsTable<CDS_List>, DsTable<CDS_Stack>, DsTable<CDS_Queue>, DsTable<CDS_Grid>,
               DsTable<CDS_Priority>>
        tables;
    double precision = kDefaultPrecision;
    bool validating = true;
};

// Never destroyed, so that static objects may own structures.
Registry& registry() {
    static Registry& instance = *new Registry;
    return instance;
}

template <typename Visit>
void for_each_table(Visit visit) {
    int kind = 0;
    std::apply([&](auto&... table) { (visit(static_cast<DsKind>(++kind), table), ...); }, registry().tables);
}

const RootProvider g_roots([](Tracer& tracer) {
    const std::scoped_lock lock(g_DsMutex);
    for_each_table([&](DsKind, const auto& table) {
        for (int index = 0; index < table.Length(); ++index) {
            if (const auto* structure = table.Find(index)) structure->Trace(tracer);
        }
    });
});

template <typename Structure>
Deletable<Structure> take_unless(const void* origin, int index) {
    DsTable<Structure>& table = DS_Table<Structure>();
    return table.Find(index) == origin ? nullptr : table.Take(index);
}

}  // namespace

template <typename Structure>
DsTable<Structure>& DS_Table() {
    return std::get<DsTable<Structure>>(registry().tables);
}
template DsTable<CDS_Map>& DS_Table();
template DsTable<CDS_List>& DS_Table();
template DsTable<CDS_Stack>& DS_Table();
template DsTable<CDS_Queue>& DS_Table();
template DsTable<CDS_Grid>& DS_Table();
template DsTable<CDS_Priority>& DS_Table();

void DS_ReportMissing() { Error_Raise("Data structure with index does not exist."); }

bool DS_Exists(int index, DsKind kind) {
    bool exists = false;
    for_each_table(
        [&](DsKind each, const auto& table) { exists = exists || (each == kind && table.Find(index)); });
    return exists;
}

SlotUsage DS_GetUsage(DsKind kind) {
    SlotUsage usage;
    for_each_table([&](DsKind each, const auto& table) {
        if (each == kind) usage = table.Usage();
    });
    return usage;
}

void DS_SetPrecision(double precision) { registry().precision = std::fabs(precision); }
int DS_Compare(const RValue& a, const RValue& b) { return RValue_Compare(a, b, registry().precision, false); }
bool DS_SortsAfter(const RValue& a, const RValue& b, bool ascending) {
    return RValue_SortsAfter(a, b, registry().precision, ascending);
}

void DS_SetReleaseMode(bool validating) { registry().validating = validating; }
bool DS_IsValidating() { return registry().validating; }

// A work list, since chains of nested structures can be as long as a script likes. A cycle ends at the slot
// that was emptied earlier.
void DS_DestroyNested(std::vector<RValue> marked, const void* origin) {
    while (!marked.empty()) {
        const RValue value = std::move(marked.back());
        marked.pop_back();
        if (!value.marks() || !value.is_number()) continue;
        const int index = RValue_ToInt32(value);
        if (value.marks() & kMapMark) {
            if (const auto map = take_unless<CDS_Map>(origin, index)) {
                for (const DS_MapEntry* entry : map->Entries()) marked.push_back(entry->value);
            }
        } else if (const auto list = take_unless<CDS_List>(origin, index)) {
            marked.insert(marked.end(), list->Items().begin(), list->Items().end());
        }
    }
}

bool DS_ResizeValues(std::vector<RValue>& values, int64_t count) {
    try {
        if (count <= kMostValues) {
            values.resize(count);
            return true;
        }
    } catch (const std::bad_alloc&) {
        // Reported below, like a count that is out of the question.
    }
    MemoryManager_ReportFailure(static_cast<uint64_t>(count) * sizeof(RValue));
    return false;
}

void DS_DestroyAll() {
    for_each_table([](DsKind, auto& table) { table.Reset(); });
    registry().precision = kDefaultPrecision;
    registry().validating = true;
}

}  // namespace skl

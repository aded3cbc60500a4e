#include "runtime/core/calls/deletable.h"

#include <map>

namespace skl {
namespace {

using KeptRecords = std::multimap<uint64_t, std::shared_ptr<void>>;  // by the time at which they were made

// Never destroyed: what it holds may need other modules, and goes when the engine shuts down.
KeptRecords& kept() {
    static auto& records = *new KeptRecords;
    return records;
}

void note_youngest() { DeletableState::youngest_kept = kept().empty() ? 0 : kept().rbegin()->first; }

}  // namespace

void Deletable_Keep(uint64_t made, std::shared_ptr<void> record) {
    kept().emplace(made, std::move(record));
    note_youngest();
}

void Deletable_FreeMadeSince(uint64_t time) {
    // They leave the table first, since one may own others.
    KeptRecords freed;
    for (auto record = kept().lower_bound(time); record != kept().end();)
        freed.insert(freed.end(), kept().extract(record++));
    note_youngest();
}

}  // namespace skl

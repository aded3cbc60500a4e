#include "runtime/core/calls/deletable.h"

#include <utility>
#include <vector>

namespace skl {
namespace {

// Never destroyed: what it holds may need other modules, and goes when the engine shuts down.
std::vector<std::shared_ptr<void>>& kept() {
    static auto& records = *new std::vector<std::shared_ptr<void>>;
    return records;
}

}  // namespace

void Deletable_Keep(std::shared_ptr<void> record) { kept().push_back(std::move(record)); }

void Deletable_FreeKept() { std::exchange(kept(), {}).clear(); }

}  // namespace skl

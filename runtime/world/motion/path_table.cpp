// The table of paths.
#include "runtime/core/reports/error.h"
#include "runtime/world/motion/path.h"
#include "runtime/world/named_table.h"

namespace skl {
namespace {

constexpr const char* kNewPathPrefix = "__newpath";

NamedTable<CPath> g_paths;

}  // namespace

void Path_LoadChunk(Chunk chunk) { g_paths.load(chunk.body); }
void Path_FreeAll() { g_paths.clear(); }

int Path_Add() { return g_paths.create(g_paths.count(), kNewPathPrefix); }

int Path_Duplicate(int index) {
    if (!Path_Exists(index)) return -1;
    const int copy = Path_Add();
    Path_Assign(copy, index);
    return copy;
}

bool Path_Assign(int destination, int source) {
    if (!Path_Exists(source) || !g_paths.in_range(destination)) return false;
    if (destination == source) {
        Error_Raise("ERROR: Can not assign a path to itself!");
        return false;
    }
    if (!Path_Exists(destination)) g_paths.create(destination, kNewPathPrefix);
    Path_Get(destination)->Assign(*Path_Get(source));
    return true;
}

bool Path_Delete(int index) { return g_paths.remove(index); }
CPath* Path_Get(int index) { return g_paths.get(index); }
const char* Path_GetName(int index) { return g_paths.name(index); }
int Path_Find(std::string_view name) { return g_paths.find(name); }
int Path_Count() { return g_paths.count(); }

}  // namespace skl

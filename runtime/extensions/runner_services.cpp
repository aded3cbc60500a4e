#include "runtime/extensions/runner_services.h"

#include <algorithm>
#include <cstdlib>

#include "runtime/core/reports/console.h"
#include "runtime/core/threads/thread.h"
#include "runtime/core/values/convert.h"
#include "runtime/extensions/extensions.h"
#include "runtime/extensions/externals.h"
#include "runtime/storage/async.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/ds/list.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

// A bad index must not raise: the error would have to pass through foreign code, or be on another thread.
template <typename Structure, typename Change>
bool change(int index, Change apply) {
    const std::scoped_lock lock(g_DsMutex);
    Structure* structure = DS_Table<Structure>().Find(index);
    if (structure) apply(*structure);
    return structure != nullptr;
}

bool map_add(int index, const char* key, RValue value) {
    bool added = false;
    change<CDS_Map>(index, [&](CDS_Map& map) { added = map.Add(key, std::move(value)); });
    return added;
}

bool list_add(int index, RValue value) {
    return change<CDS_List>(index, [&](CDS_List& list) { list.Add(std::move(value)); });
}

bool DS_List_AddInt64(int index, int64_t value) { return list_add(index, RValue::int64(value)); }
bool DS_List_AddMapIndex(int index, int map) { return list_add(index, DS_WithMarks(map, kMapMark)); }

// A mark on a free index would make the map destroy whichever list gets that index next.
bool DS_Map_AddListIndex(int index, const char* key, int list) {
    return DS_Exists(list, DsKind::List) && map_add(index, key, DS_WithMarks(list, kListMark));
}

template <typename Structure>
bool clear(int index) {
    return change<Structure>(index, [](Structure& structure) { structure.Clear(); });
}

int map_create(const SKLMapPair* pairs, int count) {
    const int map = DS_Map_CreateWithPairs();
    for (const SKLMapPair& pair : std::span(pairs, std::max(count, 0))) {
        map_add(map, pair.key, pair.text ? RValue(pair.text) : RValue(pair.number));
    }
    return map;
}

bool buffer_get_contents(int index, void** copy, int* size) {
    const std::scoped_lock lock(g_pBufferMutex);
    const IBuffer* buffer = Buffer_Get(index);
    auto* block = static_cast<uint8_t*>(buffer ? std::malloc(buffer->UsedBytes().size() + 1) : nullptr);
    if (!block) return false;
    std::ranges::copy(buffer->UsedBytes(), block);
    *copy = block;
    *size = buffer->GetUsedSize();
    return true;
}

int buffer_write(int index, int offset, const void* bytes, int size) {
    const std::scoped_lock lock(g_pBufferMutex);
    IBuffer* buffer = Buffer_Get(index);
    if (!buffer || size < 0) return -1;
    return Buffer_CopyFromMemory(*buffer, ByteView(static_cast<const uint8_t*>(bytes), size), 0, size,
                                 offset);
}

AllowList list_for(bool writing) { return writing ? AllowList::Write : AllowList::Read; }

void grant_path(const char* path, bool is_folder, bool for_writing) {
    const auto is_granted = is_folder ? LoadSave_IsUnderAllowedDirectory : LoadSave_IsAllowedPath;
    if (!is_granted(list_for(for_writing), path))
        LoadSave_AddAllowedPath(list_for(for_writing), path, is_folder);
}

double Extension_GetOptionRealByName(const char* extension, const char* option) {
    const RValue value = Extension_GetOptionValue(Extension_Find(extension), option);
    return value.is_number() ? value.number() : 0;
}

const char* Extension_GetOptionStringByName(const char* extension, const char* option) {
    static std::string text;
    text = RValue_ToText(Extension_GetOptionValue(Extension_Find(extension), option));
    return text.c_str();
}

}  // namespace

const SKLRunnerServices& Extension_RunnerServices() {
    static const SKLRunnerServices services{
        .print = [](const char* text) { g_ReleaseConsole.Output("%s", text); },
        .map_create = map_create,
        .map_add_real = [](int map, const char* key, double value) { return map_add(map, key, value); },
        .map_add_string = [](int map, const char* key,
                             const char* value) { return map_add(map, key, value); },
        .map_add_int64 = [](int map, const char* key,
                            int64_t value) { return map_add(map, key, RValue::int64(value)); },
        .map_add_list = DS_Map_AddListIndex,
        .map_clear = clear<CDS_Map>,
        .list_create = DS_List_CreateIndex,
        .list_add_int64 = DS_List_AddInt64,
        .list_add_map = DS_List_AddMapIndex,
        .list_clear = clear<CDS_List>,
        .post_event = [](int map, int event) { Async_PostEvent(map, event); },
        .buffer_get_contents = buffer_get_contents,
        .buffer_write = buffer_write,
        .grant_path = grant_path,
        .is_path_granted = [](const char* path,
                              bool writing) { return LoadSave_IsAllowedPath(list_for(writing), path); },
        .option_real = Extension_GetOptionRealByName,
        .option_string = Extension_GetOptionStringByName,
    };
    return services;
}

}  // namespace skl

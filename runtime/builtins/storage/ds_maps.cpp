// The built-ins of maps.
#include "runtime/builtins/storage/data_structures.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/ds/map.h"
#include "runtime/storage/ds/secure_map.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

RValue key_of(const DS_MapEntry* entry) { return DS_ValueOf(entry ? &entry->key : nullptr); }
const RValue* value_of(const DS_MapEntry* entry) { return entry ? &entry->value : nullptr; }

// The third argument with the mark of its kind; raises and gives nothing unless it names such a structure.
std::optional<RValue> nested_value(const Args& args, DsKind kind, bool plain_real_only) {
    const bool acceptable = !plain_real_only || (args[2].is_real() && !args[2].marks());
    if (acceptable && DS_Exists(args.int32(2), kind)) {
        return DS_WithMarks(args[2], kind == DsKind::Map ? kMapMark : kListMark);
    }
    Error_Raise("Invalid %s index for value", kind == DsKind::Map ? "map" : "list");
    return std::nullopt;
}

RValue to_array(const CDS_Map& map, const Args& args, RValue DS_MapEntry::*field) {
    if (args.has(1) && !args[1].is_array()) {
        Error_Raise("expected array got %s\n", RValue_KindName(args[1]));
        return RValue::undefined();
    }
    RValue array = args.or_undefined(1);
    int length = array.is_array() ? array.array()->GetLength() : 0;
    for (const DS_MapEntry* entry : map.Entries())
        RValue_WriteIndexed(array, DS_ValueOf(&(entry->*field)), length++);
    return array;
}

}  // namespace

SKL_BUILTIN_GROUP(Maps) { register_collection<CDS_Map>("ds_map"); }

SKL_BUILTIN(ds_map_create, 0) {
    result = DS_Table<CDS_Map>().Add(CDS_Map(args.int32_or(0, CDS_Map::kDefaultBuckets)));
}
SKL_BUILTIN(ds_map_destroy, 1) { DS_Map_Destroy(args.int32(0)); }

SKL_DS_BUILTIN(ds_map_exists, 2, CDS_Map, map) { result = map.Exists(args[1]); }
SKL_DS_BUILTIN(ds_map_find_value, 2, CDS_Map, map) { result = map.FindValue(args[1]); }
SKL_DS_BUILTIN(ds_map_delete, 2, CDS_Map, map) { map.Delete(args[1]); }
SKL_DS_BUILTIN(ds_map_add, 3, CDS_Map, map) { result = map.Add(args[1], args[2]); }
SKL_DS_BUILTIN(ds_map_replace, 3, CDS_Map, map) { result = map.Replace(args[1], args[2]); }
SKL_DS_BUILTIN(ds_map_set, 3, CDS_Map, map) { map.Set(args[1], args[2]); }
SKL_DS_BUILTIN(ds_map_set_pre, 3, CDS_Map, map) {
    map.Set(args[1], args[2]);
    result = args[2];
}
SKL_DS_BUILTIN(ds_map_set_post, 3, CDS_Map, map) { result = map.Set(args[1], args[2]); }

SKL_DS_BUILTIN(ds_map_add_list, 3, CDS_Map, map) {
    if (const auto value = nested_value(args, DsKind::List, true)) result = map.Add(args[1], *value);
}
SKL_DS_BUILTIN(ds_map_add_map, 3, CDS_Map, map) {
    if (const auto value = nested_value(args, DsKind::Map, true)) result = map.Add(args[1], *value);
}
SKL_DS_BUILTIN(ds_map_replace_list, 3, CDS_Map, map) {
    if (const auto value = nested_value(args, DsKind::List, false)) result = map.Replace(args[1], *value);
}
SKL_DS_BUILTIN(ds_map_replace_map, 3, CDS_Map, map) {
    if (args.int32(2) == args.int32(0)) return Error_Raise("Unable to use same map for replace");
    if (const auto value = nested_value(args, DsKind::Map, false)) result = map.Replace(args[1], *value);
}
SKL_DS_BUILTIN(ds_map_is_list, 2, CDS_Map, map) { result = has_mark(value_of(map.Find(args[1])), kListMark); }
SKL_DS_BUILTIN(ds_map_is_map, 2, CDS_Map, map) { result = has_mark(value_of(map.Find(args[1])), kMapMark); }

SKL_DS_BUILTIN(ds_map_find_first, 1, CDS_Map, map) { result = key_of(map.FirstEntry()); }
SKL_DS_BUILTIN(ds_map_find_last, 1, CDS_Map, map) { result = key_of(map.LastEntry()); }
SKL_DS_BUILTIN(ds_map_find_next, 2, CDS_Map, map) { result = key_of(map.FindNext(args[1])); }
SKL_DS_BUILTIN(ds_map_find_previous, 2, CDS_Map, map) { result = key_of(map.FindPrevious(args[1])); }
SKL_DS_BUILTIN(ds_map_keys_to_array, kAnyCount, CDS_Map, map) {
    result = to_array(map, args, &DS_MapEntry::key);
}
SKL_DS_BUILTIN(ds_map_values_to_array, kAnyCount, CDS_Map, map) {
    result = to_array(map, args, &DS_MapEntry::value);
}

SKL_DS_BUILTIN(ds_map_read, 2, CDS_Map, map) { map.ReadFromText(args.string(1)); }

SKL_BUILTIN(ds_map_secure_save, 2) {
    result = LoadSave_WriteSaveFile(args.string(1), as_bytes(DS_MapSecure_Encode(args.int32(0)))) ? 0 : -1;
}

SKL_BUILTIN(ds_map_secure_load, 1) {
    const std::optional<Bytes> file = LoadSave_ReadSaveFile(args.string(0));
    result = file ? DS_MapSecure_Decode(as_text(*file)) : -1;
}

SKL_BUILTIN(ds_map_secure_save_buffer, 2) {
    IBuffer* buffer = Buffer_Require(args.int32(1));
    result =
        buffer ? static_cast<int>(buffer->Write(BufferType::Text, DS_MapSecure_Encode(args.int32(0)))) : -1;
}

SKL_BUILTIN(ds_map_secure_load_buffer, 1) {
    result = -1;
    if (IBuffer* buffer = Buffer_Get(args.int32(0))) {
        Bytes rest(buffer->size());
        rest.resize(buffer->ReadData(rest));
        result = DS_MapSecure_Decode(as_text(rest));
    }
}

}  // namespace skl

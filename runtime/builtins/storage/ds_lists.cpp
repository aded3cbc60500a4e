// The built-ins of lists.
#include "runtime/builtins/storage/data_structures.h"
#include "runtime/storage/ds/list.h"

namespace skl {
namespace {

RValue add_mark(RValue* element, uint32_t mark) {
    if (!element) return -1;
    element->set_marks(element->marks() | mark);
    return DS_ValueOf(element);
}

}  // namespace

SKL_BUILTIN_GROUP(Lists) {
    register_collection<CDS_List>("ds_list");
    Code_Function_Register("ds_list_read", with_structure<CDS_List, read_structure<CDS_List>>, 2);
}

SKL_BUILTIN(ds_list_create, 0) { result = DS_List_CreateIndex(); }
SKL_BUILTIN(ds_list_destroy, 1) { DS_List_Destroy(args.int32(0)); }

SKL_DS_BUILTIN(ds_list_add, kAnyCount, CDS_List, list) {
    if (!args.has(1)) return DS_ReportMissing();
    for (const RValue& value : args.from(1)) list.Add(value);
}
SKL_DS_BUILTIN(ds_list_insert, 3, CDS_List, list) { list.Insert(args.int32(1), args[2]); }
SKL_DS_BUILTIN(ds_list_replace, 3, CDS_List, list) { list.Replace(args.int32(1), args[2]); }
SKL_DS_BUILTIN(ds_list_delete, 2, CDS_List, list) { list.Delete(args.int32(1)); }

SKL_DS_BUILTIN(ds_list_set, 3, CDS_List, list) {
    const int position = args.int32(1);
    if (position < 0)
        return g_DebugConsole.Output("LIST %d index is negative (%d)\n", args.int32(0), position);
    list.Set(position, args[2]);
}
SKL_DS_BUILTIN(ds_list_set_pre, 3, CDS_List, list) {
    list.Set(args.int32(1), args[2]);
    result = args[2];
}
SKL_DS_BUILTIN(ds_list_set_post, 3, CDS_List, list) { result = list.Set(args.int32(1), args[2]); }

SKL_DS_BUILTIN(ds_list_find_index, 2, CDS_List, list) { result = list.FindIndex(args[1]); }
SKL_DS_BUILTIN(ds_list_find_value, 2, CDS_List, list) { result = DS_ValueOf(list.ElementAt(args.int32(1))); }

SKL_DS_BUILTIN(ds_list_is_list, 2, CDS_List, list) {
    result = has_mark(list.ElementAt(args.int32(1)), kListMark);
}
SKL_DS_BUILTIN(ds_list_is_map, 2, CDS_List, list) {
    result = has_mark(list.ElementAt(args.int32(1)), kMapMark);
}
SKL_DS_BUILTIN(ds_list_mark_as_list, 2, CDS_List, list) {
    result = add_mark(list.ElementAt(args.int32(1)), kListMark);
}
SKL_DS_BUILTIN(ds_list_mark_as_map, 2, CDS_List, list) {
    result = add_mark(list.ElementAt(args.int32(1)), kMapMark);
}

SKL_DS_BUILTIN(ds_list_sort, 2, CDS_List, list) { list.Sort(args.boolean(1)); }
SKL_DS_BUILTIN(ds_list_shuffle, 1, CDS_List, list) { list.Shuffle(); }

}  // namespace skl

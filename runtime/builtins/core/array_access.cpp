// The built-ins that stand for indexing: lengths, and reading and writing elements in one or two dimensions.
#include "runtime/builtins/builtins.h"
#include "runtime/core/values/array_operations.h"

namespace skl {
namespace {

// What an assignment evaluates to.
enum class Yield { Nothing, NewValue, OldValue };

// `name` heads the messages.
ScriptArray* indexed_array(const Args& args, int count, const char* name) {
    if (!args[0].is_array()) {
        Error_Raise("%s :: argument 0 is not an array", name);
    } else if (args.count() != count) {
        Error_Raise("%s :: takes %d arguments", name, count);
    } else {
        return args[0].array();
    }
    return nullptr;
}

void raise_out_of_range(const char* name, int index, const ScriptArray& array) {
    Error_Raise("%s :: variable Index [%d] out of range [%d]", name, index, array.GetLength());
}

RValue assign(ScriptArray& array, int index, const RValue& value, Yield yield, const char* name) {
    RValue result = yield == Yield::NewValue ? value : RValue::undefined();
    if (index < 0 || (yield == Yield::OldValue && index >= array.GetLength())) {
        raise_out_of_range(name, index, array);
        return result;
    }
    if (yield == Yield::OldValue) result = array.items[index];
    RValue_ArrayStoreAt(array, value, index);
    return result;
}

// The array in an element, ready to be written: made when missing, and copied when another owner shares it.
ScriptArray* row_for_write(ScriptArray& outer, int index) {
    if (index < 0) return nullptr;
    ScriptArray* row = index < outer.GetLength() ? outer.items[index].array() : nullptr;
    if (row && (row->immutable || row->owner == g_ArrayOwnerToken || !row->IsShared())) return row;
    row = row ? row->CloneRange(g_ArrayOwnerToken) : ScriptArray::CreateEmpty();
    return RValue_ArrayStoreAt(outer, row, index) ? row : nullptr;
}

template <Yield kYield>
void set_element(SKL_NATIVE_PARAMETERS) {
    ScriptArray* array = indexed_array(args, 3, args.function());
    if (array) result = assign(*array, args.int32(1), args[2], kYield, args.function());
}

template <Yield kYield>
void set_element_2d(SKL_NATIVE_PARAMETERS) {
    const std::string name = ascii_lower(args.function());
    ScriptArray* outer = indexed_array(args, 4, name.c_str());
    if (!outer) return;
    ScriptArray* row = row_for_write(*outer, args.int32(1));
    if (!row) return Error_Raise("%s :: first referenced entry is not an array", args.function());
    result = assign(*row, args.int32(2), args[3], kYield, name.c_str());
}

void set_owner(SKL_NATIVE_PARAMETERS) { g_ArrayOwnerToken = args.int64(0); }

}  // namespace

SKL_BUILTIN(array_length, 1) {
    if (args[0].is_array()) result = Array_LengthOfValue(args[0]);
}
SKL_BUILTIN_ALIAS(array_length_1d, array_length, 1);

SKL_BUILTIN(array_length_2d, 2) {
    const RValue* row = RValue_ArrayElementOrNull(args[0], args.int32(1));
    result = row ? std::max(Array_LengthOfValue(*row), 0) : 0;
}

SKL_BUILTIN(array_height_2d, 1) {
    result = args.count() == 1 ? std::max(Array_LengthOfValue(args[0]), 0) : 0;
}

// With a true third argument it prepares a nested write, and gives the array to write to.
SKL_BUILTIN(array_get, 2) {
    ScriptArray* array = args[0].array();
    if (!array) {
        const auto kind = static_cast<int>(args[0].kind());
        return Error_Raise("array_get :: argument 0 is not an array %d(%08x)", kind, kind);
    }
    if (!args.has(1)) return Error_Raise("array_get :: takes 2 arguments");
    const int index = args.int32(1);
    if (args.boolean_or(2, false)) row_for_write(*array, index);
    const RValue* element = RValue_ArrayElementOrNull(args[0], index);
    if (!element) return Error_Raise("array_get :: Index [%d] out of range [%d]", index, array->GetLength());
    result = *element;
}

SKL_BUILTIN(array_get_2D, 3) {
    const ScriptArray* outer = indexed_array(args, 3, "array_get_2D");
    if (!outer) return;
    const int i = args.int32(1);
    const int j = args.int32(2);
    const RValue* row = RValue_ArrayElementOrNull(args[0], i);
    if (!row) return raise_out_of_range("array_get_2d", i, *outer);
    if (!row->is_array()) return Error_Raise("array_get_2D :: first referenced entry is not an array");
    const RValue* element = RValue_ArrayElementOrNull(*row, j);
    if (!element) return raise_out_of_range("array_get_2d", j, *row->array());
    result = *element;
}

SKL_BUILTIN_GROUP(ArrayAssignment) {
    Code_Function_Register("array_set", set_element<Yield::Nothing>, 3);
    Code_Function_Register("array_set_pre", set_element<Yield::NewValue>, 3);
    Code_Function_Register("array_set_post", set_element<Yield::OldValue>, 3);
    Code_Function_Register("array_set_2D", set_element_2d<Yield::Nothing>, 4);
    Code_Function_Register("array_set_2D_pre", set_element_2d<Yield::NewValue>, 4);
    Code_Function_Register("array_set_2D_post", set_element_2d<Yield::OldValue>, 4);
    Code_Function_Register("@@array_set_owner@@", set_owner, 1);
}

}  // namespace skl

// What the built-ins of all kinds of data structure share. Their first argument is the structure's index.
#pragma once

#include "runtime/builtins/builtins.h"
#include "runtime/storage/ds/registry.h"

namespace skl {

// A handler that looks the structure up, or raises, and then runs `Body(structure, result, args)`.
template <typename Structure, auto Body>
void with_structure(SKL_NATIVE_PARAMETERS) {
    const std::scoped_lock lock(g_DsMutex);  // an extension's thread may be adding to it
    if (Structure* structure = DS_Require<Structure>(args.int32(0))) Body(*structure, result, args);
}

template <typename Structure>
void copy_structure(Structure& destination, RValue&, const Args& args) {
    if (const Structure* source = DS_Require<Structure>(args.int32(1))) destination.Assign(*source);
}

template <typename Structure>
void write_structure(Structure& structure, RValue& result, const Args&) {
    result = structure.WriteToText();
}

template <typename Structure>
void read_structure(Structure& structure, RValue&, const Args& args) {
    structure.ReadFromText(args.string(1), args.int32_or(2, 0) > 0);
}

template <typename Structure>
void destroy_structure(Structure&, RValue&, const Args& args) {
    DS_Table<Structure>().Take(args.int32(0));
}

template <typename Structure>
void clear_structure(Structure& structure, RValue&, const Args&) {
    structure.Clear();
}

template <typename Structure>
void structure_size(Structure& structure, RValue& result, const Args&) {
    result = structure.Size();
}

template <typename Structure>
void structure_is_empty(Structure& structure, RValue& result, const Args&) {
    result = structure.Empty();
}

// <prefix>_clear, _copy, _size, _empty and _write, which every kind but the grid has in the same form.
template <typename Structure>
void register_collection(const std::string& prefix) {
    Code_Function_Register(prefix + "_clear", with_structure<Structure, clear_structure<Structure>>, 1);
    Code_Function_Register(prefix + "_copy", with_structure<Structure, copy_structure<Structure>>, 2);
    Code_Function_Register(prefix + "_size", with_structure<Structure, structure_size<Structure>>, 1);
    Code_Function_Register(prefix + "_empty", with_structure<Structure, structure_is_empty<Structure>>, 1);
    Code_Function_Register(prefix + "_write", with_structure<Structure, write_structure<Structure>>, 1);
}

// Whether a stored value has the mark; undefined when there is no value.
inline RValue has_mark(const RValue* stored, uint32_t mark) {
    return stored ? RValue::boolean(stored->marks() & mark) : RValue::undefined();
}

}  // namespace skl

// SKL_DS_BUILTIN(ds_stack_pop, 1, CDS_Stack, stack) { result = stack.Pop(); }
#define SKL_DS_BUILTIN(name, argument_count, Structure, variable)                               \
    static void DS_##name(Structure& variable, ::skl::RValue& result, const ::skl::Args& args); \
    static const ::skl::BuiltinRegistrar registered_##name{                                     \
        #name, ::skl::with_structure<Structure, DS_##name>, argument_count};                    \
    static void DS_##name(Structure& variable, [[maybe_unused]] ::skl::RValue& result,          \
                          [[maybe_unused]] const ::skl::Args& args)

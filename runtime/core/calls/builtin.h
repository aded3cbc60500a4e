// The table of built-in functions, and the macros with which they register themselves.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "runtime/core/calls/args.h"

namespace skl {

inline constexpr int kAnyCount = -1;

struct BuiltinFunction {
    std::string name;
    NativeFunction handler;
    int argument_count;  // informative: calls are not tested against it
};

// Fills the table from all registrations and sorts it by name, so that a built-in's id, which is its row,
// does not depend on link order. Runs after the data file's header is read. Throws on a duplicate name.
void InitSKLFunctions();

// Only inside SKL_BUILTIN_GROUP.
void Code_Function_Register(std::string_view name, NativeFunction handler, int argument_count);

void Code_Function_Rebind(std::string_view name, NativeFunction handler);

std::span<const BuiltinFunction> BuiltinFunctionTable();

// The id, or -1.
int Builtin_Find(std::string_view name);

class BuiltinRegistrar {
public:
    BuiltinRegistrar(const char* name, NativeFunction handler, int argument_count,
                     bool (*wanted)() = nullptr);
    explicit BuiltinRegistrar(void (*register_group)());
};

}  // namespace skl

// The parameters of a NativeFunction, for handlers that are defined without the macros below.
#define SKL_NATIVE_PARAMETERS                                                           \
    [[maybe_unused]] ::skl::RValue &result, [[maybe_unused]] ::skl::ZVObjectBase *self, \
        [[maybe_unused]] ::skl::ZVObjectBase *other, [[maybe_unused]] const ::skl::Args &args

// SKL_BUILTIN(sqr, 1) { result = args.real(0) * args.real(0); }
#define SKL_BUILTIN(name, argument_count) SKL_BUILTIN_IF(name, argument_count, nullptr)

// Registered only when `bool wanted()` holds at start-up.
#define SKL_BUILTIN_IF(name, argument_count, wanted)                                                 \
    static void F_##name(SKL_NATIVE_PARAMETERS);                                                     \
    static const ::skl::BuiltinRegistrar registered_##name{#name, F_##name, argument_count, wanted}; \
    static void F_##name(SKL_NATIVE_PARAMETERS)

// A second name for a built-in defined earlier in the same file.
#define SKL_BUILTIN_ALIAS(alias, name, argument_count) \
    static const ::skl::BuiltinRegistrar registered_##alias { #alias, F_##name, argument_count }

// A body that calls Code_Function_Register, for a family made from a table or for names that are no
// identifier.
#define SKL_BUILTIN_GROUP(group)                                                              \
    static void group##_RegisterFunctions();                                                  \
    static const ::skl::BuiltinRegistrar registered_group_##group{group##_RegisterFunctions}; \
    static void group##_RegisterFunctions()

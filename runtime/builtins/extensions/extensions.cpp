// The built-ins of native libraries and of the data file's extensions.
#include "runtime/extensions/extensions.h"

#include "runtime/builtins/builtins.h"
#include "runtime/data/game_data.h"
#include "runtime/extensions/externals.h"

namespace skl {
namespace {

bool external_calls_allowed() { return !g_GameData.options.external_calls_disabled; }

RValue package_exists(int package) { return package >= 0; }

template <RValue (*Describe)(int package)>
void ask_package(SKL_NATIVE_PARAMETERS) {
    if (args.count() != 1)
        return Error_Raise("%s() - requires one argument to be passed in", args.function());
    result = Describe(Extension_Find(args.string(0)));
}

}  // namespace

// The library, the function, a calling convention that plays no part here, the result's type, the number of
// arguments and their types.
SKL_BUILTIN_IF(external_define, kAnyCount, external_calls_allowed) {
    constexpr int kFirstType = 5;
    if (args.count() < kFirstType || args.int32(4) != args.count() - kFirstType) {
        return Error_Raise("Wrong number of arguments to external_define()");
    }
    ExternalSignature signature{{}, args.int32(3) == ExternalSignature::kString};
    for (int i = kFirstType; i < args.count(); ++i) signature.argument_types.push_back(args.int32(i));
    if (signature.argument_types.size() > kMostExternalArguments) {
        return Error_Raise("DLL functions can have at most 16 arguments");
    }
    if (!signature.IsCallable())
        return Error_Raise("DLL functions with more than 4 arguments cannot have string arguments");

    const int id = External_Define(args.string(0), args.string(1), signature);
    result = id;
    if (id < 0) Error_Raise("Error defining an external function.");
}

SKL_BUILTIN_IF(external_call, kAnyCount, external_calls_allowed) {
    const int id = args.int32(0);
    result = id < 0 ? RValue(-1) : External_Call(id, args.from(1));
}

SKL_BUILTIN_IF(external_free, 1, external_calls_allowed) { External_Free(args.string(0)); }

SKL_BUILTIN_GROUP(Extension) {
    Code_Function_Register("extension_exists", ask_package<package_exists>, 1);
    Code_Function_Register("extension_get_version", ask_package<Extension_GetVersion>, 1);
    Code_Function_Register("extension_get_options", ask_package<Extension_GetOptions>, 1);
    Code_Function_Register("extension_get_option_count", ask_package<Extension_GetOptionCount>, 1);
    Code_Function_Register("extension_get_option_names", ask_package<Extension_GetOptionNames>, 1);
}

SKL_BUILTIN(extension_get_option_value, 2) {
    if (args.count() != 2)
        return Error_Raise("extension_get_option_value() - requires two arguments to be passed in");
    result = Extension_GetOptionValue(Extension_Find(args.string(0)), args.string(1));
}

}  // namespace skl

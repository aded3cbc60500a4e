#include "runtime/extensions/externals.h"

#include <algorithm>
#include <deque>
#include <map>
#include <optional>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/extensions/runner_services.h"
#include "runtime/platform/shared_library.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

struct External {
    std::string library;
    std::string name;
    void* address;
    ExternalSignature signature;
};

struct State {
    std::map<std::string, std::shared_ptr<SharedLibrary>> libraries;
    std::deque<std::optional<External>> functions;
} g_externals;

const SharedLibrary* load(const std::string& name) {
    std::shared_ptr<SharedLibrary>& library = g_externals.libraries[name];
    if (library) return library.get();

    // Any other path could name a file that the game has downloaded.
    std::string path = LoadSave_FindBundleFile(name);
    if (path.empty() && name.find('/') == name.npos) path = name;
    std::string error = "it is not among the game's files";
    if (!path.empty()) library = SharedLibrary::open(path, error);
    if (!library) {
        g_ReleaseConsole.Output("Unable to load library %s: %s\n", name.c_str(), error.c_str());
    } else if (void* entry = library->find("SKLExtensionInitialise")) {
        reinterpret_cast<decltype(&SKLExtensionInitialise)>(entry)(&Extension_RunnerServices(),
                                                                   sizeof(SKLRunnerServices));
    }
    return library.get();
}

void* find_function(const std::string& library_name, const std::string& function) {
    const SharedLibrary* library = load(library_name);
    void* address = library ? library->find(function) : nullptr;
    if (library && !address)
        g_ReleaseConsole.Output("Unable to find %s in %s\n", function.c_str(), library_name.c_str());
    return address;
}

// Converts one argument after the other, so that the call is made through a pointer of the function's own
// type.
template <typename... Converted>
RValue convert_and_call(const External& function, const Args& args, Converted... converted) {
    constexpr size_t kNext = sizeof...(Converted);
    const std::vector<int>& types = function.signature.argument_types;
    if constexpr (kNext < kMostMixedArguments) {
        if (kNext < types.size() && types[kNext] == ExternalSignature::kString) {
            const bool is_pointer = args[kNext].kind() == Kind::Pointer;
            const std::string text = is_pointer ? "" : args.string(kNext);
            const auto* address = is_pointer ? static_cast<const char*>(args[kNext].address()) : text.c_str();
            return convert_and_call(function, args, converted..., address);
        }
    }
    if constexpr (kNext < ((std::is_same_v<Converted, double> && ...) ? kMostExternalArguments
                                                                      : kMostMixedArguments)) {
        if (kNext < types.size()) return convert_and_call(function, args, converted..., args.real(kNext));
    }
    if (function.signature.result_is_string) {
        return reinterpret_cast<const char* (*)(Converted...)>(function.address)(converted...);
    }
    return reinterpret_cast<double (*)(Converted...)>(function.address)(converted...);
}

}  // namespace

bool ExternalSignature::IsCallable() const {
    const bool all_real = std::ranges::all_of(argument_types, [](int type) { return type == kReal; });
    return argument_types.size() <= (all_real ? kMostExternalArguments : kMostMixedArguments);
}

int External_Define(const std::string& library, const std::string& function,
                    const ExternalSignature& signature) {
    void* address = signature.IsCallable() ? find_function(library, function) : nullptr;
    if (!address) return -1;
    g_externals.functions.push_back(External{library, function, address, signature});
    return static_cast<int>(g_externals.functions.size()) - 1;
}

RValue External_Call(int id, Values arguments) {
    if (static_cast<size_t>(id) >= g_externals.functions.size() || !g_externals.functions[id]) {
        Error_Raise("Trying to call an external function that is not defined.");
        return RValue::undefined();
    }
    const External& function = *g_externals.functions[id];
    const Args args(arguments, function.name.c_str());
    if (!args.expect(static_cast<int>(function.signature.argument_types.size()))) return RValue::undefined();
    return convert_and_call(function, args);
}

void External_Free(const std::string& library) {
    for (std::optional<External>& function : g_externals.functions) {
        if (function && function->library == library) function.reset();
    }
    g_externals.libraries.erase(library);
}

void External_FreeAll() { g_externals = {}; }

void Extension_CallPreGraphics(std::string_view call) {
    const size_t colon = call.rfind(':');
    if (colon == call.npos) return;
    void* address = find_function(std::string(call.substr(0, colon)), std::string(call.substr(colon + 1)));
    if (address) reinterpret_cast<void (*)()>(address)();
}

}  // namespace skl

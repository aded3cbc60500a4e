#include "runtime/extensions/extensions.h"

#include <algorithm>

#include "runtime/base/base64.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/extensions/externals.h"

namespace skl {
namespace {

enum OptionKind : uint32_t { kOptionBool, kOptionNumber, kOptionString };

struct Option {
    std::string_view name;
    RValue value;  // never a collected one
};

struct Package {
    std::string_view name;
    std::string_view version;
    std::vector<Option> options;
};

struct Function {
    std::string name;
    std::string library;
    std::string symbol;
    ExternalSignature signature;
    int external = -1;  // until the first call
};

struct State {
    std::vector<Package> packages;
    std::vector<Function> functions;
    std::vector<std::string> init_functions;
    std::vector<std::string> final_functions;
} g_extensions;

Option read_option(DataReader& in) {
    const std::string_view name = in.text();
    const std::string text(as_text(Base64_Decode(in.text())));
    switch (in.u32()) {
        case kOptionBool: return {name, RValue::boolean(text == "True")};
        case kOptionNumber: return {name, Text_ParseNumber(text).value_or(0)};
        default: return {name, text};
    }
}

void read_function(DataReader in, std::string_view library) {
    Function& function = g_extensions.functions.emplace_back();
    function.library = library;
    function.name = in.text();
    function.symbol = in.text();
    function.signature.result_is_string = in.bool32();
    for (uint32_t left = in.count(4); left > 0; --left)
        function.signature.argument_types.push_back(in.bool32());
    if (!function.signature.IsCallable())
        throw ReadError("the function " + function.name + " has too many arguments");
}

void read_file(DataReader in) {
    const std::string_view library = in.text();
    for (std::vector<std::string>* names : {&g_extensions.init_functions, &g_extensions.final_functions}) {
        if (const std::string_view name = in.text(); !name.empty()) names->emplace_back(name);
    }
    for (const DataReader& function : in.list()) read_function(function, library);
}

bool run_all(const std::vector<std::string>& names, const char* role) {
    for (const std::string& name : names) {
        const int id = Code_Function_IdOfName(name);
        if (id < 0) {
            Error_Raise("Could not locate %s function %s", role, name.c_str());
            return false;
        }
        VM_CallFunction(&GlobalObject(), &GlobalObject(), id);
    }
    return true;
}

// -1 when there is none.
template <typename Item>
int index_of(const std::vector<Item>& items, std::string_view name) {
    const auto found = std::ranges::find(items, name, &Item::name);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

template <typename Describe>
RValue describe(int package, Describe how) {
    return static_cast<size_t>(package) < g_extensions.packages.size()
               ? RValue(how(g_extensions.packages[package]))
               : RValue::undefined();
}

}  // namespace

void Extension_Load(const Chunk& chunk) {
    constexpr size_t kOptionSize = 12;
    for (DataReader in : DataReader(chunk.body).list()) {
        Package& package = g_extensions.packages.emplace_back();
        package.name = in.text();
        package.version = in.text();
        for (uint32_t left = in.count(kOptionSize); left > 0; --left)
            package.options.push_back(read_option(in));
        for (const DataReader& file : in.list()) read_file(file);
    }
}

void Extension_FreeAll() { g_extensions = {}; }

bool Extension_Initialize() { return run_all(g_extensions.init_functions, "initialization"); }
bool Extension_Finalize() { return run_all(g_extensions.final_functions, "finalization"); }

int Extension_Find(std::string_view name) { return index_of(g_extensions.packages, name); }

RValue Extension_GetVersion(int package) {
    return describe(package, [](const Package& found) { return found.version; });
}

RValue Extension_GetOptionCount(int package) {
    return describe(package, [](const Package& found) { return found.options.size(); });
}

RValue Extension_GetOptionNames(int package) {
    return describe(package, [](const Package& found) {
        std::vector<RValue> names;
        for (const Option& option : found.options) names.emplace_back(option.name);
        return RValue_MakeArray(std::move(names));
    });
}

RValue Extension_GetOptions(int package) {
    return describe(package, [](const Package& found) {
        ZVObjectBase* options = Struct_Create();
        for (const Option& option : found.options) options->SetMember(option.name, option.value);
        return options;
    });
}

RValue Extension_GetOptionValue(int package, std::string_view option) {
    return describe(package, [&](const Package& found) {
        const int index = index_of(found.options, option);
        return index < 0 ? RValue::undefined() : found.options[index].value;
    });
}

int Extension_FindFunction(std::string_view name) { return index_of(g_extensions.functions, name); }

bool Extension_FunctionExists(int index) {
    return static_cast<size_t>(index) < g_extensions.functions.size();
}

RValue Extension_CallFunction(int index, ZVObjectBase*, ZVObjectBase*, Values arguments) {
    Function& function = g_extensions.functions.at(index);
    if (function.external < 0)
        function.external = External_Define(function.library, function.symbol, function.signature);
    if (function.external >= 0) return External_Call(function.external, arguments);
    Error_Raise("Could not find function %s in %s", function.symbol.c_str(), function.library.c_str());
    return RValue::undefined();
}

}  // namespace skl

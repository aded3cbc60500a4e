#include "runtime/core/calls/builtin.h"

#include <algorithm>
#include <functional>
#include <stdexcept>
#include <vector>

namespace skl {
namespace {

std::vector<std::function<void()>>& registrations() {
    static std::vector<std::function<void()>> all;
    return all;
}

std::vector<BuiltinFunction> g_table;

}  // namespace

BuiltinRegistrar::BuiltinRegistrar(const char* name, NativeFunction handler, int argument_count,
                                   bool (*wanted)()) {
    registrations().push_back([=] {
        if (!wanted || wanted()) Code_Function_Register(name, handler, argument_count);
    });
}

BuiltinRegistrar::BuiltinRegistrar(void (*register_group)()) { registrations().push_back(register_group); }

void InitSKLFunctions() {
    g_table.clear();
    for (const auto& registration : registrations()) registration();
    std::ranges::sort(g_table, {}, &BuiltinFunction::name);
    const auto twin = std::ranges::adjacent_find(g_table, {}, &BuiltinFunction::name);
    if (twin != g_table.end()) throw std::logic_error("the built-in " + twin->name + " is registered twice");
}

void Code_Function_Register(std::string_view name, NativeFunction handler, int argument_count) {
    g_table.push_back({std::string(name), handler, argument_count});
}

void Code_Function_Rebind(std::string_view name, NativeFunction handler) {
    if (const int id = Builtin_Find(name); id >= 0) g_table[id].handler = handler;
}

std::span<const BuiltinFunction> BuiltinFunctionTable() { return g_table; }

int Builtin_Find(std::string_view name) {
    const auto row = std::ranges::lower_bound(g_table, name, std::less<>{}, &BuiltinFunction::name);
    return row != g_table.end() && row->name == name ? static_cast<int>(row - g_table.begin()) : -1;
}

}  // namespace skl

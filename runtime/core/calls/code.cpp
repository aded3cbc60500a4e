#include "runtime/core/calls/code.h"

#include <algorithm>
#include <stdexcept>
#include <vector>

#include "runtime/core/values/object.h"

namespace skl {

class CodeTable {
public:
    static CodeTable& get() {
        static CodeTable table;
        return table;
    }

    // Sorting waits for the first use, when all static registrations have run.
    static const CodeTable& sorted() {
        CodeTable& table = get();
        if (!table.is_sorted) table.sort();
        return table;
    }

    std::vector<const CCode*> functions;
    std::vector<const CCode*> scripts;
    bool is_sorted = true;

private:
    void sort() {
        std::ranges::sort(functions, {}, &CCode::name);
        const auto twin = std::ranges::adjacent_find(functions, {}, &CCode::name);
        if (twin != functions.end())
            throw std::logic_error("the function " + (*twin)->name + " is defined twice");

        scripts.clear();
        for (const CCode* code : functions) {
            if (!code->name.starts_with(kScriptPrefix)) continue;
            code->script_id_ = kFirstScriptId + static_cast<int>(scripts.size());
            scripts.push_back(code);
        }
        is_sorted = true;
    }
};

CCode::CCode(std::string function_name, Entry function, std::source_location place)
    : name(std::move(function_name)), entry(std::move(function)), begin(place) {
    CodeTable::get().functions.push_back(this);
    CodeTable::get().is_sorted = false;
}

CCode::~CCode() {
    std::erase(CodeTable::get().functions, this);
    CodeTable::get().is_sorted = false;
}

int CCode::script_id() const {
    CodeTable::sorted();
    return script_id_;
}

std::string_view CCode::script_name() const {
    return std::string_view(name).substr(name.starts_with(kScriptPrefix) ? kScriptPrefix.size() : 0);
}

std::span<const CCode* const> Code_All() { return CodeTable::sorted().functions; }
std::span<const CCode* const> Script_Table() { return CodeTable::sorted().scripts; }

const CCode* Code_Find(std::string_view name) {
    const std::span<const CCode* const> all = Code_All();
    const auto found = std::ranges::lower_bound(all, name, std::less<>{}, &CCode::name);
    return found != all.end() && (*found)->name == name ? *found : nullptr;
}

const CCode* Script_ByIndex(int index) {
    const std::span<const CCode* const> scripts = Script_Table();
    return static_cast<size_t>(index) < scripts.size() ? scripts[index] : nullptr;
}

int Script_IdOfName(std::string_view name) {
    const CCode* code = Code_Find(name);
    if (!code) code = Code_Find(std::string(kScriptPrefix).append(name));
    return code ? code->script_id() : -1;
}

ZVObjectBase* VM_GetScriptStatics(int script_id) {
    const CCode* script = script_id >= kFirstScriptId ? Script_ByIndex(script_id - kFirstScriptId) : nullptr;
    if (!script) return nullptr;
    return Prototype_Shared(script, script->name.c_str(), [](ZVObjectBase&) {});
}

}  // namespace skl

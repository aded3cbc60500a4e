#include "runtime/script/services.h"

#include "runtime/core/calls/builtin.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/calls/call_stack.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/variables.h"

namespace game {

// The table is built anew for each game that the process runs, so the remembered row may have moved.
Val BuiltinByName::call(Self self, std::span<const skl::RValue> arguments, const Here& here) const {
    skl::CallStackFrame::Reach(here);
    const std::span<const skl::BuiltinFunction> table = skl::BuiltinFunctionTable();
    if (static_cast<size_t>(id_) >= table.size() || table[id_].name != name_) id_ = skl::Builtin_Find(name_);
    if (id_ < 0) {
        skl::Error_Raise("there is no built-in function '%s'", name_);
        return {};
    }
    return Val(skl::VM_CallFunction(self.object(), self.other_object(), id_, arguments));
}

Val builtin_variable(int id, int index) { return Val(skl::BuiltinVar_Read(nullptr, id, index)); }

void show_first_view() {
    skl::BuiltinVar_Write(nullptr, skl::builtin_variable_id("view_enabled"), skl::kNoIndex, true);
    skl::BuiltinVar_Write(nullptr, skl::builtin_variable_id("view_visible"), 0, true);
}

}  // namespace game

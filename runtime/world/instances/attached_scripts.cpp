#include "runtime/world/instances/attached_scripts.h"

#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/error.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/objects/object_table.h"

namespace skl {

bool Script_CheckReference(const RValue& script, const char* function) {
    if ((script.is_number() && script.kind() != Kind::Ref) || CScriptRef::From(script)) return true;
    Error_Raise("%s :: invalid script reference", function);
    return false;
}

CInstance* Script_NewSelf() { return GC_New<CInstance>(0.0f, 0.0f, 0, Object_InternalIndex(), false); }

void Script_RunOn(CInstance& self, int script) {
    RValue result;
    Script_RunByIndex(script >= kFirstScriptId ? script - kFirstScriptId : script, &self, &self, result);
}

}  // namespace skl

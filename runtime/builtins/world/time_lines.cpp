// Making, editing and reading time lines.
#include "runtime/builtins/builtins.h"
#include "runtime/core/calls/call.h"
#include "runtime/world/time/timeline.h"

namespace skl {

SKL_BUILTIN(timeline_add, 0) { result = TimeLine_Add(); }
SKL_BUILTIN(timeline_delete, 1) { TimeLine_Delete(args.int32(0)); }
SKL_BUILTIN(timeline_exists, 1) { result = TimeLine_Exists(args.int32(0)); }
SKL_BUILTIN(timeline_get_name, 1) { result = TimeLine_GetName(args.int32(0)); }

SKL_BUILTIN(timeline_size, 1) {
    const CTimeLine* line = TimeLine_Get(args.int32(0));
    result = line ? line->GetMomentCount() : 0;
}

SKL_BUILTIN(timeline_max_moment, 1) {
    const CTimeLine* line = TimeLine_Get(args.int32(0));
    result = line ? line->GetLastStep() : 0;
}

SKL_BUILTIN(timeline_moment_add_script, 3) {
    const CScriptRef* method = CScriptRef::From(args[2]);
    const int id = method ? method->function_id : args.int32(2);
    const int script = id >= kFirstScriptId ? id - kFirstScriptId : id;
    if (CTimeLine* line = TimeLine_Get(args.int32(0))) line->SetScriptMoment(args.int32(1), script);
}

SKL_BUILTIN(timeline_moment_clear, 2) {
    if (CTimeLine* line = TimeLine_Get(args.int32(0))) line->ClearMoment(args.int32(1));
}

}  // namespace skl

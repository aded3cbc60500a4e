#include "runtime/loop/error_handler.h"

#include <csignal>

#include "runtime/base/numeric.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/values/array.h"
#include "runtime/data/game_data.h"
#include "runtime/platform/dialogs.h"

namespace skl {
namespace {

RValue& handler() {
    static const Rooted rooted;
    return *rooted;
}

RValue describe(const ZVSKLException& error) {
    const std::string innermost = error.stack.empty() ? "" : error.stack.front();
    ZVObjectBase* description = Struct_Create();
    description->SetMember("message", error.message);
    description->SetMember("longMessage", error.what());
    description->SetMember("script", innermost.substr(0, innermost.rfind(':')));
    description->SetMember("stacktrace", RValue_MakeArray({error.stack.begin(), error.stack.end()}));
    return description;
}

}  // namespace

RValue Error_SetUnhandledHandler(RValue replacement) {
    return std::exchange(handler(), std::move(replacement));
}

bool Error_RunUnhandledHandler(const ZVSKLException& error) {
    // Taken out first, so that an error inside the handler cannot come back to it.
    const RValue callee = Error_SetUnhandledHandler(RValue::undefined());
    if (!RValue_IsCallable(callee)) return false;
    const RunningBuiltin interrupted;  // the error may have come from anywhere
    try {
        const RValue arguments[] = {describe(error)};
        const RValue code = VM_InvokeMethodValue(&GlobalObject(), &GlobalObject(), callee, arguments);
        if (code.is_number()) throw FatalExit{to_int(code.number())};
        return true;
    } catch (const ZVSKLException&) {
        return false;
    }
}

void Error_ShowDialog(const std::string& report) {
    if (Error_State().break_on_error) std::raise(SIGTRAP);
    Dialogs_Get().ask({DialogRequest::Kind::Error, g_GameData.header.display_name, report});
}

}  // namespace skl

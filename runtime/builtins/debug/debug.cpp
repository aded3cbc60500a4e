// The built-ins for debugging.
#include "runtime/builtins/builtins.h"
#include "runtime/builtins/core/strings.h"
#include "runtime/core/calls/call_stack.h"
#include "runtime/debug/commands.h"
#include "runtime/debug/overlay/overlay.h"

namespace skl {

SKL_BUILTIN(show_debug_message, kAnyCount) { Debug_ShowMessage(Arguments_ToText(args)); }

SKL_BUILTIN(show_debug_message_ext, 2) {
    if (const std::optional<std::string> text = Arguments_FillFromArray(args, "string_build_ext"))
        Debug_ShowMessage(*text);
}

SKL_BUILTIN(show_debug_overlay, 1) { Debug_ShowInOverlay(LaunchOptions::kOverlayShown, args.boolean(0)); }
SKL_BUILTIN(debug_event, kAnyCount) { result = Debug_RunCommand(args.string(0), args.boolean_or(1, false)); }

SKL_BUILTIN(debug_get_callstack, 0) {
    const std::vector<std::string> frames =
        args.has(0) ? CallStackFrame::Describe(args.int32(0)) : CallStackFrame::Describe();
    result = RValue_MakeArray({frames.begin(), frames.end()});
}

}  // namespace skl

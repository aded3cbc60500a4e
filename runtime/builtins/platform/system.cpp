// The built-ins and variables about the machine and the process that the game runs in.
#include "runtime/platform/system.h"

#include "runtime/builtins/builtins.h"
#include "runtime/core/calls/call.h"
#include "runtime/data/launch_options.h"
#include "runtime/graphics/device.h"
#include "runtime/input/input.h"
#include "runtime/loop/error_handler.h"
#include "runtime/storage/ds/map.h"
#include "runtime/storage/files/url.h"

namespace skl {
namespace {

// Games branch on these numbers: a desktop computer, and no browser.
constexpr int kDesktop = 0;
constexpr int kNoBrowser = -1;

}  // namespace

SKL_BUILTIN(url_open, 1) {
    if (args.count() != 1) return Error_Raise("Illegal argument count");
    if (!args[0].is_string()) return Error_Raise("Illegal argument type");
    result = URL_Open(args[0].text());
}

SKL_BUILTIN(clipboard_has_text, 0) { result = Clipboard_HasText(); }
SKL_BUILTIN(clipboard_get_text, 0) { result = Clipboard_GetText(); }
SKL_BUILTIN(clipboard_set_text, 1) { Clipboard_SetText(args.string(0)); }

SKL_BUILTIN(window_handle, 0) { result = RValue::pointer(Window_Handle()); }
SKL_BUILTIN(window_device, 0) { result = RValue::pointer(Graphics_Device()); }

SKL_BUILTIN(os_is_paused, 0) { result = PauseEvent_IsPaused(); }
SKL_BUILTIN(os_get_info, 0) {
    result = DS_Map_CreateWithPairs({{"udid", OS_GetMachineIdentity()}, {"is64bit", sizeof(void*) == 8}});
}

SKL_BUILTIN(game_change, 2) { Game_ChangePending = GameChange{args.string(0), args.string(1)}; }

SKL_BUILTIN(exception_unhandled_handler, 1) {
    result = Error_SetUnhandledHandler(args[0].is_undefined() ? args[0] : args.callable(0));
}

SKL_VARIABLES(System) {
    BuiltinVar_Register("os_type", [](ZVObjectBase*, int) -> RValue { return kDesktop; });
    BuiltinVar_Register("os_device", [](ZVObjectBase*, int) -> RValue { return kDesktop; });
    BuiltinVar_Register("os_version", [](ZVObjectBase*, int) -> RValue { return OS_GetVersion(); });
    BuiltinVar_Register("os_browser", [](ZVObjectBase*, int) -> RValue { return kNoBrowser; });
    BuiltinVar_Register("browser_width",
                        [](ZVObjectBase*, int) -> RValue { return Window_GetClientWidth(); });
    BuiltinVar_Register("browser_height",
                        [](ZVObjectBase*, int) -> RValue { return Window_GetClientHeight(); });
}

}  // namespace skl

// The built-ins that make HTTP requests, and the variable through which all asynchronous results arrive.
#include "runtime/storage/http.h"

#include "runtime/builtins/builtins.h"
#include "runtime/storage/files/areas.h"

namespace skl {

SKL_VARIABLES(Async) {
    BuiltinVar_Register("async_load", [](ZVObjectBase*, int) { return RValue(Async_LoadMap()); });
}

SKL_BUILTIN(http_get, 1) {
    Http_MarkInUse();
    result = HTTP_Get(args.string(0), Http_ProcessTextResult);
}

SKL_BUILTIN(http_get_file, 2) {
    Http_MarkInUse();
    result = HTTP_Get(args.string(0), Http_ProcessFileResult(LoadSave_ResolveSavePath(args.string(1))));
}

SKL_BUILTIN(http_post_string, 2) {
    Http_MarkInUse();
    result = HTTP_Post(args.string(0), args.string(1), Http_ProcessTextResult);
}

SKL_BUILTIN(http_request, 4) {
    Http_MarkInUse();
    result = Http_RequestWithHeaderMap(args.string(0), args.string(1), args.int32(2), args[3]);
}

// Cross-origin rules exist only in browsers.
SKL_BUILTIN(http_get_request_crossorigin, 0) { result = ""; }
SKL_BUILTIN(http_set_request_crossorigin, 1) {}

}  // namespace skl

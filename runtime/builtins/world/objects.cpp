// Objects as resources: asking about them, and adding, changing and deleting them while the game runs.
#include "runtime/builtins/builtins.h"
#include "runtime/world/objects/object_table.h"

namespace skl {

SKL_BUILTIN(object_exists, 1) { result = Object_Exists(args.int32(0)); }
SKL_BUILTIN(object_get_name, 1) { result = Object_GetName(args.int32(0)); }
SKL_BUILTIN(object_add, 0) { result = Object_Add(); }
SKL_BUILTIN(object_delete, 1) { result = Object_Delete(args.int32(0)); }
SKL_BUILTIN(object_set_parent, 2) { Object_SetParent(args.int32(0), args.int32(1)); }
SKL_BUILTIN(object_event_clear, 3) { Object_ClearEvent(args.int32(0), args.int32(1), args.int32(2)); }

}  // namespace skl

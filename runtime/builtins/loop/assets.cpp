// The built-ins that find assets by name.
#include "runtime/loop/assets.h"

#include "runtime/builtins/builtins.h"

namespace skl {

SKL_BUILTIN(asset_get_index, 1) { result = Asset_FindIndexByName(args.string(0)); }
SKL_BUILTIN(asset_get_type, 1) { result = static_cast<int>(Asset_Find(args.string(0)).kind); }

SKL_BUILTIN(script_exists, 1) { result = Asset_GetNameByKind(args.int32(0), AssetKind::Script).has_value(); }
SKL_BUILTIN(script_get_name, 1) {
    result = Asset_GetNameByKind(args.int32(0), AssetKind::Script).value_or("<undefined>");
}

}  // namespace skl

// A live wallpaper's settings.
#include "runtime/builtins/builtins.h"
#include "runtime/loop/wallpaper/config.h"

namespace skl {

SKL_VARIABLES(Wallpaper) {
    BuiltinVar_Register("wallpaper_config", [](ZVObjectBase*, int) { return WallpaperConfig_Get(); });
}

SKL_BUILTIN(wallpaper_set_config, 1) { WallpaperConfig_Define(args[0]); }

}  // namespace skl

// The settings that a live wallpaper offers its user through the companion. Every change performs the Other
// event for it on all instances.
#pragma once

#include "runtime/core/values/value.h"

namespace skl {

inline constexpr int kOtherWallpaperConfig = 79;

// From an array of structs, each with a "name" and either a default "value" or, if its "type" is "section",
// such an array as "children".
void WallpaperConfig_Define(const RValue& definition);

// A struct, with a struct for each section. Undefined until there is a definition.
RValue WallpaperConfig_Get();

// From the companion. What is wrong in it is printed and passed over.
void WallpaperConfig_ApplyUpdate(const RValue& update);
// Back to the defaults, and tells the companion.
void WallpaperConfig_Reset();

void WallpaperConfig_SendDefinition();
void WallpaperConfig_SendConfig();

void WallpaperConfig_Free();

}  // namespace skl

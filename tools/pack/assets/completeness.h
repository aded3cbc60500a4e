// Refuses content in which something is named but missing, before a player finds the gap.
#pragma once

#include "tools/pack/assets/game_assets.h"

namespace pack {

// For assets that were drawn without a filter. Throws ContentError.
void require_completeness(const GameAssets& assets);

}  // namespace pack

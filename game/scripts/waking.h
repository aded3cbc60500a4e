// When a dormant instance wakes.
#pragma once

#include "game/scripts/common.h"

namespace game {

// The bounding box touches the view shrunk by the margin.
bool in_view(Self self, OrZero margin = {});

// The values of `wake_side`. While `wake_at` is -1 they tell where the instance must lie relative to the
// view. Otherwise they tell how the players must pass the coordinate `wake_at`: rightwards, leftwards,
// downwards, or upwards for both of the last.
enum Entry { kInView, kLeftOfView, kRightOfView, kAboveView, kBelowView };

// Whether a dormant instance should wake now.
bool is_come(Self self, OrZero margin = {});

}  // namespace game

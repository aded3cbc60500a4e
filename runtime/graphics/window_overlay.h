// Drawing straight onto the window, in its pixels, whatever view and states the game has left behind.
#pragma once

#include "runtime/graphics/render_states.h"
#include "runtime/graphics/transforms.h"

namespace skl {

// Sets that up, and puts everything back at the end of the scope.
class [[nodiscard]] WindowOverlay {
public:
    WindowOverlay();

private:
    SavedRenderStates states_;
    SavedMatrices matrices_;
};

}  // namespace skl

// Lets programs start while the render states have no definition of their own; theirs replaces this one.
#include "runtime/graphics/render_states.h"

[[gnu::weak]] skl::RenderStateManager::RenderStateManager() {}

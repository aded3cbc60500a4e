// Drawing a path.
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/graphics/view.h"
#include "runtime/world/motion/path.h"

namespace skl {

void CPath::Draw(float x, float y, bool absolute) const {
    const std::vector<PathPoint> outline = Outline(x, y, absolute);
    if (outline.empty()) return;
    auto* vertex =
        VertexBuilder_Alloc<ColourVertex>(Primitive::LineStrip, nullptr, static_cast<int>(outline.size()));
    for (const PathPoint& point : outline) *vertex++ = {point.x, point.y, g_View.depth, Draw_GetColour()};
}

}  // namespace skl

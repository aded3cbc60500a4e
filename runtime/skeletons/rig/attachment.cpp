#include "runtime/skeletons/rig/attachment.h"

#include <algorithm>

namespace skl::rig {

void Attachment_ShapeAsRegion(Attachment& attachment, const AtlasRegion& region, Point size,
                              const Transform& placement) {
    const auto full_width = static_cast<float>(std::max(region.full_width, 1));
    const auto full_height = static_cast<float>(std::max(region.full_height, 1));
    const auto left = static_cast<float>(region.trimmed_left);
    const float right = left + static_cast<float>(region.width);
    const float bottom = static_cast<float>(region.full_height) - static_cast<float>(region.trimmed_bottom);
    const float top = bottom - static_cast<float>(region.height);

    const Affine place = placement.affine();
    for (const Point pixel : {Point{left, bottom}, {left, top}, {right, top}, {right, bottom}}) {
        attachment.texels.push_back(region.on_page(pixel));
        attachment.points.push_back(
            place.map({(pixel.x / full_width - 0.5f) * size.x, (0.5f - pixel.y / full_height) * size.y}));
    }
    attachment.kind = AttachmentKind::Region;
    attachment.vertex_count = 4;
    attachment.triangles = {0, 1, 2, 2, 3, 0};
    attachment.page = region.page;
}

}  // namespace skl::rig

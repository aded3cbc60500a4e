// Attachments: the pictures and shapes that slots show. All kinds are vertices that follow bones.
#pragma once

#include <cstdint>

#include "runtime/skeletons/rig/affine.h"
#include "runtime/skeletons/rig/atlas.h"

namespace skl::rig {

inline constexpr int kNone = -1;

// A slot's dark colour replaces the black of its picture, for shaders that ask for it.
struct Tint {
    float red = 1, green = 1, blue = 1, alpha = 1;
    float dark_red = 0, dark_green = 0, dark_blue = 0;
};

enum class AttachmentKind { Region, Mesh, BoundingBox, Clipping, Path };

struct Influence {
    int vertex;
    int bone;
    float weight;
};

struct Attachment {
    bool is_picture() const { return kind == AttachmentKind::Region || kind == AttachmentKind::Mesh; }

    std::string name{};
    AttachmentKind kind = AttachmentKind::Region;

    // Without influences, each point is a vertex on the slot's bone. With them, each point lies on the bone
    // of its influence, and a vertex is the weighted sum of its points.
    int vertex_count = 0;
    std::vector<Point> points{};
    std::vector<Influence> influences{};
    const Attachment* deforms_like = nullptr;  // a linked mesh may follow the deform keys of its source

    // Pictures.
    int page = kNone;
    int own_image = kNone;  // in place of a page, when made at run time: whatever number its maker chose
    std::vector<Point> texels{};  // for each vertex, in pixels of the page
    std::vector<uint16_t> triangles{};
    Tint tint{};

    int last_clipped_slot = kNone;

    // Paths, whose vertices come in threes: a handle, a knot and a handle.
    bool closed = false;
    bool constant_speed = true;
    std::vector<float> lengths{};  // up to the end of each curve, in the setup pose
};

// Makes the attachment a rectangle that shows the region. `size` is that of the untrimmed image, whose centre
// is placed on the slot's bone.
void Attachment_ShapeAsRegion(Attachment& attachment, const AtlasRegion& region, Point size,
                              const Transform& placement);

}  // namespace skl::rig

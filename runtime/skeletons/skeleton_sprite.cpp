#include "runtime/skeletons/skeleton_sprite.h"

#include "runtime/skeletons/drawing.h"

namespace skl {
namespace {

std::optional<RectF> extents_of_pictures(const rig::Skeleton& skeleton) {
    std::optional<RectF> all;
    std::vector<Point> vertices;
    for (int slot = 0; slot < std::ssize(skeleton.slots); ++slot) {
        const rig::Attachment* attachment = skeleton.slots[slot].attachment;
        if (!attachment || !attachment->is_picture()) continue;
        skeleton.compute_vertices(slot, vertices);
        for (const Point vertex : vertices) {
            const float x = std::trunc(vertex.x), y = std::trunc(vertex.y);
            all = Rect_Union(all, RectF{x, y, x, y});
        }
    }
    return all;
}

}  // namespace

SkeletonSprite::~SkeletonSprite() {
    for (const AtlasPageTexture& page : pages_) GR_Texture_Free(page.slot);
}

const std::shared_ptr<rig::RigData>& SkeletonSprite::DataOf(const CSprite& sprite) {
    static const auto none = std::make_shared<rig::RigData>();
    const SkeletonSprite* skeletal = Of(&sprite);
    return skeletal ? skeletal->data_ : none;
}

int SkeletonSprite::GetAtlasPageTexture(int page) const {
    if (pages_.empty()) return kNoTexture;
    return pages_[page > 0 && page < GetAtlasPageCount() ? page : 0].GetSlot();
}

void SkeletonSprite::Draw(const CSprite& sprite, Point, const SpritePose& pose) {
    SkeletonSprite_DrawForInstance(sprite, pose);
}

std::optional<int> SkeletonSprite_GetFrameCount(const CSprite& sprite) {
    const SkeletonSprite* skeletal = SkeletonSprite::Of(&sprite);
    if (!skeletal) return std::nullopt;
    const std::vector<rig::Animation>& animations = skeletal->data().animations;
    return animations.empty() ? 0 : to_int(Skeleton_SpriteRate(&sprite) * animations[0].duration);
}

void SkeletonSprite_ComputeSize(CSprite& sprite) {
    rig::Skeleton skeleton(SkeletonSprite::DataOf(sprite));
    std::optional<RectF> extents = extents_of_pictures(skeleton);
    for (const rig::Skin& skin : skeleton.data().skins) {
        if (extents) break;
        skeleton.skin = &skin;
        skeleton.reset_slots();
        skeleton.update_world();
        extents = extents_of_pictures(skeleton);
    }
    if (!extents) return;
    sprite.width = to_int(extents->right - extents->left + 0.5f);
    sprite.height = to_int(extents->bottom - extents->top + 0.5f);
}

}  // namespace skl

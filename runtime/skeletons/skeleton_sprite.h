// What a skeleton sprite has in place of frames: a rig, and a texture for each page of its atlas.
#pragma once

#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/skeletons/rig/rig_data.h"
#include "runtime/sprites/sprite.h"

namespace skl {

// An image of the data file, or a texture that the sprite owns, or neither.
struct AtlasPageTexture {
    int GetSlot() const { return entry ? entry->page : slot; }

    const TexturePageEntry* entry = nullptr;
    int slot = kNoTexture;
    int width = 0, height = 0;  // in the pixels that the atlas counts in
};

class SkeletonSprite final : public SpriteArtwork {
public:
    SkeletonSprite(std::shared_ptr<rig::RigData> data, std::vector<AtlasPageTexture> pages)
        : data_(std::move(data)), pages_(std::move(pages)) {}
    ~SkeletonSprite() override;

    // Null for a sprite of another kind, and for one whose rig could not be read.
    static const SkeletonSprite* Of(const CSprite* sprite) {
        const bool skeletal = sprite && sprite->type == SpriteKind::Skeleton;
        return skeletal ? static_cast<const SkeletonSprite*>(sprite->artwork.get()) : nullptr;
    }
    // A rig without bones stands in where there is none.
    static const std::shared_ptr<rig::RigData>& DataOf(const CSprite& sprite);

    const rig::RigData& data() const { return *data_; }
    const std::vector<AtlasPageTexture>& pages() const { return pages_; }

    int GetAtlasPageCount() const { return static_cast<int>(pages_.size()); }
    // That of the first page for one that does not exist.
    int GetAtlasPageTexture(int page) const;

    void Draw(const CSprite& sprite, Point origin, const SpritePose& pose) override;
    // A skeleton is not tiled, and has no bounds until it is posed.
    void DrawTiled(const CSprite&, const SpritePose&, const QuadTiling&) override {}
    RectF Bounds() const override { return {}; }
    RectF FrameBounds(int) const override { return {}; }

private:
    std::shared_ptr<rig::RigData> data_;
    std::vector<AtlasPageTexture> pages_;
};

// In frames of its first animation. Nothing for a sprite without a rig.
std::optional<int> SkeletonSprite_GetFrameCount(const CSprite& sprite);

// Sets the sprite's size to that of the pictures of the setup pose, in the first skin that has any.
void SkeletonSprite_ComputeSize(CSprite& sprite);

}  // namespace skl

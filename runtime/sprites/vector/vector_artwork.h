// The artwork of a vector sprite: shapes, and frames that place them. docs/data-file.md has the format.
#pragma once

#include "runtime/sprites/sprite.h"
#include "runtime/sprites/vector/records.h"

namespace skl {

// How one display item is drawn.
struct VectorPen {
    Matrix transform;  // from shape units to the room
    ColourVector tint;
    bool antialias;
    float fringe_width;  // in shape units
};

class VectorArtwork final : public SpriteArtwork {
public:
    enum class Source { DataFile, OwnFile };

    // reader.cpp. Makes the sprite a vector sprite; its origin and its images on pages must be set. False,
    // with the sprite unchanged, for a malformed block.
    static bool ReadVectorData(CSprite& sprite, ByteReader block, Source source);

    RectF Bounds() const override { return vector_frames.bounds; }
    RectF FrameBounds(int frame) const override { return vector_frames.frame_list[frame].bounds; }

    // frames.cpp
    void Draw(const CSprite& sprite, Point origin, const SpritePose& pose) override;
    void DrawTiled(const CSprite& sprite, const SpritePose& pose, const QuadTiling& tiling) override;

    std::vector<VectorItem> vector_shapes;
    VectorFrameTable vector_frames;

private:
    void DrawVectorItem(const CSprite& sprite, const VectorDisplayItem& item, const Matrix& transform,
                        const ColourVector& tint, bool antialias) const;
    // shapes.cpp
    void DrawVectorShape(const CSprite& sprite, const VectorDisplayItem& item, const VectorPen& pen) const;
};

}  // namespace skl

// CSprite: an image of one or more frames, with an origin, a bounding box and collision masks.
//
// The operations are spread over the files of this folder by their subject. Main thread only.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "runtime/base/rect.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/graphics/textures/quads.h"

namespace skl {

class CNineSliceData;
class CSprite;
class ZVObjectBase;

enum class SpriteKind { Bitmap = 0, Vector = 1, Skeleton = 2 };
enum class BBoxMode { Automatic = 0, FullImage = 1, Manual = 2 };
enum class MaskKind { Precise = 0, Rectangle = 1, Ellipse = 2, Diamond = 3 };
enum class PlaybackSpeedType { FramesPerSecond = 0, FramesPerGameFrame = 1 };

// Wraps `a` into [0, b), unless b is not positive.
float Math_FModPositive(float a, float b);

// Wraps a frame number into [0, count), so that -1 is the last frame. The count must be positive.
inline int Sprite_WrapFrame(int frame, int count) {
    if (frame >= 0 && frame < count) return frame;
    const int remainder = frame % count;
    return remainder < 0 ? remainder + count : remainder;
}

// How many frames a strip is cut into: each is at least one pixel wide.
inline int Sprite_StripFrames(int wanted, int strip_width) {
    return std::max(std::min(wanted, strip_width), 1);
}

// How a sprite is drawn. Angles in this folder are in degrees.
struct SpritePose {
    float image_index = 0;
    float x = 0, y = 0;
    float xscale = 1, yscale = 1;
    float angle = 0;
    uint32_t colour = kColourWhite;
    float alpha = 1;
};

// Where a frame stands in the room, for collision tests.
struct SpritePlacement {
    int frame = 0;
    RectF bbox;  // the instance's
    float x = 0, y = 0;
    float xscale = 1, yscale = 1;
    float angle = 0;
};

// How an image becomes frames.
struct SpriteImport {
    int frames = 1;  // side by side
    bool precise = false;
    bool remove_background = false;  // else the image's alpha is kept
    bool smooth = false;
    int xorig = 0, yorig = 0;
};

// What a vector or skeleton sprite has in place of bitmaps.
class SpriteArtwork {
public:
    virtual ~SpriteArtwork() = default;
    // A vector sprite gets a wrapped frame number as the image index; a skeleton wraps it by its animation.
    virtual void Draw(const CSprite& sprite, Point origin, const SpritePose& pose) = 0;
    virtual void DrawTiled(const CSprite& sprite, const SpritePose& pose, const QuadTiling& tiling) = 0;
    virtual RectF Bounds() const = 0;
    virtual RectF FrameBounds(int frame) const = 0;
};

// What a copy takes over as it is.
struct SpriteShape {
    int num_subimages = 0;
    int width = 1, height = 1;
    int xoffset = 0, yoffset = 0;
    int cull_radius = 0;  // around the origin, covering the frame
    RectF bbox;           // right and bottom are the last covered column and row
    BBoxMode bbox_mode = BBoxMode::Automatic;

    bool use_mask = true;     // collisions are tested pixel by pixel
    bool transparent = true;  // the background was removed
    bool smooth = false;
    bool preload = true;
};

// A mask is `height` rows of whole bytes, the leftmost pixel in the highest bit.
struct SpriteMasks {
    std::vector<Bytes> masks;  // built at run time
    ByteView file_masks;       // back to back, in the data file
    int file_mask_count = 0;
    bool separate_masks = true;  // else all frames use the first
};

// All that a sprite loses when it is cleared to be filled again.
struct SpriteContents : SpriteShape, SpriteMasks {
    SpriteKind type = SpriteKind::Bitmap;

    std::vector<TexturePageEntry*> frames;     // a bitmap sprite has one for each frame, perhaps null
    std::vector<OwnedPageEntry> owned_frames;  // empty when the frames are the data file's
    std::vector<CBitmap32> bitmaps;            // of a sprite made at run time
    std::vector<int> textures;                 // the slots that the sprite owns

    Deletable<SpriteArtwork> artwork;
    // The sprite table keeps these two alive.
    ZVObjectBase* sequence = nullptr;
    CNineSliceData* nineslice = nullptr;
};

class CSprite : public SpriteContents {
public:
    CSprite() = default;
    CSprite(const CSprite&) = delete;
    CSprite& operator=(const CSprite&) = delete;
    ~CSprite() { FreeFrameTextures(); }

    bool OwnsFrames() const { return !owned_frames.empty(); }
    bool HasFileFrames() const { return !frames.empty() && !OwnsFrames(); }
    bool HasNineSlice() const;

    // sprite.cpp
    void Clear();
    void ComputeCullRadius();
    void ComputeBoundingBox();
    // Only in manual mode.
    void SetBoundingBox(const RectF& box);
    void SetBoundingBoxMode(int mode);
    void SetOffset(int x, int y);
    // Relative to the origin, before rotation.
    RectF GetScaledBBox(float xscale, float yscale) const;
    // Wraps the frame. Null for a vector sprite and for one without frames.
    TexturePageEntry* GetFrameTexture(int frame) const;
    // Around the stored image, with right and bottom outside it. Zero for a frame that does not exist.
    RectF GetFrameBounds(int frame) const;
    // Null unless the sprite has bitmaps.
    const TBitmap* GetFrameBitmap(int frame) const;
    void SetNineSlice(CNineSliceData* settings) { nineslice = settings; }

    // sprite_chunk.cpp
    void LoadFromChunk(DataReader record);

    // sprite_frames.cpp
    // Reads the frames back from their textures. Changes nothing when that fails.
    bool GenerateBitmapData();
    // Whether the frames can be edited, which those of the data file cannot. Reads them back if need be.
    bool EnsureBitmaps();
    // A texture and an entry for each bitmap; nothing for frames of the data file.
    void CreateFrameTextures();
    void CreateFrameEntries();
    void SetOwnedFrames(const std::vector<TexturePageEntry>& entries);
    void FreeFrameTextures();

    // masks.cpp
    size_t MaskRowBytes() const { return (static_cast<size_t>(width) + 7) / 8; }
    const uint8_t* GetMask(int frame) const;
    // Without a mask everything is solid; with one, nothing outside the frame is.
    bool MaskBitSet(int x, int y, const uint8_t* mask) const {
        if (!mask) return true;
        return x >= 0 && x < width && y >= 0 && y < height &&
               (mask[y * MaskRowBytes() + x / 8] & (0x80 >> x % 8));
    }
    void FreeMasks() { static_cast<SpriteMasks&>(*this) = {}; }
    void BuildPreciseMasks();
    // The box counts in manual mode; in automatic mode it goes around the pixels of alpha above the
    // tolerance.
    void SetCollisionMask(bool separate, BBoxMode mode, const RectF& box, MaskKind kind, uint8_t tolerance);

    // collision.cpp. The tests against shapes round the position to whole pixels.
    bool CollidePoint(const SpritePlacement& at, int x, int y) const;
    bool CollideRectangle(const SpritePlacement& at, const RectF& rectangle) const;
    bool CollideEllipse(const SpritePlacement& at, const RectF& bounds) const;
    bool CollideLine(const SpritePlacement& at, int x1, int y1, int x2, int y2) const;
    bool CollideSprite(const SpritePlacement& at, const CSprite* other,
                       const SpritePlacement& other_at) const;
    // In its place when bounding boxes are integers.
    bool CollideSpriteInteger(const SpritePlacement& at, const CSprite* other,
                              const SpritePlacement& other_at) const;

    // sprite_draw.cpp. Draw floors the image index; the other three truncate it. The simple forms use only
    // the position, in white, and DrawSimple the draw alpha too.
    void Draw(const SpritePose& pose) const;
    void DrawInstance(CInstance* instance, const SpritePose& pose) const;
    void DrawSimple(float image_index, float x, float y) const;
    void DrawInstanceSimple(CInstance* instance, float image_index, float x, float y) const;
    void DrawGeneral(int frame, const QuadRegion& part, float x, float y, float xscale, float yscale,
                     float angle, const QuadColours& colours, float alpha) const;
    void DrawPart(int frame, const QuadRegion& part, float x, float y, float xscale, float yscale,
                  uint32_t colour, float alpha) const;
    void DrawPos(int frame, const QuadCorners& corners, uint32_t colour, float alpha) const;
    void DrawStretched(int frame, const QuadRegion& area, uint32_t colour, float alpha) const;
    void DrawTiled(int frame, float x, float y, float xscale, float yscale, const QuadTiling& tiling,
                   uint32_t colour, float alpha) const;

    // sprite_edit.cpp
    void LoadFromPixels(TBitmap strip, const SpriteImport& import);
    // One frame, whatever the import says.
    void CreateFromBitmap(TBitmap image, SpriteImport import, bool preload_texture);
    void AddFromBitmap(TBitmap image, bool remove_background, bool smooth_edges);
    void AssignFrom(CSprite& source);
    void Merge(CSprite& source);
    void SetAlphaFromSprite(CSprite& source);

    // These outlast Clear.
    std::string name;
    int table_index = 0;
    float playback_speed = 30;
    PlaybackSpeedType playback_speed_type = PlaybackSpeedType::FramesPerSecond;
    bool rotated_bounds = false;  // collisions use the rotated rectangle

private:
    // A bitmap that was read back from a reduced page is smaller than the sprite by this factor.
    int BitmapScale(int frame) const;
    // The bitmap itself, or `resized` when that was needed.
    const CBitmap32& FullSizeBitmap(int frame, CBitmap32& resized) const;
    // Over all bitmaps.
    std::optional<RectF> SolidBounds(uint8_t tolerance) const;

    // Adds the frame's solid pixels to those that the mask has.
    void BuildMask(Bytes& mask, int frame, MaskKind kind) const;
    void BuildMasks(bool separate, MaskKind kind);

    void LoadStrip(TBitmap strip, const SpriteImport& import);
    void AppendBitmap(CBitmap32 bitmap);
    void FinishFrames();
};

// Whether a sphere at the drawing depth can be seen. Always true while culling is suspended.
bool Sprite_SphereInView(float x, float y, float radius);

}  // namespace skl

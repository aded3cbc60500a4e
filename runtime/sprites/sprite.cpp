// A sprite's geometry: its origin, its bounding box and its frames' bounds.
#include "runtime/sprites/sprite.h"

#include <algorithm>
#include <cmath>

#include "runtime/data/game_data.h"
#include "runtime/sprites/nine_slice.h"

namespace skl {
namespace {

// The two edges of a box along one axis, the second one outside it.
struct Extent {
    float low, high;
};

// Where an edge lands when a frame of `size` pixels is drawn `drawn` long between slices that keep their
// size.
float map_through_slices(float edge, float size, float drawn, float first_slice, float last_slice) {
    const float centre_start = std::min(first_slice, drawn);
    const float centre = first_slice > drawn ? 0 : std::max(drawn - (first_slice + last_slice), 0.0f);
    float mapped;
    if (edge <= first_slice) {
        mapped = edge;
    } else if (edge >= size - last_slice) {
        mapped = edge - (size - last_slice) + centre_start + centre;
    } else {
        mapped = (edge - first_slice) / (size - last_slice - first_slice) * centre + centre_start;
    }
    return std::min(mapped, drawn);
}

Extent slice_extent(Extent box, float size, float origin, float scale, float first_slice, float last_slice) {
    const float drawn = size * scale;
    return {map_through_slices(box.low, size, drawn, first_slice, last_slice) - origin * scale,
            map_through_slices(box.high, size, drawn, first_slice, last_slice) - origin * scale};
}

Extent mirrored_and_ordered(Extent extent, float scale) {
    if (scale < 0) extent = {-extent.low, -extent.high};
    if (extent.low > extent.high) std::swap(extent.low, extent.high);
    return extent;
}

}  // namespace

float Math_FModPositive(float a, float b) {
    if (b <= 0 || (a >= 0 && a < b)) return a;
    return std::fmod(std::fmod(a, b) + b, b);
}

bool CSprite::HasNineSlice() const { return nineslice && nineslice->enabled; }

void CSprite::Clear() {
    FreeFrameTextures();
    static_cast<SpriteContents&>(*this) = {};
}

void CSprite::ComputeCullRadius() {
    const auto farthest = [](double origin, double size) {
        return std::max(std::abs(origin), std::abs(size - origin));
    };
    const double dx = farthest(xoffset, width);
    const double dy = farthest(yoffset, height);
    cull_radius = ceil_to_int(std::sqrt(static_cast<float>(dx * dx + dy * dy)));
}

void CSprite::ComputeBoundingBox() {
    ComputeCullRadius();
    if (bbox_mode == BBoxMode::Manual) return;
    if (!transparent || bbox_mode == BBoxMode::FullImage) bbox = {0, 0, width - 1.0f, height - 1.0f};
    if (num_subimages == 0) bbox = {};
    if (type == SpriteKind::Vector) {
        if (artwork) bbox = artwork->Bounds();
        return;
    }
    if (bbox_mode != BBoxMode::Automatic) return;

    const bool read_back = bitmaps.empty() && GenerateBitmapData();
    if (!bitmaps.empty()) bbox = SolidBounds(0).value_or(RectF{width - 1.0f, height - 1.0f, 0, 0});
    if (read_back) bitmaps.clear();
}

const CBitmap32& CSprite::FullSizeBitmap(int frame, CBitmap32& resized) const {
    const CBitmap32& bitmap = bitmaps[frame];
    if (bitmap.width == width && bitmap.height == height) return bitmap;
    resized = bitmap;
    resized.Resize(width, height);
    return resized;
}

std::optional<RectF> CSprite::SolidBounds(uint8_t tolerance) const {
    std::optional<RectF> all;
    CBitmap32 resized;
    for (int frame = 0; frame < std::ssize(bitmaps); ++frame) {
        all = Rect_Union(all, FullSizeBitmap(frame, resized).SolidBounds(tolerance));
    }
    return all;
}

void CSprite::SetBoundingBox(const RectF& box) {
    if (bbox_mode == BBoxMode::Manual) bbox = box;
}

void CSprite::SetBoundingBoxMode(int mode) {
    const auto wanted = static_cast<BBoxMode>(mode);
    if (wanted < BBoxMode::Automatic || wanted > BBoxMode::Manual || wanted == bbox_mode) return;
    bbox_mode = wanted;
    ComputeBoundingBox();
}

void CSprite::SetOffset(int x, int y) {
    xoffset = x;
    yoffset = y;
    ComputeCullRadius();
}

RectF CSprite::GetScaledBBox(float xscale, float yscale) const {
    const int inclusive = g_GameData.options.integer_bounding_boxes ? 1 : 0;
    const float ax = std::fabs(xscale);
    const float ay = std::fabs(yscale);
    Extent across = {bbox.left, bbox.right + 1};
    Extent down = {bbox.top, bbox.bottom + 1};

    if (!HasNineSlice()) {
        across = {(across.low - xoffset) * ax, (across.high - xoffset) * ax};
        down = {(down.low - yoffset) * ay, (down.high - yoffset) * ay};
    } else if (across.low == 0 && down.low == 0 && to_int(across.high) == width - 1 + inclusive &&
               to_int(down.high) == height - 1 + inclusive) {
        across = {0 - xoffset * ax, across.high * ax - xoffset * ax};
        down = {0 - yoffset * ay, down.high * ay - yoffset * ay};
    } else {
        across = slice_extent(across, width, xoffset, ax, nineslice->left, nineslice->right);
        down = slice_extent(down, height, yoffset, ay, nineslice->top, nineslice->bottom);
    }

    across = mirrored_and_ordered(across, xscale);
    down = mirrored_and_ordered(down, yscale);
    return {across.low, down.low, across.high - inclusive, down.high - inclusive};
}

TexturePageEntry* CSprite::GetFrameTexture(int frame) const {
    if (type == SpriteKind::Vector || frames.empty()) return nullptr;
    return frames[Sprite_WrapFrame(frame, static_cast<int>(frames.size()))];
}

RectF CSprite::GetFrameBounds(int frame) const {
    if (frame < 0 || frame >= num_subimages) return {};
    if (type == SpriteKind::Vector) return artwork ? artwork->FrameBounds(frame) : RectF{};
    const TexturePageEntry* entry = GetFrameTexture(frame);
    if (!entry) return {};
    const float left = entry->target_x;
    const float top = entry->target_y;
    return {left, top, left + entry->source_width, top + entry->source_height};
}

const TBitmap* CSprite::GetFrameBitmap(int frame) const {
    return frame >= 0 && frame < std::ssize(bitmaps) ? &bitmaps[frame] : nullptr;
}

}  // namespace skl

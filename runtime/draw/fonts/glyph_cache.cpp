#include "runtime/draw/fonts/glyph_cache.h"

#include <utility>

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/textures/residency.h"

namespace skl {
namespace {

// Around every cell, so that a quad's border and the filter never reach a neighbour.
constexpr int kPadding = 2;

}  // namespace

GlyphCache::GlyphCache(std::unique_ptr<TrueTypeFace> face, int slot)
    : face_(std::move(face)), slot_(slot), side_(GR_Texture_GetPlatformTexture(slot)->width) {
    FillWithBackground();
}

bool GlyphCache::CacheGlyph(FontGlyph& glyph, const GlyphRendering& rendering) {
    if (const auto cached = cell_of_.find(&glyph); cached != cell_of_.end()) {
        Touch(cached->second);
        return true;
    }
    const std::optional<TBitmap> image = face_->Render(glyph, rendering);
    if (!image || image->empty()) return false;

    // What the whole texture cannot hold is cut off.
    glyph.w = static_cast<int16_t>(std::min(image->width, side_ - 2 * kPadding));
    glyph.h = static_cast<int16_t>(std::min(image->height, side_ - 2 * kPadding));
    GrowCells(glyph.w, glyph.h);

    const auto cell = std::prev(cells_.end());
    Evict(*cell);
    Touch(cell);
    cell->glyph = &glyph;
    cell_of_[&glyph] = cell;
    glyph.x = static_cast<int16_t>(cell->x);
    glyph.y = static_cast<int16_t>(cell->y);

    TBitmap padded(cell_width_ + 2 * kPadding, cell_height_ + 2 * kPadding, kGlyphBackground);
    padded.Paste(*image, kPadding, kPadding);
    Upload(padded, cell->x - kPadding, cell->y - kPadding);
    return true;
}

void GlyphCache::Reset() {
    for (Cell& cell : cells_) Evict(cell);
}

void GlyphCache::GrowCells(int width, int height) {
    if (width <= cell_width_ && height <= cell_height_) return;
    Reset();
    cell_width_ = std::max(cell_width_, width);
    cell_height_ = std::max(cell_height_, height);

    cells_.clear();
    for (int y = kPadding; y + cell_height_ + kPadding <= side_; y += cell_height_ + 2 * kPadding) {
        for (int x = kPadding; x + cell_width_ + kPadding <= side_; x += cell_width_ + 2 * kPadding)
            cells_.push_back({x, y});
    }
}

void GlyphCache::Touch(Cells::iterator cell) {
    cells_.splice(cells_.begin(), cells_, cell);
    cell->last_batch = batch_;
}

void GlyphCache::Evict(Cell& cell) {
    if (!cell.glyph) return;
    if (cell.last_batch == batch_) {
        VertexBuilder_Flush();
        ++batch_;
    }
    cell.glyph->x = cell.glyph->y = FontGlyph::kNotCached;
    cell_of_.erase(std::exchange(cell.glyph, nullptr));
}

void GlyphCache::FillWithBackground() {
    PlatformTexture* texture = GR_Texture_GetPlatformTexture(slot_);
    if (!texture) return;
    constexpr size_t kPixelBytes = sizeof kGlyphBackground;
    for (size_t at = 0; at + kPixelBytes <= texture->pixels.size(); at += kPixelBytes)
        std::memcpy(&texture->pixels[at], &kGlyphBackground, kPixelBytes);
    GR_D3D_UpdateTextureRegion(texture, 0, 0, side_, side_);
}

void GlyphCache::Upload(const TBitmap& area, int x, int y) {
    PlatformTexture* texture = GR_Texture_GetPlatformTexture(slot_);
    if (!texture) return;
    constexpr size_t kPixelBytes = sizeof(uint32_t);
    const size_t row_bytes = area.width * kPixelBytes;
    for (int row = 0; row < area.height; ++row) {
        const size_t first_pixel = static_cast<size_t>(y + row) * side_ + x;
        std::memcpy(&texture->pixels[first_pixel * kPixelBytes], &area.bytes()[row * row_bytes], row_bytes);
    }
    GR_D3D_UpdateTextureRegion(texture, x, y, area.width, area.height);
}

}  // namespace skl

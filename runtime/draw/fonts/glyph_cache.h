// The texture that a TrueType font's glyphs are rendered into as they are needed: a grid of equal cells, of
// which the least recently used one is given to the next glyph.
#pragma once

#include <list>
#include <unordered_map>

#include "runtime/draw/fonts/truetype.h"

namespace skl {

class GlyphCache {
public:
    // Fills the square texture in the slot, which stays the caller's.
    GlyphCache(std::unique_ptr<TrueTypeFace> face, int slot);

    TrueTypeFace& face() { return *face_; }

    // Makes the glyph's x and y name its image, until the next call. False for a glyph that cannot be
    // rendered.
    bool CacheGlyph(FontGlyph& glyph, const GlyphRendering& rendering);

    // Forgets all glyphs.
    void Reset();

private:
    struct Cell {
        int x, y;
        FontGlyph* glyph = nullptr;
        int64_t last_batch = -1;
    };
    using Cells = std::list<Cell>;

    void GrowCells(int width, int height);
    void Touch(Cells::iterator cell);
    void Evict(Cell& cell);
    void FillWithBackground();
    void Upload(const TBitmap& area, int x, int y);

    std::unique_ptr<TrueTypeFace> face_;
    const int slot_;
    const int side_;
    int cell_width_ = 0, cell_height_ = 0;
    Cells cells_;  // the most recently used first
    std::unordered_map<const FontGlyph*, Cells::iterator> cell_of_;
    // Counts the times that the cache has had the batch drawn. Cells used since may be waiting in it.
    int64_t batch_ = 0;
};

}  // namespace skl

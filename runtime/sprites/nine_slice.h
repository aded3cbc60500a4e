// Nine-slice settings: a frame is cut into 3 x 3 parts so that it can be drawn at any size with unscaled
// corners. Scripts see them as a struct, which several sprites may share.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "runtime/core/values/object.h"
#include "runtime/sprites/sprite.h"

namespace skl {

// Any other number behaves as Once.
enum class TileMode { Stretch = 0, Repeat = 1, Mirror = 2, Once = 3, Hide = 4 };

struct NineSliceSettings {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool enabled = false;
    std::array<TileMode, 5> tilemode{};  // left, top, right and bottom edge, then the centre
};

// All that the geometry of a draw depends on along one axis, the modes aside. In pixels.
struct NineSliceAxis {
    float drawn;  // negative when mirrored
    float frame;
    float first_slice, last_slice;
    float stored_start, stored_size;  // the part of the frame that was not cropped away
    float source;                     // where that is on the page
    float texture;

    bool operator==(const NineSliceAxis&) const = default;
};

class CNineSliceData final : public ZVObjectBase, public NineSliceSettings {
public:
    static constexpr ObjectKind kKind{20};

    // Make it with GC_New.
    explicit CNineSliceData(const NineSliceSettings& settings = {});

    const NineSliceSettings& GetSettings() const { return *this; }

    // The size may be negative, which mirrors. A stretched draw has its top-left corner at (x, y), not its
    // origin.
    void Draw(const CSprite& sprite, int frame, const QuadRegion& area, float angle, uint32_t colour,
              float alpha, bool stretched);

    // After a change of the slices or the modes.
    void InvalidateCache() { cache_key_.reset(); }

    struct Vertex {
        float x, y, u, v;
    };

private:
    using CacheKey = std::pair<NineSliceAxis, NineSliceAxis>;  // across and down

    void BuildCache(const CacheKey& key);

    // Tiling can take thousands of quads, so they are kept while the same frame is drawn at the same size.
    std::optional<CacheKey> cache_key_;
    std::vector<Vertex> cache_;
};

}  // namespace skl

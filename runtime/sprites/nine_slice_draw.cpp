// Draws a frame in nine parts. The two axes are worked out apart, into spans; each quad is a span across by a
// span down.
#include <algorithm>
#include <cmath>

#include "runtime/core/library/maths.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/view.h"
#include "runtime/sprites/nine_slice.h"

namespace skl {
namespace {

using Vertex = CNineSliceData::Vertex;

constexpr int kParts = 3;  // along each axis
constexpr int kStretchedVertices = kParts * kParts * 6;
constexpr size_t kVerticesPerRequest = 16383;

// A size comes from a script, and must not be able to take all memory.
constexpr int kMostTilesInARow = 1 << 16;
constexpr size_t kMostVertices = 6 << 20;

// An index into NineSliceSettings::tilemode for each part; corners are always stretched.
constexpr int kCorner = -1;
constexpr int kModeOfPart[kParts][kParts] = {{kCorner, 1, kCorner}, {0, 4, 2}, {kCorner, 3, kCorner}};

struct Range {
    float size() const { return end - start; }

    float start, end;
};

// A stretch of the drawn image, and the pixels of the frame that it shows.
struct Span {
    Range drawn, source;
};

class Axis {
public:
    explicit Axis(const NineSliceAxis& axis) : axis_(axis), sign_(axis.drawn < 0 ? -1 : 1) {
        const float length = std::fabs(axis.drawn);
        const float centre = axis.frame - axis.first_slice - axis.last_slice;
        const float first = std::min(axis.first_slice, length);
        const float last = std::max(std::min(length - axis.first_slice, axis.last_slice), 0.0f);
        centre_length_ = std::max(length - axis.first_slice - axis.last_slice, 0.0f);
        edges_ = {0, first, first + centre, first + centre + last};
    }

    bool mirrored() const { return sign_ < 0; }

    // From the drawn range as it would be unmirrored, and the frame's pixels, to what a vertex holds.
    Span finished(const Span& span) const {
        const auto coordinate = [&](float pixel) {
            return (pixel - axis_.stored_start + axis_.source) / axis_.texture;
        };
        return {{span.drawn.start * sign_, span.drawn.end * sign_},
                {coordinate(span.source.start), coordinate(span.source.end)}};
    }

    // For the case that all parts are stretched.
    std::array<Span, kParts> stretched_spans() const {
        std::array<float, kParts + 1> edges = edges_;
        for (float& edge : edges) {
            if (axis_.stored_start > 0) edge = std::max(edge, axis_.stored_start);
            if (axis_.frame > stored().end) edge = std::min(edge, stored().end);
        }
        const float centre_end = edges[1] + drawn_centre(edges[2] - edges[1]);
        return {Span{{edges[0], edges[1]}, {edges[0], edges[1]}},
                Span{{edges[1], centre_end}, {edges[1], edges[2]}},
                Span{{centre_end, centre_end + (edges[3] - edges[2])}, {edges[2], edges[3]}}};
    }

    std::vector<Span> spans(int part, TileMode mode) const {
        const Range source = {edges_[part], edges_[part + 1]};
        const Range shown = {std::max(source.start, stored().start), std::min(source.end, stored().end)};
        if (mode == TileMode::Hide || shown.size() <= 0) return {};

        const Range area = drawn_area(part);
        const Range window = {shown.start - source.start, shown.end - source.start};
        if (mode != TileMode::Stretch) return tiles(area, source.size(), {window, shown}, mode);
        const float scale = area.size() / source.size();
        return {{{area.start + window.start * scale, area.end - (source.end - shown.end) * scale}, shown}};
    }

private:
    Range stored() const { return {axis_.stored_start, axis_.stored_start + axis_.stored_size}; }

    // A centre without pixels still keeps the slices apart.
    float drawn_centre(float pixels) const {
        const float all = edges_[2] - edges_[1];
        return all != 0 ? pixels * (centre_length_ / all) : centre_length_;
    }

    Range drawn_area(int part) const {
        const float centre_end = edges_[1] + centre_length_;
        const float edges[] = {0, edges_[1], centre_end, centre_end + (edges_[3] - edges_[2])};
        return {edges[part], edges[part + 1]};
    }

    // `tile` is what one tile of `size` shows, counted from its start.
    static std::vector<Span> tiles(Range area, float size, const Span& tile, TileMode mode) {
        const bool repeats = mode == TileMode::Repeat || mode == TileMode::Mirror;
        const int count = repeats ? std::min(ceil_to_int(area.size() / size), kMostTilesInARow) : 1;
        const Span reversed = {{size - tile.drawn.end, size - tile.drawn.start},
                               {tile.source.end, tile.source.start}};
        std::vector<Span> spans;
        for (int index = 0; index < count; ++index) {
            Span span = mode == TileMode::Mirror && index % 2 == 1 ? reversed : tile;
            const float start = area.start + index * size;
            span.drawn = {start + span.drawn.start, start + span.drawn.end};
            if (span.drawn.start >= area.end) break;
            if (span.drawn.end > area.end) {
                const float kept = (area.end - span.drawn.start) / span.drawn.size();
                span.source.end = span.source.start + kept * span.source.size();
                span.drawn.end = area.end;
            }
            spans.push_back(span);
        }
        return spans;
    }

    NineSliceAxis axis_;
    float sign_;
    float centre_length_;                  // as drawn
    std::array<float, kParts + 1> edges_;  // of the parts, in the frame
};

struct Grid {
    // The order keeps the winding when the image is mirrored.
    std::array<Vertex, 6> quad(const Span& column, const Span& row) const {
        const Span x = across.finished(column);
        const Span y = down.finished(row);
        const Vertex top_left = {x.drawn.start, y.drawn.start, x.source.start, y.source.start};
        const Vertex top_right = {x.drawn.end, y.drawn.start, x.source.end, y.source.start};
        const Vertex bottom_left = {x.drawn.start, y.drawn.end, x.source.start, y.source.end};
        const Vertex bottom_right = {x.drawn.end, y.drawn.end, x.source.end, y.source.end};
        if (across.mirrored() == down.mirrored()) {
            return {top_left, top_right, bottom_left, bottom_left, top_right, bottom_right};
        }
        return {bottom_left, top_right, top_left, bottom_right, top_right, bottom_left};
    }

    std::array<Vertex, kStretchedVertices> stretched() const {
        std::array<Vertex, kStretchedVertices> vertices;
        auto out = vertices.begin();
        for (const Span& row : down.stretched_spans()) {
            for (const Span& column : across.stretched_spans())
                out = std::ranges::copy(quad(column, row), out).out;
        }
        return vertices;
    }

    void append_part(std::vector<Vertex>& vertices, int part_row, int part_column, TileMode mode) const {
        const std::vector<Span> columns = across.spans(part_column, mode);
        for (const Span& row : down.spans(part_row, mode)) {
            if (vertices.size() > kMostVertices) return;
            for (const Span& column : columns)
                std::ranges::copy(quad(column, row), std::back_inserter(vertices));
        }
    }

    Axis across, down;
};

// Where the vertices go.
struct Placement {
    Point position, origin;
    float degrees;
    uint32_t colour;
};

void submit(std::span<const Vertex> vertices, PlatformTexture* texture, const Placement& at) {
    const float sine = std::sin(Math_DegToRadFloat(at.degrees));
    const float cosine = std::cos(Math_DegToRadFloat(at.degrees));
    while (!vertices.empty()) {
        const int count = static_cast<int>(std::min(vertices.size(), kVerticesPerRequest));
        auto* out = VertexBuilder_Alloc<TexturedVertex>(Primitive::TriangleList, texture, count);
        for (const Vertex& vertex : vertices.first(count)) {
            const float x = vertex.x - at.origin.x;
            const float y = vertex.y - at.origin.y;
            *out++ = {vertex.u,
                      vertex.v,
                      at.colour,
                      at.position.x + (x * cosine + y * sine),
                      at.position.y + (y * cosine - x * sine),
                      g_View.depth};
        }
        vertices = vertices.subspan(count);
    }
}

NineSliceAxis make_axis(float drawn, float frame, float first_slice, float last_slice, float stored_start,
                        float stored_size, float source, float texture) {
    return {drawn, frame, first_slice, last_slice, stored_start, stored_size, source, texture};
}

}  // namespace

void CNineSliceData::BuildCache(const CacheKey& key) {
    cache_key_ = key;
    cache_.clear();
    const Grid grid = {Axis(key.first), Axis(key.second)};
    for (int row = 0; row < kParts; ++row) {
        for (int column = 0; column < kParts; ++column) {
            const int mode = kModeOfPart[row][column];
            grid.append_part(cache_, row, column, mode == kCorner ? TileMode::Stretch : tilemode[mode]);
        }
    }
}

void CNineSliceData::Draw(const CSprite& sprite, int frame, const QuadRegion& area, float angle,
                          uint32_t colour, float alpha, bool stretched) {
    const TexturePageEntry* entry =
        sprite.type == SpriteKind::Bitmap ? sprite.GetFrameTexture(frame) : nullptr;
    const TextureSlot* page = entry ? GR_Texture_Resolve(entry->page) : nullptr;
    if (!page) return;

    const CacheKey axes = {make_axis(area.width, sprite.width, left, right, entry->target_x,
                                     entry->target_width, entry->source_x, page->texture_width),
                           make_axis(area.height, sprite.height, top, bottom, entry->target_y,
                                     entry->target_height, entry->source_y, page->texture_height)};
    Placement at = {{area.left, area.top}, {0, 0}, angle, Colour_WithAlpha(colour, alpha)};
    if (!stretched) {
        at.origin = {area.width / sprite.width * sprite.xoffset,
                     area.height / sprite.height * sprite.yoffset};
    }

    if (std::ranges::all_of(tilemode, [](TileMode mode) { return mode == TileMode::Stretch; })) {
        return submit(Grid{Axis(axes.first), Axis(axes.second)}.stretched(), page->texture, at);
    }
    if (cache_key_ != axes) BuildCache(axes);
    submit(cache_, page->texture, at);
}

}  // namespace skl

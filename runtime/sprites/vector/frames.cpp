// Draws a frame of a vector sprite: places its display items, and lets the clip layers among them mask the
// others through the stencil.
#include <algorithm>
#include <cmath>

#include "runtime/base/numeric.h"
#include "runtime/graphics/render_states.h"
#include "runtime/graphics/transforms.h"
#include "runtime/graphics/view.h"
#include "runtime/sprites/artwork_settings.h"
#include "runtime/sprites/vector/vector_artwork.h"

namespace skl {
namespace {

// A tiled draw beyond this would hold up the game, and is refused.
constexpr double kMostVectorTiles = 1 << 20;

// Sets the states for drawing clip layers and what they mask. In the end it puts back those, and the address
// modes that fills have set.
class FrameStates {
public:
    FrameStates() { std::ranges::transform(kSaved, saved_.begin(), get); }
    FrameStates(const FrameStates&) = delete;
    FrameStates& operator=(const FrameStates&) = delete;
    ~FrameStates() {
        for (size_t i = 0; i < kSaved.size(); ++i) g_RenderStates.SetRenderState(kSaved[i], saved_[i]);
        g_RenderStates.SetSamplerState(0, SamplerState::AddressU, address_u_);
        g_RenderStates.SetSamplerState(0, SamplerState::AddressV, address_v_);
    }

    void write_only_stencil(StencilOp operation) const {
        g_RenderStates.SetRenderState(StencilEnable, true);
        set(Comparison::Always, operation, 0, false);
    }

    // Where all open layers overlap.
    void draw_inside(size_t open_layers) const {
        g_RenderStates.SetRenderState(StencilEnable, open_layers > 0);
        g_RenderStates.SetRenderState(StencilRef, static_cast<int>(open_layers));
        set(Comparison::Equal, StencilOp::Keep, colour_write_, depth_write_);
    }

private:
    using enum RenderState;
    static constexpr std::array kSaved{StencilRef,  StencilEnable,     StencilFunc,
                                       StencilPass, ColourWriteEnable, ZWriteEnable};

    static int get(RenderState state) { return g_RenderStates.GetRenderState(state); }
    static void set(Comparison comparison, StencilOp operation, int colour_write, int depth_write) {
        g_RenderStates.SetRenderState(StencilFunc, comparison);
        g_RenderStates.SetRenderState(StencilPass, operation);
        g_RenderStates.SetRenderState(ColourWriteEnable, colour_write);
        g_RenderStates.SetRenderState(ZWriteEnable, depth_write);
    }

    std::array<int, kSaved.size()> saved_{};
    int colour_write_ = get(ColourWriteEnable);
    int depth_write_ = get(ZWriteEnable);
    int address_u_ = g_RenderStates.GetSamplerState(0, SamplerState::AddressU);
    int address_v_ = g_RenderStates.GetSamplerState(0, SamplerState::AddressV);
};

Matrix frame_transform(Point origin, const SpritePose& pose) {
    const Point scale = {pose.xscale, pose.yscale};
    const Matrix scaled = Vector_Placement(scale * kVectorScale, {-origin.x * scale.x, -origin.y * scale.y});
    return Matrix_Multiply(Matrix_Multiply(scaled, Matrix_BuildRotationZ(pose.angle)),
                           Vector_Placement({1, 1}, {pose.x, pose.y}));
}

// How many shape units make a pixel of the target, along the axis that is stretched most.
float units_per_pixel(const Matrix& transform) {
    const Matrix to_clip = Matrix_Multiply(transform, Graphics_GetMatrix(MatrixType::WorldViewProjection));
    const auto on_target = [&](float x, float y) {
        const Vector4 clip = Matrix_Transform(to_clip, {x, y, g_View.depth, 1});
        return Point{clip[0] / clip[3] * g_View.viewport.width, clip[1] / clip[3] * g_View.viewport.height};
    };
    const Point origin = on_target(0, 0);
    const float longest = std::sqrt(std::max(Point_SquaredDistance(origin, on_target(1, 0)),
                                             Point_SquaredDistance(origin, on_target(0, 1))));
    const float pixels = longest / 2;  // clip space is two wide
    return pixels > 0 ? 1 / pixels : 1;
}

// The tiles along one axis.
struct TileRun {
    float first, step;
    double count = 1;

    TileRun(float position, int size, int origin, float scale)
        : first(position), step(std::fabs(scale) * size) {
        lead_ = origin * scale;
        if (lead_ < 0) lead_ += step;
    }

    void cover(float start, float length) {
        float shift = Math_FModPositive(first - start - lead_, step);
        if (shift > 0) shift -= step;
        first = start + lead_ + shift;
        count = std::ceil(length / step) + 1;
    }

private:
    float lead_;  // from a tile's edge to its position
};

}  // namespace

void VectorArtwork::Draw(const CSprite& sprite, Point origin, const SpritePose& pose) {
    const VectorFrame& frame =
        vector_frames.frame_list[Sprite_WrapFrame(to_int(pose.image_index), sprite.num_subimages)];
    const Matrix transform = frame_transform(origin, pose);
    const ColourVector tint = {Pixel_Channel(pose.colour, 0), Pixel_Channel(pose.colour, 1),
                               Pixel_Channel(pose.colour, 2), std::clamp(to_int(pose.alpha * 255), 0, 255)};

    const FrameStates states;
    const auto stamp = [&](const VectorDisplayItem& layer, StencilOp operation) {
        states.write_only_stencil(operation);
        DrawVectorItem(sprite, layer, transform, tint, /*antialias=*/false);
    };
    std::vector<const VectorDisplayItem*> open_layers;
    for (const VectorDisplayItem& item : frame.display_items) {
        const auto ends_here = [&](const VectorDisplayItem* layer) { return layer->clip_depth < item.depth; };
        for (const VectorDisplayItem* layer : open_layers) {
            if (ends_here(layer)) stamp(*layer, StencilOp::Decrement);
        }
        std::erase_if(open_layers, ends_here);

        if (item.is_clip_layer()) {
            stamp(item, StencilOp::Increment);
            open_layers.push_back(&item);
        } else {
            states.draw_inside(open_layers.size());
            DrawVectorItem(sprite, item, transform, tint, g_ArtworkSettings.vector_antialias);
        }
    }
    for (const VectorDisplayItem* layer : open_layers) stamp(*layer, StencilOp::Decrement);
}

void VectorArtwork::DrawVectorItem(const CSprite& sprite, const VectorDisplayItem& item,
                                   const Matrix& transform, const ColourVector& tint, bool antialias) const {
    if (!item.has_shape) return;
    VectorPen pen = {Matrix_Multiply(item.matrix, transform), tint, antialias, 1};
    if (antialias)
        pen.fringe_width = units_per_pixel(pen.transform) * g_ArtworkSettings.vector_antialias_level;
    DrawVectorShape(sprite, item, pen);
}

void VectorArtwork::DrawTiled(const CSprite& sprite, const SpritePose& pose, const QuadTiling& tiling) {
    if (pose.xscale == 0 || pose.yscale == 0) return;
    TileRun columns(pose.x, sprite.width, sprite.xoffset, pose.xscale);
    TileRun rows(pose.y, sprite.height, sprite.yoffset, pose.yscale);
    if (tiling.horizontal) columns.cover(tiling.area.left, tiling.area.width);
    if (tiling.vertical) rows.cover(tiling.area.top, tiling.area.height);
    if (!(columns.count > 0 && columns.count * rows.count <= kMostVectorTiles)) return;

    SpritePose tile = pose;
    for (int row = 0; row < rows.count; ++row) {
        for (int column = 0; column < columns.count; ++column) {
            tile.x = columns.first + column * columns.step;
            tile.y = rows.first + row * rows.step;
            Draw(sprite, {1.0f * sprite.xoffset, 1.0f * sprite.yoffset}, tile);
        }
    }
}

}  // namespace skl

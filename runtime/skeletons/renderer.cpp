#include "runtime/skeletons/renderer.h"

#include "runtime/draw/shapes.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/textures/residency.h"
#include "runtime/graphics/view.h"
#include "runtime/skeletons/rig/clipper.h"
#include "runtime/skeletons/skeleton_rig.h"
#include "runtime/sprites/artwork_settings.h"

namespace skl {
namespace {

constexpr const char* kTintUniform = "sk_SkeletonTintBlackColour";

// Source and destination, by rig::SlotBlend.
constexpr std::pair<BlendFactor, BlendFactor> kBlendFactors[] = {
    {BlendFactor::SrcAlpha, BlendFactor::InvSrcAlpha},
    {BlendFactor::SrcAlpha, BlendFactor::One},
    {BlendFactor::DestColour, BlendFactor::InvSrcAlpha},
    {BlendFactor::One, BlendFactor::InvSrcColour},
};
constexpr std::array kBlendStates = {RenderState::SrcBlend, RenderState::DestBlend,
                                     RenderState::SrcBlendAlpha, RenderState::DestBlendAlpha};

struct RendererState {
    const CShader* shader = nullptr;
    int tint_uniform = kNoUniform;
    std::optional<std::array<float, 4>> tint;  // what that uniform holds

    // Kept for their memory.
    std::vector<Point> positions;
    std::vector<TexturedVertex> vertices;
    rig::Clipper clipper;
};
RendererState g_renderer;

// Where an attachment's texels lie on a texture.
struct Picture {
    Point Coordinates(Point texel) const {
        return {corner.x + texel.x * step.x, corner.y + texel.y * step.y};
    }

    PlatformTexture* texture;
    Point corner, step;
};

std::optional<Picture> picture_of(const SkeletonSprite& sprite, const rig::Attachment& attachment) {
    const AtlasPageTexture page = attachment.page == rig::kNone
                                      ? AtlasPageTexture{.slot = attachment.own_image}
                                      : sprite.pages()[attachment.page];
    const TextureSlot* slot = GR_Texture_Resolve(page.GetSlot());
    if (!slot) return std::nullopt;
    const Point pixel{slot->inverse_width, slot->inverse_height};
    if (!page.entry) return Picture{slot->texture, {}, pixel};
    if (page.width <= 0 || page.height <= 0) return std::nullopt;
    const TexturePageEntry& entry = *page.entry;
    return Picture{slot->texture,
                   {entry.source_x * pixel.x, entry.source_y * pixel.y},
                   {entry.source_width * pixel.x / static_cast<float>(page.width),
                    entry.source_height * pixel.y / static_cast<float>(page.height)}};
}

void set_blend_states(const std::array<int, 4>& values) {
    for (size_t i = 0; i < values.size(); ++i) g_RenderStates.SetRenderState(kBlendStates[i], values[i]);
}

void set_blend(rig::SlotBlend blend) {
    const auto& factors = kBlendFactors[static_cast<int>(blend)];
    const int source = static_cast<int>(factors.first), destination = static_cast<int>(factors.second);
    set_blend_states({source, destination, source, destination});
}

void follow_shader() {
    if (g_renderer.shader == Shader_Current()) return;
    g_renderer.shader = Shader_Current();
    g_renderer.tint_uniform =
        g_renderer.shader ? Shader_GetUniform(*g_renderer.shader, kTintUniform) : kNoUniform;
    g_renderer.tint.reset();
}

class SlotPainter {
public:
    SlotPainter(const SkeletonSprite& sprite, const rig::Skeleton& skeleton, const SpritePose& pose)
        : sprite_(sprite),
          skeleton_(skeleton),
          turn_(skeleton.position, pose.angle),
          blend_(Colour_ToChannels(pose.colour)) {
        blend_[3] = pose.alpha;
    }

    void paint(int slot) {
        const rig::Attachment* attachment = skeleton_.slots[slot].attachment;
        if (attachment && attachment->kind == rig::AttachmentKind::Clipping) return start_clipping(slot);
        if (attachment && attachment->is_picture()) paint_picture(slot);
        if (clipping_ && clipping_->last_clipped_slot == slot) clipping_ = nullptr;
    }

private:
    // Clips do not nest: the first holds until its end.
    void start_clipping(int slot) {
        if (clipping_) return;
        clipping_ = skeleton_.slots[slot].attachment;
        skeleton_.compute_vertices(slot, g_renderer.positions);
        g_renderer.clipper.set_outline(g_renderer.positions);
    }

    void send_dark_colour(int slot) const {
        if (g_renderer.tint_uniform == kNoUniform) return;
        const rig::Tint own =
            skeleton_.data().slots[slot].has_dark ? skeleton_.slots[slot].tint : rig::Tint{};
        const std::array tint{blend_[0] * own.dark_red, blend_[1] * own.dark_green, blend_[2] * own.dark_blue,
                              blend_[3]};
        if (g_renderer.tint == tint) return;
        VertexBuilder_Flush();
        g_renderer.tint = tint;
        Shader_SetUniformArray(g_renderer.tint_uniform, std::span<const float>(tint));
    }

    uint32_t colour_of(const rig::Slot& slot) const {
        const auto byte = [&](float rig::Tint::*channel, float blend) {
            return static_cast<uint8_t>(
                low_int32(slot.tint.*channel * slot.attachment->tint.*channel * blend * 255));
        };
        return Pixel_Make(byte(&rig::Tint::red, blend_[0]), byte(&rig::Tint::green, blend_[1]),
                          byte(&rig::Tint::blue, blend_[2]), byte(&rig::Tint::alpha, blend_[3]));
    }

    void paint_picture(int slot) const {
        if (g_ArtworkSettings.skeleton_blend_modes) set_blend(skeleton_.data().slots[slot].blend);
        send_dark_colour(slot);
        const rig::Attachment& attachment = *skeleton_.slots[slot].attachment;
        const std::optional<Picture> picture = picture_of(sprite_, attachment);
        if (!picture) return;

        const auto vertex_at = [map = *picture, turn = turn_, colour = colour_of(skeleton_.slots[slot]),
                                depth = g_View.depth](Point position, Point texel) {
            const Point place = turn(position), uv = map.Coordinates(texel);
            return TexturedVertex{uv.x, uv.y, colour, place.x, place.y, depth};
        };
        const auto emit = [&](const auto& corners, auto make_vertex) {
            if (corners.empty()) return;
            std::ranges::transform(
                corners,
                VertexBuilder_Alloc<TexturedVertex>(Primitive::TriangleList, picture->texture,
                                                    static_cast<int>(corners.size())),
                make_vertex);
        };
        std::vector<Point>& positions = g_renderer.positions;
        skeleton_.compute_vertices(slot, positions);
        if (clipping_) {
            return emit(g_renderer.clipper.clip(positions, attachment.texels, attachment.triangles),
                        [&](const rig::MeshVertex& cut) { return vertex_at(cut.position, cut.texel); });
        }
        // A vertex of a mesh serves several triangles, and is worked out once.
        g_renderer.vertices.resize(positions.size());
        std::ranges::transform(positions, attachment.texels, g_renderer.vertices.begin(), vertex_at);
        emit(attachment.triangles, [all = g_renderer.vertices.data()](uint16_t index) { return all[index]; });
    }

    const SkeletonSprite& sprite_;
    const rig::Skeleton& skeleton_;
    const Pivot turn_;
    std::array<float, 4> blend_;
    const rig::Attachment* clipping_ = nullptr;
};

// A game's shader is given texture coordinates, which plain lines lack.
void draw_line(Point from, Point to) {
    if (!Shader_Current()) return Draw_Line(from.x, from.y, to.x, to.y);
    if (!Graphics_WhitePixel()) return;
    auto* ends = VertexBuilder_Alloc<TexturedVertex>(Primitive::LineList, Graphics_WhitePixel(), 2);
    for (const Point end : {from, to}) *ends++ = {0, 0, Draw_GetColour(), end.x, end.y, g_View.depth};
}

void draw_outline(std::span<const Point> polygon) {
    for (size_t i = 0; i < polygon.size(); ++i) draw_line(polygon[i], polygon[(i + 1) % polygon.size()]);
}

}  // namespace

void SkeletonSprite_DrawSkeleton(const SkeletonSprite& sprite, const rig::Skeleton& skeleton,
                                 const SpritePose& pose) {
    std::array<int, 4> blend_before;
    std::ranges::transform(kBlendStates, blend_before.begin(),
                           [](RenderState state) { return g_RenderStates.GetRenderState(state); });
    follow_shader();
    SlotPainter painter(sprite, skeleton, pose);
    for (const int slot : skeleton.draw_order) painter.paint(slot);
    if (g_ArtworkSettings.skeleton_blend_modes) set_blend_states(blend_before);
}

void SkeletonSprite_DrawBounds(const rig::Bounds& bounds) {
    if (bounds.polygons.empty()) return;
    const auto [left, top, right, bottom] = bounds.extents();
    draw_outline(std::array<Point, 4>{{{left, top}, {left, bottom}, {right, bottom}, {right, top}}});
    for (const rig::Polygon& polygon : bounds.polygons) draw_outline(polygon.vertices);
}

void SkeletonRenderer_Reset() { g_renderer = {}; }

}  // namespace skl

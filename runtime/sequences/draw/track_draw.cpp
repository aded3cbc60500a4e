#include "runtime/sequences/draw/track_draw.h"

#include <cmath>

#include "runtime/base/scope.h"
#include "runtime/draw/text.h"
#include "runtime/draw/text_track.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/view.h"
#include "runtime/particles/assets.h"
#include "runtime/particles/system.h"
#include "runtime/sequences/sprite_sequence.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/layers/layer_element.h"

namespace skl {
namespace {

constexpr float kScaleTolerance = 0.001f;
constexpr float kOverflowTolerance = 2;  // pixels

struct Tint {
    uint32_t colour;
    float alpha;
};

Tint tint_of(const SequenceElement& element, const TrackEvalNode& node) {
    const auto factor = [&](int part) { return node.colourMultiply[part] + node.colourAdd[part]; };
    const auto scaled = [&](int part, int value) { return std::clamp(to_int(factor(part) * value), 0, 255); };
    return {Colour_FromRGB(scaled(0, Colour_GetRed(element.blend)), scaled(1, Colour_GetGreen(element.blend)),
                           scaled(2, Colour_GetBlue(element.blend))),
            std::max(0.0f, std::min(1.0f, factor(3) * element.alpha))};
}

// `time` is in frames of the sequence.
float image_of(const CSprite& sprite, const TrackEvalNode& node, const CSequence& sequence, float time) {
    const int count = sprite.num_subimages;
    if (count < 2) return 0;
    if (node.imageIndexGiven) return std::clamp(node.imageindex, 0.0f, static_cast<float>(count - 1));
    if (node.imageSpeedGiven && node.imagePosition >= 0) time = node.imagePosition;
    if (const SpriteSequence* frames = Sequence_OfSprite(&sprite))
        return frames->HasFramesTrack() ? frames->FrameWithin(sequence, time) : 0;

    float rate = sequence.GetRateOf(sprite.playback_speed, sprite.playback_speed_type);
    if (rate == 0) rate = 1;
    return static_cast<float>(Sprite_WrapFrame(to_int(rate * time), count));
}

// The slices must know of a scale, or their corners would grow too.
void draw_nine_slice(const CSprite& sprite, SpritePose pose) {
    Matrix world = Graphics_GetMatrix(MatrixType::World);
    const Point scale{std::hypot(world[0], world[1], world[2]), std::hypot(world[4], world[5], world[6])};
    if (scale.x == 0 || scale.y == 0) return;
    if (std::abs(scale.x - 1) <= kScaleTolerance && std::abs(scale.y - 1) <= kScaleTolerance)
        return sprite.Draw(pose);
    for (int column = 0; column < 3; ++column) {
        world[column] /= scale.x;
        world[4 + column] /= scale.y;
    }
    const ScopedWorldMatrix unscaled(world);
    sprite.Draw(
        {pose.image_index, pose.x * scale.x, pose.y * scale.y, scale.x, scale.y, 0, pose.colour, pose.alpha});
}

TrackStyle style_of(const CTextTrackKey& key, const TrackEvalNode& node) {
    using enum ParameterKind;
    return {.box_width = to_int(node.frameSizeX),
            .box_height = to_int(node.frameSizeY),
            .halign = key.GetAlignmentH(),
            .valign = key.GetAlignmentV(),
            .wrap = key.wrap && node.Has(FrameSize),
            .character_spacing = node.Has(CharacterSpacing) ? node.characterSpacing : 0,
            .line_spacing = node.Has(LineSpacing) ? node.lineSpacing : 0,
            .paragraph_spacing = node.Has(ParagraphSpacing) ? node.paragraphSpacing : 0};
}

void fill_box(float width, float height) {
    auto* vertex = VertexBuilder_Alloc<ColourVertex>(Primitive::TriangleStrip, nullptr, 4);
    for (const float x : {0.0f, width}) {
        for (const float y : {0.0f, height}) *vertex++ = {x, y, g_View.depth, kColourWhite | kAlphaMask};
    }
}

}  // namespace

// The node's matrix has moved the sprite's top-left corner to (0, 0).
void SequenceTrack_DrawGraphic(const TrackContext& context, CSequenceBaseTrack& track,
                               const TrackEvalNode& node) {
    const auto key = context.find_key<CGraphicTrackKey>(track);
    const CSprite* sprite = key ? Sprite_Get(key->spriteIndex) : nullptr;
    if (!sprite) return;
    const Tint tint = tint_of(context.element, node);
    const SpritePose pose{
        .image_index = image_of(*sprite, node, context.sequence, key.TimeAt(context.head.position)),
        .x = static_cast<float>(sprite->xoffset),
        .y = static_cast<float>(sprite->yoffset),
        .colour = tint.colour,
        .alpha = tint.alpha};
    sprite->HasNineSlice() ? draw_nine_slice(*sprite, pose) : sprite->Draw(pose);
}

void SequenceTrack_DrawText(const TrackContext& context, CSequenceBaseTrack& track, const TrackEvalNode& node,
                            Clipper& clipper) {
    const auto key = context.find_key<CTextTrackKey>(track);
    if (!key || key->text.empty()) return;
    const ScopeExit restore_font([font = Text_GetFont()] { Text_SetFont(font); });
    const ScopedValue restore_colour(g_DrawState, g_DrawState);
    const Tint tint = tint_of(context.element, node);
    Text_SetFont(key->fontIndex);
    Draw_SetColour(tint.colour);
    Draw_SetAlpha(tint.alpha);

    const TrackStyle style = style_of(*key.key, node);
    const TrackLayout layout = Text_LayoutTrack(key->text, style);
    const auto draw_lines = [&] { Text_DrawTrackLines(0, 0, layout, style.character_spacing); };
    const auto width = static_cast<float>(style.box_width), height = static_cast<float>(style.box_height);
    const bool overflows =
        layout.width > width + kOverflowTolerance || layout.height > height + kOverflowTolerance;
    if (!style.wrap || !overflows) return draw_lines();
    clipper.clip([&] { fill_box(width, height); }, draw_lines);
}

void SequenceTrack_DrawParticles(const TrackContext& context, CSequenceBaseTrack& track,
                                 const TrackEvalNode& node) {
    const auto key = context.find_key<CParticleTrackKey>(track);
    const int asset = key ? key->particleSystemIndex : -1;
    TrackParticles& shown = context.instance.particleSystems[context.path];
    if (std::exchange(shown.asset, asset) != asset) ParticleSystem_Destroy(std::exchange(shown.system, -1));
    if (shown.system == -1 && ParticleAsset_Get(asset)) {
        shown.system = ParticleSystem_CreateFromAsset(asset, -1, true);
        ParticleSystem_SetAutomaticDraw(shown.system, false);
        ParticleSystem_SetAutomaticUpdate(shown.system, false);
    }
    const Tint tint = tint_of(context.element, node);
    ParticleSystem_Draw(shown.system, tint.colour, tint.alpha);
}

}  // namespace skl

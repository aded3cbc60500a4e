// Draws a sprite: picks the frame, leaves out what the view cannot show, and hands the rest to the renderer
// of its kind.
#include <algorithm>
#include <cmath>

#include "runtime/base/scope.h"
#include "runtime/core/library/maths.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/reports/profile.h"
#include "runtime/graphics/transforms.h"
#include "runtime/graphics/view.h"
#include "runtime/sprites/nine_slice.h"

namespace skl {
namespace {

// The number by which the message of a failed draw tells the operation.
enum class Operation {
    Draw = 0,
    Instance = 3,
    Pos = 5,
    Simple = 7,
    InstanceSimple = 9,
    Stretched = 10,
    Part = 12,
    General = 14,
    Tiled = 16,
};

void report_failure(const CSprite& sprite, Operation operation) {
    const std::string number =
        operation == Operation::Draw ? "" : format("(%d) ", static_cast<int>(operation));
    g_DebugConsole.Output("Error attempting to draw sprite %s%s\n", number.c_str(), sprite.name.c_str());
}

// A sprite that is timed by a sequence has no frames before its first.
bool has_frame(const CSprite& sprite, float frame) {
    return sprite.num_subimages > 0 && !(sprite.sequence && frame < 0);
}

// Of a bitmap sprite that has frames.
TexturePageEntry* entry_of(const CSprite& sprite, int frame) {
    return sprite.frames[Sprite_WrapFrame(frame, sprite.num_subimages)];
}

Point origin_of(const CSprite& sprite) { return {1.0f * sprite.xoffset, 1.0f * sprite.yoffset}; }

bool is_visible(const CSprite& sprite, const SpritePose& pose) {
    if (sprite.type == SpriteKind::Skeleton) return true;
    const float scale = std::max(std::fabs(pose.xscale), std::fabs(pose.yscale));
    return Sprite_SphereInView(pose.x, pose.y, sprite.cull_radius * scale);
}

void draw_artwork(const CSprite& sprite, int frame, Point origin, SpritePose pose) {
    if (sprite.type == SpriteKind::Vector) pose.image_index = Sprite_WrapFrame(frame, sprite.num_subimages);
    if (sprite.artwork) sprite.artwork->Draw(sprite, origin, pose);
}

void draw_posed(const CSprite& sprite, int frame, const SpritePose& pose, Operation operation) {
    if (!is_visible(sprite, pose)) return;
    if (sprite.type != SpriteKind::Bitmap) return draw_artwork(sprite, frame, origin_of(sprite), pose);
    if (sprite.HasNineSlice()) {
        const QuadRegion area = {pose.x, pose.y, sprite.width * pose.xscale, sprite.height * pose.yscale};
        return sprite.nineslice->Draw(sprite, frame, area, pose.angle, pose.colour, pose.alpha, false);
    }
    const QuadTransform at = {pose.x, pose.y, pose.xscale, pose.yscale, Math_DegToRadFloat(pose.angle)};
    if (!GR_TPE_DrawExt(entry_of(sprite, frame), origin_of(sprite), at, pose.colour, pose.alpha)) {
        report_failure(sprite, operation);
    }
}

// For the operations that work on the frame's entry as a whole, which nine-slice sprites do not allow.
template <typename DrawEntry>
void draw_unsliced(const CSprite& sprite, int frame, Operation operation, DrawEntry draw_entry) {
    if (sprite.type != SpriteKind::Bitmap || !has_frame(sprite, frame)) return;
    if (sprite.HasNineSlice()) {
        Error_Raise("This function can't be used to draw sprites that have nine-slice drawing enabled");
    } else if (!draw_entry(entry_of(sprite, frame))) {
        report_failure(sprite, operation);
    }
}

}  // namespace

bool Sprite_SphereInView(float x, float y, float radius) {
    if (g_View.culling_suspended) return true;

    const Matrix& world = Graphics_GetMatrix(MatrixType::World);
    float centre[3];
    float largest_scale_squared = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const float from_x = world[axis], from_y = world[4 + axis], from_z = world[8 + axis];
        centre[axis] = x * from_x + y * from_y + g_View.depth * from_z + world[12 + axis];
        largest_scale_squared =
            std::max(largest_scale_squared, from_x * from_x + from_y * from_y + from_z * from_z);
    }
    radius *= std::sqrt(largest_scale_squared);

    return std::ranges::none_of(Graphics_GetFrustumPlanes(), [&](const Plane& plane) {
        return plane.distance(centre[0], centre[1], centre[2]) < -radius;
    });
}

void CSprite::Draw(const SpritePose& pose) const {
    if (!has_frame(*this, pose.image_index)) return;
    const ProfileScope profile(ProfileRegion::SpriteDraw);
    draw_posed(*this, floor_to_int(pose.image_index), pose, Operation::Draw);
}

void CSprite::DrawInstance(CInstance* instance, const SpritePose& pose) const {
    if (num_subimages <= 0) return;
    const ProfileScope profile(ProfileRegion::SpriteDraw);
    const ScopedValue drawing(g_DrawInstance, instance);
    draw_posed(*this, to_int(pose.image_index), pose, Operation::Instance);
}

void CSprite::DrawSimple(float image_index, float x, float y) const {
    const ProfileScope profile(ProfileRegion::SpriteDrawSimple);
    if (!has_frame(*this, image_index)) return;
    draw_posed(*this, to_int(image_index),
               {.image_index = image_index, .x = x, .y = y, .alpha = Draw_GetAlpha()}, Operation::Simple);
}

void CSprite::DrawInstanceSimple(CInstance* instance, float image_index, float x, float y) const {
    const ProfileScope profile(ProfileRegion::SpriteDrawSimple);
    const ScopedValue drawing(g_DrawInstance, instance);
    if (num_subimages <= 0) return;
    draw_posed(*this, to_int(image_index), {.image_index = image_index, .x = x, .y = y},
               Operation::InstanceSimple);
}

void CSprite::DrawGeneral(int frame, const QuadRegion& part, float x, float y, float xscale, float yscale,
                          float angle, const QuadColours& colours, float alpha) const {
    const QuadTransform at = {x, y, xscale, yscale, Math_DegToRadFloat(angle)};
    const float sine = std::sin(at.angle);
    const float cosine = std::cos(at.angle);
    const float w = part.width * xscale;
    const float h = part.height * yscale;
    if (!Sprite_SphereInView(x + (w * cosine + h * sine) / 2, y + (h * cosine - w * sine) / 2,
                             std::hypot(w, h) / 2)) {
        return;
    }
    draw_unsliced(*this, frame, Operation::General, [&](TexturePageEntry* entry) {
        return GR_TPE_DrawGeneral(entry, part, at, colours, alpha);
    });
}

void CSprite::DrawPart(int frame, const QuadRegion& part, float x, float y, float xscale, float yscale,
                       uint32_t colour, float alpha) const {
    draw_unsliced(*this, frame, Operation::Part, [&](TexturePageEntry* entry) {
        return GR_TPE_DrawPart(entry, part, {x, y, xscale, yscale}, colour, alpha);
    });
}

void CSprite::DrawPos(int frame, const QuadCorners& corners, uint32_t colour, float alpha) const {
    draw_unsliced(*this, frame, Operation::Pos,
                  [&](TexturePageEntry* entry) { return GR_TPE_DrawPos(entry, corners, colour, alpha); });
}

void CSprite::DrawStretched(int frame, const QuadRegion& area, uint32_t colour, float alpha) const {
    if (!has_frame(*this, frame) || area.width <= 0 || area.height <= 0 || width <= 0 || height <= 0) return;
    const QuadTransform at = {area.left, area.top, area.width / width, area.height / height};
    if (type != SpriteKind::Bitmap) {
        draw_artwork(*this, frame, {0, 0},
                     {1.0f * frame, at.x, at.y, at.xscale, at.yscale, 0, colour, alpha});
    } else if (HasNineSlice()) {
        nineslice->Draw(*this, frame, area, 0, colour, alpha, true);
    } else if (!GR_TPE_DrawExt(entry_of(*this, frame), {0, 0}, at, colour, alpha)) {
        report_failure(*this, Operation::Stretched);
    }
}

void CSprite::DrawTiled(int frame, float x, float y, float xscale, float yscale, const QuadTiling& tiling,
                        uint32_t colour, float alpha) const {
    if (type == SpriteKind::Vector && artwork && has_frame(*this, frame)) {
        const float wrapped = Sprite_WrapFrame(frame, num_subimages);
        return artwork->DrawTiled(*this, {wrapped, x, y, xscale, yscale, 0, colour, alpha}, tiling);
    }
    draw_unsliced(*this, frame, Operation::Tiled, [&](TexturePageEntry* entry) {
        return GR_TPE_DrawTiled(entry, origin_of(*this), {x, y, xscale, yscale}, tiling, colour, alpha);
    });
}

}  // namespace skl

// The built-ins that draw sprites. The first two arguments are the sprite and its frame, where -1 means the
// frame of the calling instance.
#include "runtime/builtins/builtins.h"
#include "runtime/builtins/draw_arguments.h"
#include "runtime/builtins/vector_arguments.h"
#include "runtime/core/values/operators.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/instances/instance_sprites.h"

namespace skl {
namespace {

constexpr int kOwnFrame = -1;

float own_image_index(ZVObjectBase* self) {
    CInstance* instance = CInstance::From(self);
    return instance ? instance->GetImageIndex() : 0;
}

float fractional_frame(const Args& args, ZVObjectBase* self) {
    const float frame = args.float32(1);
    return std::fabs(frame - kOwnFrame) < g_MathEpsilon ? own_image_index(self) : frame;
}

int whole_frame(const Args& args, ZVObjectBase* self) {
    const int frame = args.int32(1);
    return frame == kOwnFrame ? floor_to_int(own_image_index(self)) : frame;
}

// The sprite, unless it is of a later kind than the built-in can draw.
const CSprite* drawable(const Args& args, SpriteKind last_supported) {
    const CSprite* sprite = Sprite_RequireForDrawing(args.int32(0));
    if (!sprite || sprite->type <= last_supported) return sprite;
    Args_RefuseSpriteKind(args, sprite->type);
    return nullptr;
}

void draw_part(const Args& args, ZVObjectBase* self, Point scale, uint32_t colour, float alpha) {
    const CSprite* sprite = drawable(args, SpriteKind::Bitmap);
    if (!sprite) return;
    sprite->DrawPart(whole_frame(args, self), Args_Region(args, 2), args.float32(6), args.float32(7), scale.x,
                     scale.y, colour, alpha);
}

void draw_stretched(const Args& args, ZVObjectBase* self, uint32_t colour, float alpha) {
    const CSprite* sprite = drawable(args, SpriteKind::Vector);
    if (sprite) sprite->DrawStretched(whole_frame(args, self), Args_Region(args, 2), colour, alpha);
}

void draw_tiled(const Args& args, ZVObjectBase* self, Point scale, uint32_t colour, float alpha) {
    const std::optional<QuadRegion> room = Draw_RoomArea();
    const CSprite* sprite = room ? drawable(args, SpriteKind::Vector) : nullptr;
    if (!sprite) return;
    sprite->DrawTiled(whole_frame(args, self), args.float32(2), args.float32(3), scale.x, scale.y,
                      {.area = *room}, colour, alpha);
}

}  // namespace

SKL_BUILTIN(draw_self, 0) {
    if (CInstance* instance = Instance_RequireSelf(self)) Draw_Self(*instance);
}

SKL_BUILTIN(draw_sprite, 4) {
    const CSprite* sprite = Sprite_RequireForDrawing(args.int32(0));
    if (sprite) sprite->DrawSimple(fractional_frame(args, self), args.float32(2), args.float32(3));
}

SKL_BUILTIN(draw_sprite_ext, 9) {
    const CSprite* sprite = Sprite_RequireForDrawing(args.int32(0));
    if (!sprite) return;
    Draw_SpriteFor(CInstance::From(self), *sprite,
                   {fractional_frame(args, self), args.float32(2), args.float32(3), args.float32(4),
                    args.float32(5), args.float32(6), args.uint32(7), args.float32(8)});
}

SKL_BUILTIN(draw_sprite_general, 16) {
    const CSprite* sprite = drawable(args, SpriteKind::Bitmap);
    if (!sprite) return;
    sprite->DrawGeneral(whole_frame(args, self), Args_Region(args, 2), args.float32(6), args.float32(7),
                        args.float32(8), args.float32(9), args.float32(10), Args_CornerColours(args, 11),
                        args.float32(15));
}

// Here -1 is the last frame.
SKL_BUILTIN(draw_sprite_pos, 11) {
    const CSprite* sprite = drawable(args, SpriteKind::Bitmap);
    if (!sprite) return;
    const QuadCorners corners{Arg_Point(args, 2), Arg_Point(args, 4), Arg_Point(args, 6), Arg_Point(args, 8)};
    sprite->DrawPos(args.int32(1), corners, kColourWhite, args.float32(10));
}

SKL_BUILTIN(draw_sprite_part, 8) { draw_part(args, self, {1, 1}, kColourWhite, Draw_GetAlpha()); }
SKL_BUILTIN(draw_sprite_part_ext, 12) {
    draw_part(args, self, Arg_Point(args, 8), args.uint32(10), args.float32(11));
}
SKL_BUILTIN(draw_sprite_stretched, 6) { draw_stretched(args, self, kColourWhite, Draw_GetAlpha()); }
SKL_BUILTIN(draw_sprite_stretched_ext, 8) { draw_stretched(args, self, args.uint32(6), args.float32(7)); }
SKL_BUILTIN(draw_sprite_tiled, 4) { draw_tiled(args, self, {1, 1}, kColourWhite, Draw_GetAlpha()); }
SKL_BUILTIN(draw_sprite_tiled_ext, 8) {
    draw_tiled(args, self, Arg_Point(args, 4), args.uint32(6), args.float32(7));
}

}  // namespace skl

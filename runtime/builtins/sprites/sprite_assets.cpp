// The built-ins that make, change, inspect and delete sprites.
#include "runtime/sprites/sprite_assets.h"

#include "runtime/builtins/builtins.h"
#include "runtime/builtins/draw_arguments.h"
#include "runtime/core/collector/gc.h"
#include "runtime/graphics/surface_draw.h"
#include "runtime/skeletons/skeleton_sprite.h"
#include "runtime/sprites/nine_slice.h"

namespace skl {
namespace {

// Null for a sprite that does not exist, and after raising for one of another kind.
CSprite* bitmap_sprite(const Args& args, int i) {
    CSprite* sprite = Sprite_Get(args.int32(i));
    if (!sprite || sprite->type == SpriteKind::Bitmap) return sprite;
    Args_RefuseSpriteKind(args, sprite->type);
    return nullptr;
}

// From the frame count on: frames, remove background, smooth, x origin, y origin.
SpriteImport read_import(const Args& args, int first, bool precise) {
    return {args.int32(first),       precise,
            args.boolean(first + 1), args.boolean(first + 2),
            args.int32(first + 3),   args.int32(first + 4)};
}

// Applies a change that its instances' bounding boxes depend on.
template <typename Change>
void reshape(CSprite* sprite, Change change) {
    if (!sprite) return;
    change(*sprite);
    Sprite_InvalidateInstanceBBoxes(sprite->table_index);
}

// -1 for a sprite that does not exist.
template <auto property>
void get_property(SKL_NATIVE_PARAMETERS) {
    const CSprite* sprite = Sprite_Get(args.int32(0));
    result = sprite ? static_cast<double>(std::invoke(property, *sprite)) : -1;
}

template <float RectF::*edge>
float box_edge(const CSprite& sprite) {
    return sprite.bbox.*edge;
}

// 0, or -1 when the sprite has no texture pages.
int for_each_page(int index, void (*action)(int slot)) {
    const CSprite* sprite = Sprite_Get(index);
    if (const SkeletonSprite* skeletal = SkeletonSprite::Of(sprite)) {
        for (int page = 0; page < skeletal->GetAtlasPageCount(); ++page)
            action(skeletal->GetAtlasPageTexture(page));
        return 0;
    }
    if (!sprite || sprite->frames.empty()) return -1;
    for (const TexturePageEntry* entry : sprite->frames) {
        if (entry) action(entry->page);
    }
    return 0;
}

}  // namespace

SKL_BUILTIN(sprite_exists, 1) { result = Sprite_Exists(args.int32(0)); }
SKL_BUILTIN(sprite_get_name, 1) { result = Sprite_GetName(args.int32(0)); }

SKL_BUILTIN_GROUP(SpriteProperties) {
    constexpr std::pair<const char*, NativeFunction> kGetters[] = {
        {"sprite_get_number", get_property<&CSprite::num_subimages>},
        {"sprite_get_width", get_property<&CSprite::width>},
        {"sprite_get_height", get_property<&CSprite::height>},
        {"sprite_get_xoffset", get_property<&CSprite::xoffset>},
        {"sprite_get_yoffset", get_property<&CSprite::yoffset>},
        {"sprite_get_bbox_mode", get_property<&CSprite::bbox_mode>},
        {"sprite_get_bbox_left", get_property<box_edge<&RectF::left>>},
        {"sprite_get_bbox_top", get_property<box_edge<&RectF::top>>},
        {"sprite_get_bbox_right", get_property<box_edge<&RectF::right>>},
        {"sprite_get_bbox_bottom", get_property<box_edge<&RectF::bottom>>},
        {"sprite_get_speed", get_property<&CSprite::playback_speed>},
        {"sprite_get_speed_type", get_property<&CSprite::playback_speed_type>},
    };
    for (const auto& [name, getter] : kGetters) Code_Function_Register(name, getter, 1);
}

SKL_BUILTIN(sprite_set_offset, 3) {
    reshape(Sprite_Get(args.int32(0)),
            [&](CSprite& sprite) { sprite.SetOffset(args.int32(1), args.int32(2)); });
}

SKL_BUILTIN(sprite_set_bbox, 5) {
    reshape(Sprite_Get(args.int32(0)), [&](CSprite& sprite) { sprite.SetBoundingBox(Args_Edges(args, 1)); });
}

SKL_BUILTIN(sprite_set_bbox_mode, 2) {
    reshape(Sprite_Get(args.int32(0)), [&](CSprite& sprite) { sprite.SetBoundingBoxMode(args.int32(1)); });
}

SKL_BUILTIN(sprite_set_speed, 3) {
    CSprite* sprite = Sprite_Get(args.int32(0));
    if (!sprite) return;
    sprite->playback_speed = args.float32(1);
    sprite->playback_speed_type = static_cast<PlaybackSpeedType>(args.int32(2));
}

// (sprite, separate masks, box mode, left, top, right, bottom, kind, tolerance)
SKL_BUILTIN(sprite_collision_mask, 9) {
    reshape(bitmap_sprite(args, 0), [&](CSprite& sprite) {
        if (sprite.num_subimages <= 0) return;
        const auto kind = static_cast<MaskKind>(args.int32(7));
        sprite.use_mask = kind != MaskKind::Rectangle;
        sprite.SetCollisionMask(args.int32(1) > 0, static_cast<BBoxMode>(args.int32(2)), Args_Edges(args, 3),
                                kind, static_cast<uint8_t>(args.int32(8)));
    });
}

SKL_BUILTIN(sprite_add, 6) { result = Sprite_Add(args.string(0), read_import(args, 1, /*precise=*/false)); }

SKL_BUILTIN(sprite_add_ext, 5) {
    result = Sprite_AddExt(args.string(0), args.int32(1), args.int32(2), args.int32(3), args.boolean(4));
}

SKL_BUILTIN(sprite_replace, 7) {
    result = Sprite_Replace(args.int32(0), args.string(1), read_import(args, 2, /*precise=*/true));
}

// (surface, x, y, width, height, remove background, smooth, x origin, y origin)
SKL_BUILTIN(sprite_create_from_surface, 9) {
    result =
        Sprite_CreateFromSurface(args.int32(0), args.int32(1), args.int32(2), args.int32(3), args.int32(4),
                                 args.boolean(5), args.boolean(6), args.int32(7), args.int32(8));
}

// (sprite, surface, x, y, width, height, remove background, smooth); gives the new frame's number, or -1.
SKL_BUILTIN(sprite_add_from_surface, 8) {
    result = -1;
    reshape(bitmap_sprite(args, 0), [&](CSprite& sprite) {
        if (!sprite.EnsureBitmaps()) {
            Error_Raise("sprite_add_from_surface() requires the sprite to have been duplicated");
            return;
        }
        std::optional<TBitmap> image = GR_Surface_Screenshot_Part(args.int32(1), Args_PixelRect(args, 2));
        if (!image) return;
        sprite.AddFromBitmap(std::move(*image), args.boolean(6), args.boolean(7));
        result = sprite.num_subimages - 1;
    });
}

SKL_BUILTIN(sprite_duplicate, 1) { result = bitmap_sprite(args, 0) ? Sprite_Duplicate(args.int32(0)) : -1; }

SKL_BUILTIN(sprite_assign, 2) {
    result = bitmap_sprite(args, 1) && Sprite_Assign(args.int32(0), args.int32(1));
}

SKL_BUILTIN(sprite_merge, 2) {
    CSprite* source = bitmap_sprite(args, 1);
    if (source) reshape(bitmap_sprite(args, 0), [&](CSprite& sprite) { sprite.Merge(*source); });
}

SKL_BUILTIN(sprite_set_alpha_from_sprite, 2) {
    CSprite* sprite = bitmap_sprite(args, 0);
    CSprite* source = bitmap_sprite(args, 1);
    if (sprite && source) sprite->SetAlphaFromSprite(*source);
}

SKL_BUILTIN(sprite_delete, 1) { result = Sprite_Delete(args.int32(0)) ? 1 : -1; }

SKL_BUILTIN(sprite_save, 3) {
    CSprite* sprite = bitmap_sprite(args, 0);
    result = sprite && Sprite_Save(*sprite, args.int32(1), args.string(2));
}

SKL_BUILTIN(sprite_save_strip, 2) {
    CSprite* sprite = bitmap_sprite(args, 0);
    result = sprite && Sprite_SaveStrip(*sprite, args.string(1));
}

SKL_BUILTIN(sprite_prefetch, 1) { result = for_each_page(args.int32(0), GR_Texture_Prefetch); }
SKL_BUILTIN(sprite_flush, 1) { result = for_each_page(args.int32(0), GR_Texture_Flush); }

SKL_BUILTIN(sprite_nineslice_create, 0) { result = GC_New<CNineSliceData>(); }

// A sprite without settings gets empty ones, so that changing the result changes the sprite.
SKL_BUILTIN(sprite_get_nineslice, 1) {
    CSprite* sprite = Sprite_Get(args.int32(0));
    if (!sprite) return;
    if (!sprite->nineslice) sprite->SetNineSlice(GC_New<CNineSliceData>());
    result = sprite->nineslice;
}

// Undefined takes the settings off.
SKL_BUILTIN(sprite_set_nineslice, 2) {
    auto* settings = args[1].as<CNineSliceData>();
    if (!settings && !args[1].is_undefined()) {
        Error_Raise("sprite_set_nineslice() - specified nineslice is not valid");
        return;
    }
    reshape(Sprite_Get(args.int32(0)), [&](CSprite& sprite) { sprite.SetNineSlice(settings); });
}

}  // namespace skl

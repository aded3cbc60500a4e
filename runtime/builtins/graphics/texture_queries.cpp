// The built-ins that ask for a texture, and about one.
#include "runtime/builtins/graphics/texture_queries.h"
#include "runtime/builtins/builtins.h"
#include "runtime/builtins/draw_arguments.h"
#include "runtime/core/values/array_operations.h"
#include "runtime/graphics/textures/residency.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/layers/background.h"

namespace skl {
namespace {

int page_argument(const Args& args) { return GR_Texture_FromValue(args.number_or_pointer(0)).slot; }

// An image on a page counts as no slot, which measures 1.
int slot_argument(const Args& args) { return static_cast<int>(args.number_or_pointer(0)); }

// A negative frame is that of the calling instance.
TexturePageEntry* frame_entry(const Args& args, ZVObjectBase* self,
                              std::optional<SpriteKind> refused_as = {}) {
    int frame = args.int32(1);
    if (CInstance* instance = CInstance::From(self); instance && frame < 0)
        frame = floor_to_int(instance->GetImageIndex());
    const CSprite* sprite = Sprite_Get(args.int32(0));
    if (!sprite) {
        Error_Raise("Trying to get texture from non-existing sprite.");
    } else if (sprite->type != SpriteKind::Bitmap) {
        Args_RefuseSpriteKind(args, refused_as.value_or(sprite->type));
    } else {
        return sprite->GetFrameTexture(frame);
    }
    return nullptr;
}

TexturePageEntry* tileset_entry(const Args& args) {
    const CBackground* tileset = Background_Get(args.int32(0));
    if (!tileset) Error_Raise("Trying to get texture from non-existing background.");
    return tileset ? tileset->entry : nullptr;
}

}  // namespace

RValue Texture_ToValue(TextureValue texture) {
    return RValue::pointer(texture.entry ? texture.entry : reinterpret_cast<void*>(intptr_t{texture.slot}));
}

RValue Texture_UVArray(const TexturePageEntry* entry) {
    const TextureSlot* page = entry ? GR_Texture_Resolve(entry->page) : nullptr;
    if (!page) return Array_CreateReals({0, 0, 1, 1, 0, 0, 1, 1});
    const float texel_width = 1.0f / page->texture_width;
    const float texel_height = 1.0f / page->texture_height;
    return RValue_MakeArray({entry->source_x * texel_width, entry->source_y * texel_height,
                             (entry->source_x + entry->target_width) * texel_width,
                             (entry->source_y + entry->target_height) * texel_height, entry->target_x,
                             entry->target_y, 1.0 * entry->source_width / entry->frame_width,
                             1.0 * entry->source_height / entry->frame_height});
}

SKL_BUILTIN(sprite_get_texture, 2) { result = Texture_ToValue({.entry = frame_entry(args, self)}); }
SKL_BUILTIN(sprite_get_uvs, 2) { result = Texture_UVArray(frame_entry(args, self, SpriteKind::Vector)); }
SKL_BUILTIN(tileset_get_texture, 1) { result = Texture_ToValue({.entry = tileset_entry(args)}); }
SKL_BUILTIN(tileset_get_uvs, 1) { result = Texture_UVArray(tileset_entry(args)); }
SKL_BUILTIN(texture_get_uvs, 1) {
    result = Texture_UVArray(GR_Texture_FromValue(args.number_or_pointer(0)).entry);
}
SKL_BUILTIN(texture_get_width, 1) { result = GR_Texture_GetUVWidth(slot_argument(args)); }
SKL_BUILTIN(texture_get_height, 1) { result = GR_Texture_GetUVHeight(slot_argument(args)); }
SKL_BUILTIN(texture_preload, 1) { GR_Texture_Preload(page_argument(args)); }
SKL_BUILTIN(texture_set_priority, 2) { GR_Texture_SetPriority(page_argument(args), args.int32(1)); }

SKL_BUILTIN(texture_global_scale, 1) {
    const int scale = args.int32(0);
    if (scale <= 0 || !std::has_single_bit(static_cast<uint32_t>(scale))) {
        return Error_Raise(
            "texture global scale needs to be a positive power of 2 integer (i.e. 1, 2, 4, 8....)");
    }
    Texture_SetGlobalScale(scale);
}

}  // namespace skl

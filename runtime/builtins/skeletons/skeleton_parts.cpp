// The built-ins for the skin, attachments, bones, slots and bounds of an instance's rig.
#include "runtime/builtins/skeletons/rig_builtin.h"
#include "runtime/builtins/typed_builtin.h"
#include "runtime/sprites/sprite_table.h"

namespace skl {
namespace {

std::optional<std::vector<std::string>> read_skin_names(const RValue& names) {
    if (!names.is_array()) {
        Error_Raise("skeleton_skin_create argument 2 incorrect type (%s) expecting an Array",
                    RValue_KindName(names));
        return std::nullopt;
    }
    std::vector<std::string> all;
    for (const RValue& name : names.array()->items) {
        if (!name.is_string()) {
            Error_Raise(
                "skeleton_skin_create argument 2 [array element %zu] incorrect type (%s) expecting a String",
                all.size(), RValue_KindName(name));
            return std::nullopt;
        }
        all.push_back(name.text());
    }
    return all;
}

// A sprite stands for an attachment of its name, which is made from it when there is none.
SkeletonRig::Name attachment_for(SkeletonRig& own, const std::string& slot, const CSprite* sprite) {
    if (!sprite) return std::nullopt;
    if (!own.AttachmentExists(slot, sprite->name, /*custom_only=*/false)) {
        const rig::Transform placement{static_cast<float>(sprite->xoffset),
                                       static_cast<float>(sprite->yoffset)};
        own.CreateSpriteAttachment(sprite->name, *sprite, {.placement = placement}, /*replace=*/false);
    }
    return sprite->name;
}

template <bool kReplace, bool kColoured>
void create_attachment(SKL_NATIVE_PARAMETERS) {
    result = -1;
    const auto own = Self_Rig(self);
    if (!own) return;
    const std::string name = args.string(0);
    const CSprite* sprite = Sprite_Get(args.int32(1));
    SpriteAttachment look{args.int32(2)};
    look.placement = {
        .x = args.float32(3), .y = args.float32(4), .scale_x = args.float32(5), .scale_y = args.float32(6)};
    look.placement.rotation = args.float32(7);
    if (kColoured) {
        look.colour = args.uint32(8);
        look.alpha = args.float32(9);
    }
    if (!sprite || look.frame < 0) return;
    if (sprite->type != SpriteKind::Bitmap) {
        return g_ReleaseConsole.Output(
            "ERROR: Sprite '%s' is not valid for use as an attachment (must be a bitmap)\n",
            sprite->name.c_str());
    }
    own->CreateSpriteAttachment(name, *sprite, look, kReplace);
    result = 1;
}

template <auto kOperation>
void use_bone(SKL_NATIVE_PARAMETERS) {
    result = -1;
    const auto own = Self_Rig(self);
    if (!own) return;
    const std::string bone = args.string(0);
    result = std::invoke(kOperation, *own, bone, args.int32(1));
}

// White for a slot that does not exist.
rig::Tint tint_of(SkeletonRig& own, const std::string& name) {
    const rig::Slot* slot = own.FindSlot(name);
    return slot ? slot->tint : rig::Tint{};
}

}  // namespace

SKL_RIG_BUILTIN(skeleton_skin_set, 2, -1) {
    if (auto* skin = args[0].as<CSkeletonSkin>()) return own.SetSkinObject(*skin);
    own.SetSkin(args.string(0));
    result = 1;
}

SKL_RIG_BUILTIN(skeleton_skin_get, 2, "") { result = own.GetSkinName(); }

SKL_BUILTIN(skeleton_skin_create, 2) {
    const std::string name = args.string(0);
    const auto parts = read_skin_names(args[1]);
    if (const auto own = Self_Rig(self); own && parts) result = own->CreateSkin(name, *parts);
}

SKL_RIG_BUILTIN(skeleton_attachment_set, 2, -1) {
    const std::string slot = args.string(0);
    own.SetAttachment(
        slot, args[1].is_string() ? args[1].text() : attachment_for(own, slot, Sprite_Get(args.int32(1))));
    result = 1;
}

SKL_RIG_BUILTIN(skeleton_attachment_get, 2, "") {
    const rig::Slot* slot = own.FindSlot(args.string(0));
    if (slot && slot->attachment) result = slot->attachment->name;
}

SKL_RIG_BUILTIN(skeleton_attachment_destroy, 1, RValue::undefined()) {
    const std::string name = args.string(0);
    if (own.DestroyAttachment(name)) return;
    g_DebugConsole.Output("skeleton_attachment_destroy: Attempted to destroy non-existant attachment '%s'\n",
                          name.c_str());
}

SKL_RIG_BUILTIN(skeleton_attachment_exists, 1, RValue::undefined()) {
    result = RValue::boolean(own.AttachmentExists(std::nullopt, args.string(0), /*custom_only=*/true));
}

SKL_BUILTIN_GROUP(SkeletonParts) {
    Builtin_RegisterSpellings("skeleton_attachment_create", create_attachment<false, false>, 8);
    Builtin_RegisterSpellings("skeleton_attachment_create_colour", create_attachment<false, true>, 10);
    Builtin_RegisterSpellings("skeleton_attachment_replace", create_attachment<true, false>, 8);
    Builtin_RegisterSpellings("skeleton_attachment_replace_colour", create_attachment<true, true>, 10);
    Code_Function_Register("skeleton_bone_data_get", use_bone<&SkeletonRig::GetBoneData>, 2);
    Code_Function_Register("skeleton_bone_data_set", use_bone<&SkeletonRig::SetBoneData>, 2);
    Code_Function_Register("skeleton_bone_state_get", use_bone<&SkeletonRig::GetBoneState>, 2);
    Code_Function_Register("skeleton_bone_state_set", use_bone<&SkeletonRig::SetBoneState>, 2);
}

SKL_RIG_BUILTIN(skeleton_slot_colour_set, 3, -1) {
    rig::Slot* slot = own.FindSlot(args.string(0));
    const std::array<float, 4> colour = Colour_ToChannels(args.uint32(1));
    const float alpha = args.float32(2);
    result = 1;
    if (!slot) return;
    slot->tint.red = colour[0];
    slot->tint.green = colour[1];
    slot->tint.blue = colour[2];
    slot->tint.alpha = std::clamp(alpha, 0.0f, 1.0f);
}
SKL_BUILTIN_ALIAS(skeleton_slot_color_set, skeleton_slot_colour_set, 3);

SKL_RIG_BUILTIN(skeleton_slot_colour_get, 1, -1) {
    const rig::Tint tint = tint_of(own, args.string(0));
    result = kAlphaMask |
             Colour_FromRGB(to_int(tint.red * 255), to_int(tint.green * 255), to_int(tint.blue * 255));
}
SKL_BUILTIN_ALIAS(skeleton_slot_color_get, skeleton_slot_colour_get, 1);

SKL_RIG_BUILTIN(skeleton_slot_alpha_get, 1, -1) { result = tint_of(own, args.string(0)).alpha; }

SKL_RIG_BUILTIN(skeleton_collision_draw_set, 1, -1) {
    own.draw_collision = args.boolean(0);
    result = 1;
}

SKL_RIG_BUILTIN(skeleton_get_minmax, 0, RValue_MakeArray({0, 0, 0, 0})) {
    const RectF extents = own.UpdateBounds().extents();
    result = RValue_MakeArray({extents.left, extents.top, extents.right, extents.bottom});
}

SKL_RIG_BUILTIN(skeleton_get_num_bounds, 0, 0) { result = own.UpdateBounds().polygons.size(); }

SKL_RIG_BUILTIN(skeleton_get_bounds, 1, RValue_MakeArray({0, ""})) {
    const int index = args.int32(0);
    if (index < 0 || index >= std::ssize(own.UpdateBounds().polygons)) return;
    const rig::Polygon& polygon = own.bounds().polygons[index];
    std::vector<RValue> items{polygon.vertices.size(), polygon.attachment->name};
    for (const Point vertex : polygon.vertices) items.insert(items.end(), {vertex.x, vertex.y});
    result = RValue_MakeArray(std::move(items));
}

}  // namespace skl

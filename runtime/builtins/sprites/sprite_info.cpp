// sprite_get_info, which describes a sprite of any kind in a struct.
#include "runtime/builtins/builtins.h"
#include "runtime/sequences/sprite_sequence.h"
#include "runtime/skeletons/skeleton_sprite.h"
#include "runtime/sprites/nine_slice.h"
#include "runtime/sprites/sprite_table.h"

namespace skl {
namespace {

using Members = std::initializer_list<std::pair<const char*, RValue>>;

void add(ZVObjectBase& object, Members members) {
    for (const auto& [name, value] : members) object.SetMember(name, value);
}

ZVObjectBase* struct_of(Members members) {
    ZVObjectBase* object = Struct_Create();
    add(*object, members);
    return object;
}

// Scripts expect the number 0 in place of an empty array.
RValue array_or_zero(std::vector<RValue> items) {
    return items.empty() ? RValue(0) : RValue_MakeArray(std::move(items));
}

template <typename Items, typename Describe>
RValue describe_each(const Items& items, Describe describe) {
    std::vector<RValue> described;
    for (const auto& item : items) described.emplace_back(std::invoke(describe, item));
    return array_or_zero(std::move(described));
}

void add_shape(ZVObjectBase& info, const CSprite& sprite, const CSequence* sequence) {
    add(info, {{"width", RValue::int32(sprite.width)},
               {"height", RValue::int32(sprite.height)},
               {"xoffset", RValue::int32(sprite.xoffset)},
               {"yoffset", RValue::int32(sprite.yoffset)},
               {"transparent", RValue::boolean(sprite.transparent)},
               {"smooth", RValue::boolean(sprite.smooth)},
               {"preload", RValue::boolean(sprite.preload)},
               {"type", RValue::int32(static_cast<int>(sprite.type))},
               {"bbox_left", sprite.bbox.left},
               {"bbox_top", sprite.bbox.top},
               {"bbox_right", sprite.bbox.right},
               {"bbox_bottom", sprite.bbox.bottom},
               {"name", sprite.name},
               {"num_subimages", RValue::int32(sprite.num_subimages)},
               {"frame_speed", sequence ? sequence->playbackSpeed : 1},
               {"frame_type", sequence ? static_cast<int>(sequence->playbackSpeedType) : -1},
               {"use_mask", RValue::boolean(sprite.use_mask)},
               {"rotated_bounds", RValue::boolean(sprite.rotated_bounds)},
               {"num_masks", sprite.masks.empty() ? sprite.file_mask_count : std::ssize(sprite.masks)}});
}

RValue describe_frame(const TexturePageEntry* entry) {
    const TexturePageEntry frame = entry ? *entry : TexturePageEntry{};
    return struct_of({{"x", RValue::int32(frame.source_x)},
                      {"y", RValue::int32(frame.source_y)},
                      {"w", RValue::int32(frame.source_width)},
                      {"h", RValue::int32(frame.source_height)},
                      {"x_offset", RValue::int32(frame.target_x)},
                      {"y_offset", RValue::int32(frame.target_y)},
                      {"crop_width", RValue::int32(frame.target_width)},
                      {"crop_height", RValue::int32(frame.target_height)},
                      {"original_width", RValue::int32(frame.frame_width)},
                      {"original_height", RValue::int32(frame.frame_height)},
                      {"texture", RValue::int32(frame.page)}});
}

RValue describe_bone(const rig::RigData& data, const rig::BoneData& bone) {
    return struct_of(
        {{"parent", bone.parent == rig::kNone ? RValue::undefined() : RValue(data.bones[bone.parent].name)},
         {"name", bone.name},
         {"index", RValue::int32(static_cast<int>(&bone - data.bones.data()))},
         {"length", bone.length},
         {"x", bone.setup.x},
         {"y", bone.setup.y},
         {"rotation", bone.setup.rotation},
         {"scale_x", bone.setup.scale_x},
         {"scale_y", bone.setup.scale_y},
         {"shear_x", bone.setup.shear_x},
         {"shear_y", bone.setup.shear_y},
         {"transform_mode", RValue::int32(static_cast<int>(bone.mode))}});
}

RValue describe_slot(const rig::RigData& data, const rig::SlotData& slot) {
    const rig::Tint& tint = slot.setup;
    ZVObjectBase* info = struct_of({{"name", slot.name},
                                    {"index", RValue::int32(static_cast<int>(&slot - data.slots.data()))},
                                    {"bone", data.bones[slot.bone].name},
                                    {"attachment", slot.attachment},
                                    {"red", tint.red},
                                    {"green", tint.green},
                                    {"blue", tint.blue},
                                    {"alpha", tint.alpha},
                                    {"blend_mode", RValue::int32(static_cast<int>(slot.blend))}});
    if (slot.has_dark) {
        add(*info, {{"dark_red", tint.dark_red},
                    {"dark_green", tint.dark_green},
                    {"dark_blue", tint.dark_blue},
                    {"dark_alpha", 1}});
    }
    return info;
}

void add_skeleton(ZVObjectBase& info, const SkeletonSprite& skeletal) {
    const rig::RigData& data = skeletal.data();
    add(info,
        {{"num_atlas", skeletal.GetAtlasPageCount()},
         {"atlas_textures", describe_each(skeletal.pages(), &AtlasPageTexture::GetSlot)},
         {"premultiplied", RValue::boolean(false)},  // pages are drawn as they are, whatever the atlas says
         {"animation_names", describe_each(data.animations, &rig::Animation::name)},
         {"skin_names", describe_each(data.skins, &rig::Skin::name)},
         {"bones", describe_each(data.bones, std::bind_front(describe_bone, std::cref(data)))},
         {"slots", describe_each(data.slots, std::bind_front(describe_slot, std::cref(data)))}});
}

RValue describe_messages(const CKeyFrameStore& store) {
    std::vector<RValue> messages;
    for (const Keyframe* keyframe : store.keyframes) {
        const auto* key = keyframe->FirstKey<CMessageEventKey>();
        if (!key) continue;
        for (const std::string& text : key->events)
            messages.emplace_back(struct_of({{"frame", keyframe->frame}, {"message", text}}));
    }
    return array_or_zero(std::move(messages));
}

RValue describe_timing(const CKeyFrameStore* store) {
    if (!store) return RValue::undefined();
    std::vector<RValue> frames;
    for (const Keyframe* keyframe : store->keyframes) {
        const auto* key = keyframe->FirstKey<CSpriteFramesTrackKey>();
        if (!key) continue;
        frames.emplace_back(struct_of({{"frame", keyframe->frame},
                                       {"duration", keyframe->length},
                                       {"image_index", RValue::int32(key->imageIndex)}}));
    }
    return array_or_zero(std::move(frames));
}

}  // namespace

SKL_BUILTIN(sprite_get_info, 1) {
    const CSprite* sprite = Sprite_Get(args.int32(0));
    if (!sprite) return;
    const SpriteSequence* sequence = Sequence_OfSprite(sprite);
    ZVObjectBase& info = *Struct_Create();
    result = &info;

    add_shape(info, *sprite, sequence);
    if (sprite->type == SpriteKind::Bitmap)
        info.SetMember("frames", describe_each(sprite->frames, describe_frame));
    if (const SkeletonSprite* skeletal = SkeletonSprite::Of(sprite)) add_skeleton(info, *skeletal);
    info.SetMember("nineslice", sprite->nineslice);
    if (sequence) {
        add(info, {{"messages", describe_messages(*sequence->messageEventKeyframes)},
                   {"frame_info", describe_timing(sequence->GetFrameKeyframes())}});
    } else {
        add(info, {{"frame_info", RValue::undefined()}, {"messages", RValue::undefined()}});
    }
}

}  // namespace skl

// A rig's skin, what its slots show, and the attachments that scripts make from sprites.
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/skeletons/skeleton_rig.h"

namespace skl {
namespace {

rig::Attachment region_of(const std::string& name, const TexturePageEntry& frame,
                          const SpriteAttachment& look) {
    const rig::AtlasRegion region{.page = rig::kNone,
                                  .x = frame.source_x,
                                  .y = frame.source_y,
                                  .width = frame.source_width,
                                  .height = frame.source_height,
                                  .full_width = frame.source_width,
                                  .full_height = frame.source_height};
    rig::Transform placement = look.placement;
    placement.x -= frame.target_x;
    placement.y -= frame.target_y;
    const std::array<float, 4> channels = Colour_ToChannels(look.colour);
    rig::Attachment attachment{
        .name = name, .own_image = frame.page, .tint = {channels[0], channels[1], channels[2], look.alpha}};
    rig::Attachment_ShapeAsRegion(attachment, region, {1.0f * frame.source_width, 1.0f * frame.source_height},
                                  placement);
    return attachment;
}

}  // namespace

void SkeletonRig::SetSkin(const Name& name) {
    if (custom_skin_) skeleton_.skin = nullptr;
    custom_skin_.reset();
    const rig::Skin* skin = name ? rig::find_named(data().skins, *name) : data().default_skin;
    if (skin ? skin == skeleton_.skin : !name) return;
    if (skin) skeleton_.skin = skin;
    skeleton_.reset_slots();
}

void SkeletonRig::SetSkinObject(CSkeletonSkin& skin) {
    if (&skin.skin == skeleton_.skin) return;
    // Its attachments name the bones and slots of its own rig by their numbers.
    if (skin.data != skeleton_.shared_data())
        return g_DebugConsole.Output("Skin %s was made for another skeleton\n", skin.skin.name.c_str());
    custom_skin_.emplace(&skin);
    skeleton_.skin = &skin.skin;
    skeleton_.reset_slots();
}

CSkeletonSkin* SkeletonRig::CreateSkin(std::string name, std::span<const std::string> parts) const {
    rig::Skin merged{std::move(name)};
    for (const std::string& part : parts) {
        if (const rig::Skin* skin = rig::find_named(data().skins, part))
            merged.merge(*skin);
        else
            g_DebugConsole.Output("Skin %s not found in skeleton\n", part.c_str());
    }
    return GC_New<CSkeletonSkin>(skeleton_.shared_data(), std::move(merged));
}

rig::Slot* SkeletonRig::FindSlot(std::string_view name) {
    const int slot = rig::index_named(data().slots, name);
    return slot == rig::kNone ? nullptr : &skeleton_.slots[slot];
}

SkeletonRig::CustomAttachments::const_iterator SkeletonRig::FindCustom(std::string_view name) const {
    return std::ranges::find(custom_attachments_, name, &rig::Attachment::name);
}

const rig::Attachment* SkeletonRig::FindInSkins(int slot, std::string_view name) const {
    for (const rig::Skin& skin : data().skins) {
        if (const rig::Attachment* attachment = skin.find(slot, name)) return attachment;
    }
    return nullptr;
}

void SkeletonRig::SetAttachment(const std::string& slot_name, const Name& name, bool custom_only) {
    if (!skeleton_.skin) {
        const char* trouble =
            skeleton_.bones.empty() ? "invalid - attempting to" : "has no skin set so cannot";
        return g_DebugConsole.Output("Skeleton instance %s set attachment \"%s\" on slot \"%s\"\n", trouble,
                                     name.value_or("").c_str(), slot_name.c_str());
    }
    const int slot = rig::index_named(data().slots, slot_name);
    if (slot == rig::kNone) return;
    if (!name) return skeleton_.slots[slot].show(nullptr);

    const rig::Attachment* found = custom_only ? nullptr : skeleton_.skin->find(slot, *name);
    if (!found && !custom_only) found = FindInSkins(slot, *name);
    if (const auto custom = FindCustom(*name); !found && custom != custom_attachments_.end())
        found = custom->get();
    if (found) skeleton_.slots[slot].show(found);
}

bool SkeletonRig::AttachmentExists(const Name& slot, const std::string& name, bool custom_only) const {
    return (slot && !custom_only && FindInSkins(rig::index_named(data().slots, *slot), name)) ||
           FindCustom(name) != custom_attachments_.end();
}

void SkeletonRig::CreateSpriteAttachment(const std::string& name, const CSprite& sprite,
                                         const SpriteAttachment& look, bool replace) {
    const TexturePageEntry* frame = sprite.GetFrameTexture(look.frame);
    if (!frame) {
        return g_ReleaseConsole.Output("ERROR: Sprite '%s' is not valid for use as an attachment\n",
                                       sprite.name.c_str());
    }
    if (frame->source_width != frame->frame_width || frame->source_height != frame->frame_height) {
        g_DebugConsole.Output(
            "WARNING: Sprite '%s' is cropped, sprites used by skeletons must be uncropped\n",
            sprite.name.c_str());
    }
    auto attachment = std::make_shared<const rig::Attachment>(region_of(name, *frame, look));
    if (const auto old = FindCustom(name); old != custom_attachments_.end()) {
        if (!replace) return Error_Raise("Custom attachment with name '%s' already exists", name.c_str());
        ReplaceAttachmentInSlots(old->get(), attachment.get());
        custom_attachments_.erase(old);
    }
    custom_attachments_.push_back(std::move(attachment));
}

bool SkeletonRig::DestroyAttachment(std::string_view name) {
    const auto custom = FindCustom(name);
    if (custom == custom_attachments_.end()) return false;
    ReplaceAttachmentInSlots(custom->get(), nullptr);
    custom_attachments_.erase(custom);
    return true;
}

void SkeletonRig::ReplaceAttachmentInSlots(const rig::Attachment* old, const rig::Attachment* replacement) {
    for (rig::Slot& slot : skeleton_.slots) {
        if (slot.attachment == old) slot.show(replacement);
    }
}

}  // namespace skl

#include "runtime/graphics/textures/residency.h"

#include "runtime/graphics/textures/load_manager.h"
#include "runtime/graphics/textures/texture_groups.h"

namespace skl {
namespace {

constexpr Residency kAtAnyCost = {.accept_pending = true, .force = true, .via_group = false};

bool ensure_loaded(const TextureSlot& slot, int id, Residency request) {
    const TextureGroup* group = request.via_group ? TextureGroup_Get(slot.group) : nullptr;
    const bool as_group = group && group->load_type == GroupLoadType::FilesAsGroup;
    if (as_group ? group->loaded : slot.resident()) return true;

    const TextureLoadMode& mode = TextureLoadManager::Mode();
    if (request.force || slot.internal_group || mode.on_demand) {
        const bool asynchronous = !request.synchronous && mode.asynchronous;
        if (as_group) {
            TextureLoadManager::LoadGroup(slot.group, /*prefetch=*/true, asynchronous);
        } else {
            TextureLoadManager::DemandPage(id, asynchronous);
        }
    }
    return request.accept_pending || slot.resident();
}

// The slot's own texture, whose load is started if it has none.
PlatformTexture* force_texture(int id) {
    return GR_Texture_EnsureLoaded(id, kAtAnyCost) && GR_Texture_GetSlot(id)->resident()
               ? GR_Texture_GetSlot(id)->texture
               : nullptr;
}

PlatformTexture* find_substitute() {
    if (g_TextureLoadHooks.first_frame_slot) {
        const int page = g_TextureLoadHooks.first_frame_slot(TextureLoadManager::Mode().fallback_sprite);
        if (PlatformTexture* texture = force_texture(page)) return texture;
    }
    const DataImageEntry* image = DataImage_FindFallback();
    return image && image->entry ? force_texture(image->entry->page) : nullptr;
}

}  // namespace

bool GR_Texture_EnsureLoaded(int id, Residency request) {
    const TextureSlot* slot = GR_Texture_GetSlot(id);
    return slot && ensure_loaded(*slot, id, request);
}

TextureSlot* GR_Texture_Resolve(int id, Residency request) {
    TextureSlot* slot = GR_Texture_GetSlot(id);
    if (!slot || ensure_loaded(*slot, id, request)) return slot;

    PlatformTexture* substitute = find_substitute();
    // The substitute may be this very page, which has then just been loaded.
    if (slot->resident()) return slot;
    slot->texture = substitute;
    slot->borrowed = substitute != nullptr;
    return substitute ? slot : nullptr;
}

TextureSlot* GR_Texture_GetLoadedSlot(int id) {
    return GR_Texture_EnsureLoaded(id) ? GR_Texture_GetSlot(id) : nullptr;
}

PlatformTexture* GR_Texture_GetPlatformTexture(int id) {
    const TextureSlot* slot = GR_Texture_GetLoadedSlot(id);
    return slot ? slot->texture : nullptr;
}

void GR_Texture_Preload(int slot) { GR_Texture_EnsureLoaded(slot); }

float GR_Texture_GetUVWidth(int id) {
    const TextureSlot* slot = GR_Texture_Resolve(id);
    return slot ? slot->width * slot->inverse_width : 1;
}

float GR_Texture_GetUVHeight(int id) {
    const TextureSlot* slot = GR_Texture_Resolve(id);
    return slot ? slot->height * slot->inverse_height : 1;
}

void GR_Texture_Prefetch(int slot) { GR_D3D_PrepareTexture(force_texture(slot)); }

void GR_Texture_TakeOffDevice(int id) {
    const TextureSlot* slot = GR_Texture_GetSlot(id);
    if (slot && slot->resident()) GR_D3D_FlushTexture(slot->texture);
}

void GR_Texture_Flush(int id) {
    TextureLoadManager::CancelPageLoads(id);
    GR_Texture_TakeOffDevice(id);
}

bool GR_Texture_IsReady(int id) {
    const TextureSlot* slot = GR_Texture_GetSlot(id);
    return slot && slot->resident() && slot->texture->on_device();
}

}  // namespace skl

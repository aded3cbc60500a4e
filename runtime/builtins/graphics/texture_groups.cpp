// The built-ins that decide when texture pages are in memory and on the device.
#include "runtime/graphics/textures/texture_groups.h"

#include <algorithm>

#include "runtime/builtins/builtins.h"
#include "runtime/debug/overlay/overlay.h"
#include "runtime/graphics/textures/load_manager.h"
#include "runtime/graphics/textures/residency.h"
#include "runtime/sprites/sprite_table.h"

namespace skl {
namespace {

// -1, after a message, when no group has the name.
int named_group(const Args& args) {
    const std::string name = args.string(0);
    const int group = TextureGroup_FindByName(name);
    if (group < 0) g_DebugConsole.Output("%s(): Texture group %s not found\n", args.function(), name.c_str());
    return group;
}

// The argument is a texture or the name of a group.
std::vector<int> named_pages(const Args& args) {
    if (!args[0].is_string()) return {GR_Texture_FromValue(args.number_or_pointer(0)).slot};
    const TextureGroup* group = TextureGroup_Get(named_group(args));
    return group ? group->pages : std::vector{kNoTexture};
}

RValue members(const Args& args, std::vector<int> TextureGroup::*list) {
    const TextureGroup* group = TextureGroup_Get(named_group(args));
    return group ? RValue_MakeArray({(group->*list).begin(), (group->*list).end()}) : RValue_MakeArray();
}

}  // namespace

SKL_BUILTIN(texture_prefetch, 1) { std::ranges::for_each(named_pages(args), GR_Texture_Prefetch); }
SKL_BUILTIN(texture_is_ready, 1) { result = std::ranges::all_of(named_pages(args), GR_Texture_IsReady); }
SKL_BUILTIN(texture_debug_messages, 1) { TextureDebug_SetLevel(args.int32(0)); }

// A group's pages that are being loaded only because they were drawn still arrive.
SKL_BUILTIN(texture_flush, 1) {
    const std::vector<int> pages = named_pages(args);
    if (!args[0].is_string()) return GR_Texture_Flush(pages[0]);
    TextureLoadManager::CancelGroupLoads(TextureGroup_FindByName(args.string(0)));
    std::ranges::for_each(pages, GR_Texture_TakeOffDevice);
}

SKL_BUILTIN(texturegroup_load, kAnyCount) {
    const int group = named_group(args);
    result =
        Builtin_Status(group >= 0 && TextureLoadManager::LoadGroup(group, args.boolean_or(1, true),
                                                                   TextureLoadManager::Mode().asynchronous));
}

SKL_BUILTIN(texturegroup_unload, 1) {
    const int group = named_group(args);
    result = Builtin_Status(group >= 0 && TextureLoadManager::UnloadGroup(group));
}

SKL_BUILTIN(texturegroup_get_status, 1) {
    result = static_cast<int>(TextureGroup_GetStatus(named_group(args)));
}

SKL_BUILTIN(texturegroup_get_textures, 1) { result = members(args, &TextureGroup::pages); }
SKL_BUILTIN(texturegroup_get_sprites, 1) { result = members(args, &TextureGroup::sprites); }
SKL_BUILTIN(texturegroup_get_fonts, 1) { result = members(args, &TextureGroup::fonts); }
SKL_BUILTIN(texturegroup_get_tilesets, 1) { result = members(args, &TextureGroup::tilesets); }

// (explicit, debug, fallback sprite)
SKL_BUILTIN(texturegroup_set_mode, kAnyCount) {
    TextureLoadMode& mode = TextureLoadManager::Mode();
    mode.on_demand = !args.boolean(0);
    g_Launch.debug_overlay_flags = args.boolean_or(1, false) ? kOverlayTextureGroups : 0;
    const int fallback = args.int32_or(2, -1);
    mode.fallback_sprite = Sprite_Exists(fallback) ? fallback : -1;
}

}  // namespace skl

// Loads the texture pages that live in files beside the data file. Workers read and decode; all else happens
// on the main thread, in Update.
#pragma once

#include <string>
#include <vector>

#include "runtime/base/hook.h"

namespace skl {

enum class GroupStatus { Unknown = -1, Unloaded = 0, Loading = 1, Loaded = 2, Fetched = 3 };

// What texturegroup_set_mode chooses.
struct TextureLoadMode {
    bool on_demand = true;  // drawing a page loads it
    bool asynchronous = true;
    int fallback_sprite = -1;  // its first frame's page stands in for pages that are not resident
};

// To prefetch is to put the pages on the device as well.
class TextureLoadManager {
public:
    static TextureLoadMode& Mode();

    // Once per drawn frame. Also advances the loads of sprites' images.
    static void Update();

    // True only when a synchronous load has done all that was asked; false also when there was nothing to do.
    static bool LoadGroup(int group, bool prefetch, bool asynchronous);
    static bool UnloadGroup(int group);
    // With `prefetch`, only a load that prefetches counts.
    static bool IsLoadingGroup(int group, bool prefetch);

    // Prefetches, unless such a load of the page is under way.
    static void DemandPage(int slot, bool asynchronous);

    // The first also cancels the loads of the group's pages, the second those of the page's group.
    static void CancelGroupLoads(int group);
    static void CancelPageLoads(int slot);

    // Drops all loads and restores the default mode.
    static void Reset();
};

GroupStatus TextureGroup_GetStatus(int group);

// The debug overlay's means of drawing text.
struct DebugTextDrawer {
    void (*draw_outlined)(float x, float y, const std::string& text);
    int (*width)(const std::string& text);
    int line_height;
};
// Lists every group but the internal ones, with its status.
void TextureGroup_DrawDebugInfo(const DebugTextDrawer& text);

// Set by the shell.
struct TextureLoadHooks {
    Hook<int(int sprite)> first_frame_slot;
    Hook<void()> step_image_loads;
};
inline TextureLoadHooks g_TextureLoadHooks;

}  // namespace skl

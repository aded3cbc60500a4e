// The stack of surface targets, which saves viewport and view while drawing is redirected.
#include <algorithm>

#include "runtime/core/reports/error.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/bindings.h"

namespace skl {
namespace {

constexpr size_t kMaxStackEntries = 17;

using TargetIds = std::array<int, kColourTargets>;
constexpr TargetIds kNoTargets{kNoSurface, kNoSurface, kNoSurface, kNoSurface};

struct SurfaceStackEntry {
    PixelRect viewport;
    SavedView view;
    bool culling_suspended;
    TargetIds targets;
    bool has_device_level;  // setting the target that is set already takes none
};

struct TargetStack {
    TargetIds current = kNoTargets;
    std::vector<SurfaceStackEntry> entries;
} g_stack;

bool refuse(const char* message) {
    Error_Raise("%s", message);
    return false;
}

SavedView current_view() {
    if (Data_LayerMode()) {
        if (const std::optional<SavedView> camera = g_SurfaceViewHooks.save_active_camera()) return *camera;
    }
    return {.area = g_View.area};
}

void show_whole(const SurfaceRecord& surface) {
    Graphics_SetViewport({0, 0, surface.width, surface.height});
    const ViewArea area{0, 0, static_cast<float>(surface.width), static_cast<float>(surface.height)};
    const bool by_camera = Data_LayerMode() && g_SurfaceViewHooks.show_with_default_camera;
    by_camera ? g_SurfaceViewHooks.show_with_default_camera(area) : Graphics_SetViewArea(area);
}

void restore_view(const SurfaceStackEntry& entry) {
    Graphics_SetViewport(entry.viewport);
    const bool by_camera = Data_LayerMode() && g_SurfaceViewHooks.restore_camera;
    by_camera ? g_SurfaceViewHooks.restore_camera(entry.view) : Graphics_SetViewArea(entry.view.area);
}

bool push_target(const SurfaceRecord& surface, PlatformTexture* texture) {
    const bool changes = surface.id != g_stack.current[0];
    if (changes && !GR_D3D_PushTargets())
        return refuse(
            "surface stack is full - ensure surface_reset_target() is called for each surface_set_target().");
    g_stack.entries.push_back(
        {g_View.viewport, current_view(), g_View.culling_suspended, g_stack.current, changes});
    if (!changes) return true;
    GR_D3D_SetRenderTarget(0, texture);
    show_whole(surface);
    g_stack.current[0] = surface.id;
    return true;
}

// Of the slots that take no entry of their own.
void rebind_further_targets(const TargetIds& wanted) {
    for (int slot = 1; slot < kColourTargets; ++slot) {
        if (wanted[slot] != g_stack.current[slot])
            GR_D3D_SetRenderTarget(slot, GR_Surface_GetPlatformTexture(wanted[slot]));
    }
    g_stack.current = wanted;
}

SurfaceStackEntry pop_entry() {
    const SurfaceStackEntry entry = g_stack.entries.back();
    g_stack.entries.pop_back();
    entry.has_device_level ? GR_D3D_PopTargets() : rebind_further_targets(entry.targets);
    g_stack.current = entry.targets;
    g_View.culling_suspended = entry.culling_suspended;
    return entry;
}

}  // namespace

bool GR_Surface_SetTarget(int slot, int id) {
    if (slot < 0 || slot >= kColourTargets) return false;
    const bool changes = id != g_stack.current[slot];
    if (changes && !Graphics_Device()) return false;
    if (changes) VertexBuilder_Flush();

    const SurfaceRecord* surface = GR_Surface_Get(id);
    if (!surface) return refuse("Trying to set a surface target that does not exist.");
    PlatformTexture* texture = GR_Surface_GetPlatformTexture(id);
    if (!texture) return false;
    if (g_stack.entries.size() == kMaxStackEntries)
        return refuse(
            "Surface stack is full - ensure surface_reset_target() is called for each surface_set_target().");

    if (slot == 0) return push_target(*surface, texture);
    g_stack.current[slot] = id;
    return !changes || GR_D3D_SetRenderTarget(slot, texture);
}

bool GR_Surface_ResetTarget() {
    if (g_stack.entries.empty())
        return refuse("Unbalanced surface stack. you are trying to pop a surface that has not been set.");
    const bool changes = g_stack.entries.back().targets != g_stack.current;
    if (changes && !Graphics_Device()) return false;

    const SurfaceStackEntry entry = pop_entry();
    const bool back_in_gui = g_stack.entries.empty() && g_SurfaceViewHooks.reset_gui_view();
    if (changes && !back_in_gui) restore_view(entry);
    return true;
}

void GR_Surface_ReleaseAllTargets() {
    VertexBuilder_Flush();
    while (!g_stack.entries.empty()) pop_entry();
    rebind_further_targets(kNoTargets);
}

int GR_Surface_GetTargetExt(int slot) {
    return slot >= 0 && slot < kColourTargets ? g_stack.current[slot] : kNoSurface;
}

int GR_Surface_StackDepth() { return static_cast<int>(g_stack.entries.size()); }

bool GR_Surface_IsInUse(int id) {
    const auto among = [&](const TargetIds& ids) {
        return std::find(ids.begin(), ids.end(), id) != ids.end();
    };
    const auto saved_in = [&](const SurfaceStackEntry& entry) { return among(entry.targets); };
    return id != kNoSurface &&
           (among(g_stack.current) || std::any_of(g_stack.entries.begin(), g_stack.entries.end(), saved_in));
}

void GR_Surface_ForgetCamera(int camera_id) {
    for (SurfaceStackEntry& entry : g_stack.entries) {
        if (entry.view.camera_id == camera_id) entry.view.camera_id = SavedView::kDestroyedCamera;
    }
}

}  // namespace skl

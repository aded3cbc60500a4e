#include "runtime/graphics/textures/bindings.h"

#include <algorithm>

#include "runtime/core/reports/console.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/device_state.h"

namespace skl {
namespace {

constexpr int kDeepestLevel = 8;
constexpr int kWhiteSide = 16;

// The first target also supplies the depth buffer.
using RenderTargetLevel = std::array<PlatformTexture*, kColourTargets>;

struct Bindings {
    std::array<PlatformTexture*, kTextureStages>
        stages{};  // what the device has, which may be the white texture
    std::vector<RenderTargetLevel> levels{RenderTargetLevel{}};
    PlatformTexture* white = nullptr;
    PlatformTexture* back_buffer = nullptr;
};
Bindings g_bindings;

bool is_stage(int stage) { return stage >= 0 && stage < kTextureStages; }

MipMode mip_mode_of(int stage) {
    return static_cast<MipMode>(g_RenderStates.GetAppliedSamplerState(stage, SamplerState::MipEnable));
}

bool is_drawn_into(const PlatformTexture* texture) {
    const RenderTargetLevel& targets = g_bindings.levels.back();
    if (!texture || g_bindings.levels.size() == 1 || std::ranges::count(targets, texture) == 0) return false;
    g_DebugConsole.Output("Trying to set texture that is also bound as %s - bailing...\n",
                          texture == targets[0] ? "depth buffer" : "surface");
    return true;
}

}  // namespace

void GR_D3D_SetTexture(int stage, PlatformTexture* texture) {
    GR_D3D_BindStageTexture(stage, texture, false);
}

void GR_D3D_BindStageTexture(int stage, PlatformTexture* texture, bool force) {
    GpuDevice* device = Graphics_Device();
    if (!is_stage(stage) || !device || (!force && is_drawn_into(texture))) return;

    GpuTexture* image = GR_D3D_EnsureDeviceTexture(texture, mip_mode_of(stage));
    if (!image) {
        texture = g_bindings.white;
        image = GR_D3D_EnsureDeviceTexture(texture, MipMode::Any);
    }
    if (!force && texture == g_bindings.stages[stage]) return;
    g_bindings.stages[stage] = texture;
    device->bind_texture(stage, image);
    ++g_GraphicsCounters.texture_binds;
}

void GR_D3D_ResetStageTextures() {
    for (int stage = 0; stage < kTextureStages; ++stage) GR_D3D_BindStageTexture(stage, nullptr, true);
}

PlatformTexture* GR_D3D_GetStageTexture(int stage) {
    return is_stage(stage) && g_bindings.stages[stage] != g_bindings.white ? g_bindings.stages[stage]
                                                                           : nullptr;
}

void GR_D3D_RemoveFromStages(const PlatformTexture* texture) {
    for (int stage = 0; stage < kTextureStages; ++stage) {
        if (g_bindings.stages[stage] != texture) continue;
        g_bindings.stages[stage] = nullptr;
        if (texture != g_bindings.white) GR_D3D_BindStageTexture(stage, nullptr, true);
    }
}

bool GR_D3D_PushTargets() {
    if (g_bindings.levels.size() > kDeepestLevel) return false;
    g_bindings.levels.push_back(g_bindings.levels.back());
    return true;
}

void GR_D3D_PopTargets() {
    VertexBuilder_Flush();
    if (g_bindings.levels.size() > 1) g_bindings.levels.pop_back();
    GR_D3D_ApplyRenderTargets();
}

void GR_D3D_CloseTargetLevels() { g_bindings.levels.resize(1); }

bool GR_D3D_SetRenderTarget(int slot, PlatformTexture* texture) {
    VertexBuilder_Flush();
    if (slot < 0 || slot >= kColourTargets) return false;
    g_bindings.levels.back()[slot] = texture;
    GR_D3D_ApplyRenderTargets();
    return true;
}

PlatformTexture* GR_D3D_GetRenderTarget(int slot) {
    return slot >= 0 && slot < kColourTargets ? g_bindings.levels.back()[slot] : nullptr;
}

bool GR_D3D_IsRenderTarget(const PlatformTexture* texture) {
    return std::ranges::any_of(g_bindings.levels, [&](const RenderTargetLevel& level) {
        return std::ranges::count(level, texture) > 0;
    });
}

void GR_D3D_RemoveFromTargets(PlatformTexture* texture) {
    for (RenderTargetLevel& level : g_bindings.levels) std::ranges::replace(level, texture, nullptr);
}

void GR_D3D_ApplyRenderTargets() {
    GpuDevice* device = Graphics_Device();
    if (!device) return;
    GpuColourTargets colour{};
    for (int slot = 0; slot < kColourTargets; ++slot) {
        PlatformTexture* texture = g_bindings.levels.back()[slot];
        colour[slot] = GR_D3D_EnsureDeviceTexture(texture, MipMode::Any);
        if (texture) GR_D3D_RemoveFromStages(texture);
    }
    const PlatformTexture* first = g_bindings.levels.back()[0];
    DeviceState_CollectCoverage(first && first->collects_coverage);
    device->set_targets(colour, colour[0] && colour[0]->desc.depth_buffer ? colour[0] : nullptr);
}

void GR_D3D_CreateWhiteTexture() {
    if (g_bindings.white) return;
    const TBitmap white(kWhiteSide, kWhiteSide, kColourWhite | kAlphaMask);
    g_bindings.white =
        GR_D3D_CreateTextureFromPixels(white.bytes(), kWhiteSide, kWhiteSide, SurfaceFormat::Rgba8Unorm);
    g_bindings.white->persistent = true;
}

void GR_D3D_CreateBackBufferTexture(int width, int height) {
    GR_D3D_FreeTexture(g_bindings.back_buffer);
    g_bindings.back_buffer =
        GR_D3D_CreateTexture(std::max(width, 1), std::max(height, 1), SurfaceFormat::Rgba8Unorm,
                             {.render_target = true, .depth_buffer = true, .persistent = true});
}

void GR_D3D_FreeDefaultTextures() {
    GR_D3D_FreeTexture(g_bindings.back_buffer);
    GR_D3D_FreeTexture(g_bindings.white);
    g_bindings = {};
}

PlatformTexture* GR_D3D_GetBackBufferTexture() { return g_bindings.back_buffer; }

}  // namespace skl

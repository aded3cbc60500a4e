// The states that the next draw call is made with, and their translation for the device.
//
// RenderStateManager writes here when it applies its states. Whoever writes here directly bypasses it, and
// should draw the batch first and save and restore the block.
#pragma once

#include "runtime/graphics/state_values.h"

namespace skl {

// What the device has not been told yet. Sampler states have one bit for each stage.
enum DeviceDirtyFlags : uint32_t {
    kDirtyMatrices = 0x1,
    kDirtyBlend = 0x2,
    kDirtyDepthStencil = 0x4,
    kDirtyRaster = 0x8,
    kDirtyFirstSampler = 0x10,
    kDirtyPixelMaterial = 0x1000,
    kDirtyVertexMaterial = 0x2000,
    kDirtyLighting = 0x4000,
    kDirtyBuiltinConstants = kDirtyMatrices | kDirtyPixelMaterial | kDirtyVertexMaterial | kDirtyLighting,
    kDirtyEverything = 0x7FFF,
};

const StateValues& DeviceState_Values();
void DeviceState_SetRenderState(RenderState state, int value);
void DeviceState_SetSamplerState(int stage, SamplerState state, int value);
void DeviceState_Reset();

// While it is on, the target's alpha adds up to how much of what lies behind the picture is hidden, except
// where a game blends alpha by rules of its own.
void DeviceState_CollectCoverage(bool on);

// There is one slot to save in.
void DeviceState_Save();
void DeviceState_Restore();

void DeviceState_MarkDirty(uint32_t flags);
// Which of the flags were set; they no longer are.
uint32_t DeviceState_TakeDirty(uint32_t flags);

// Sends the blend, depth-stencil, raster and sampler states that changed.
void DeviceState_Apply(GpuDevice& device);

}  // namespace skl

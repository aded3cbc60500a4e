// Decides which texture a slot draws with: starts the loads of pages on demand, and lends a substitute to a
// page that has not arrived.
#pragma once

#include "runtime/graphics/textures/texture_slots.h"

namespace skl {

// The defaults are what drawing asks for.
struct Residency {
    bool accept_pending = false;  // a load under way counts as success
    bool force = false;           // load even when loading on demand is off
    bool synchronous = false;
    bool via_group = true;  // load the whole group, if it is loaded as a whole
};

bool GR_Texture_EnsureLoaded(int slot, Residency request = {});

// The slot to draw with, whose texture may be borrowed; null when there is nothing to draw with.
TextureSlot* GR_Texture_Resolve(int slot, Residency request = {});

// Both are null while the slot has no texture of its own.
TextureSlot* GR_Texture_GetLoadedSlot(int slot);
PlatformTexture* GR_Texture_GetPlatformTexture(int slot);

void GR_Texture_Preload(int slot);
// Priorities have no effect, but naming a page starts its load.
inline TextureSlot* GR_Texture_SetPriority(int slot, int /*priority*/) { return GR_Texture_Resolve(slot); }

// The image's extent in texture coordinates; 1 when the slot does not resolve.
float GR_Texture_GetUVWidth(int slot);
float GR_Texture_GetUVHeight(int slot);

// Loads the page and puts it on the device, ahead of its first use.
void GR_Texture_Prefetch(int slot);
// The page returns to the device with its next use. Flushing it also cancels its loads.
void GR_Texture_TakeOffDevice(int slot);
void GR_Texture_Flush(int slot);
// On the device.
bool GR_Texture_IsReady(int slot);

}  // namespace skl

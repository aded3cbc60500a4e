// What scripts are told about a texture, for the families of sprites, fonts and tile sets.
#pragma once

#include "runtime/core/values/value.h"
#include "runtime/graphics/textures/texture_slots.h"

namespace skl {

// A pointer: the entry's address, or else the slot's id.
RValue Texture_ToValue(TextureValue texture);

// Left, top, right and bottom on the page; the offset inside the frame; the shares of the frame's width and
// height that were kept. Those of a whole texture when there is no entry or its page is missing.
RValue Texture_UVArray(const TexturePageEntry* entry);

}  // namespace skl

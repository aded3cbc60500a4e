// The table of texture slots. Whatever is drawn names its texture by a slot id, which stays the same while a
// page of the data file is loaded and unloaded. The ids of freed run-time textures are reused. Main thread
// only.
#pragma once

#include <cstdint>

#include "runtime/graphics/images/bitmap.h"
#include "runtime/graphics/textures/page_entry.h"
#include "runtime/graphics/textures/platform_texture.h"

namespace skl {

inline constexpr int kNoTexture = -1;

// Never moves.
struct TextureSlot {
    bool resident() const { return texture && !borrowed; }
    void set_sizes(ImageSize image, ImageSize texture_size);

    PlatformTexture* texture = nullptr;
    int width = 0, height = 0;                    // of the image
    float inverse_width = 0, inverse_height = 0;  // a texture coordinate is a pixel position times these
    int texture_width = 0, texture_height = 0;
    int extra_mip_levels = 0;
    int page_index = -1;  // in TXTR; -1 for a texture made at run time
    int index_in_group = 0;
    int group = -1;
    bool load_failed = false;
    bool in_use = false;
    bool borrowed = false;  // `texture` is another slot's, and stands in while this page is not resident
    bool internal_group = false;
};

// These give the new slot's id, or kNoTexture for data that are no image.

// Raw pixels when the data are w x h x 4 bytes long, else an encoded image, which is copied.
int GR_Texture_CreateFromData(int w, int h, ByteView data);
int GR_Texture_CreateFromBitmap(const TBitmap& bitmap);
int GR_Texture_CreateFromImage(TextureSource image);
// White, with one byte of alpha for each pixel.
int GR_Texture_CreateFromAlpha(int w, int h, ByteView alpha);
// A render target, or a texture with a pixel buffer.
int GR_Texture_CreateBlank(int w, int h, bool render_target, SurfaceFormat format, bool depth_buffer = false);
// The slot takes the texture over.
int GR_Texture_CreateFromPlatformTexture(PlatformTexture* texture, int w, int h);

// Gives a slot that has none a texture of its own, which the image fills.
void GR_Texture_Attach(int slot, PlatformTexture* texture);

// The chunk TXTR. TGIN must have been read before.
void Texture_LoadChunk(Chunk chunk);

// A page of the data file keeps its slot, and is no longer resident. False, after raising, for a texture that
// is being drawn into.
bool GR_Texture_Free(int slot);
// Frees every slot, and forgets the data file's entries and groups, all loads and the texture settings.
void GR_Texture_FreeAll();

// Null for an id that is not in use. Loads nothing; see residency.h.
TextureSlot* GR_Texture_GetSlot(int slot);
int GR_Texture_SlotCount();

// A script's name for a texture is a slot id or the address of a page entry.
struct TextureValue {
    int slot = kNoTexture;  // also for an entry
    TexturePageEntry* entry = nullptr;
};
// Anything else, such as the address of an entry that was freed, gives no texture.
TextureValue GR_Texture_FromValue(int64_t value);

}  // namespace skl

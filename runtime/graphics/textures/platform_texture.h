// A texture apart from the device: its format, its size and where its pixels come from. Its device objects
// are made when it is first used and may be dropped at any time. Main thread only.
#pragma once

#include <memory>

#include "runtime/graphics/images/codecs.h"
#include "runtime/platform/gpu/gpu.h"

namespace skl {

inline constexpr int kLargestTextureSide = 16384;

// Undecoded image data.
struct TextureSource {
    // For data that outlive the texture, such as the data file's.
    static TextureSource Borrow(ByteView data) { return {data, nullptr}; }
    static TextureSource Share(std::shared_ptr<const Bytes> data) { return {*data, data}; }
    static TextureSource Own(Bytes data) { return Share(std::make_shared<const Bytes>(std::move(data))); }

    ByteView bytes;
    std::shared_ptr<const Bytes> owner;
};

struct PlatformTexture {
    bool on_device() const { return device != nullptr; }
    bool is_render_target() const { return pixels.empty() && source.bytes.empty(); }

    SurfaceFormat format = SurfaceFormat::Rgba8Unorm;
    int width = 0, height = 0;
    int slot = -1;
    int extra_mip_levels = 0;  // limits the mip chain when positive
    bool marked_for_mipmaps = false;
    bool scalable = false;  // decoding follows the global texture scale
    bool persistent = false;
    bool depth_buffer = false;
    bool collects_coverage = false;  // drawing into it is blended to be laid over another picture later
    Bytes pixels;
    TextureSource source;

    std::unique_ptr<GpuTexture> device;
    bool refused = false;  // the device would not take it, and is not asked again before a flush
};

struct TextureOptions {
    bool render_target = false;
    bool depth_buffer = false;
    bool persistent = false;  // stays on the device through draw_texture_flush
};

// All textures live until GR_D3D_FreeTexture. Those with pixels are limited to the largest texture side.
PlatformTexture* GR_D3D_CreateTexture(int w, int h, SurfaceFormat format, TextureOptions options = {});
PlatformTexture* GR_D3D_CreateTextureFromPixels(ByteView pixels, int w, int h, SurfaceFormat format);
// Reads only the size. Null for data of no known kind.
PlatformTexture* GR_D3D_CreateTextureFromImage(TextureSource image, bool scalable);
// False, after raising, for a texture that is being drawn into.
bool GR_D3D_FreeTexture(PlatformTexture* texture);

namespace Graphics {
// Fills the pixel buffer from its top-left corner, and updates the device.
bool CopySurface(PlatformTexture* texture, int w, int h, ByteView pixels, SurfaceFormat format);
}  // namespace Graphics

// The pixels of a 32-bit texture at full size, from its buffer or its source. Nothing for a render target.
std::optional<TBitmap> GR_D3D_GetTexturePixels(const PlatformTexture& texture);

// Sends a part of the pixel buffer to the device. False without a pixel buffer.
bool GR_D3D_UpdateTextureRegion(PlatformTexture* texture, int x, int y, int w, int h);

// A stage's mipmapping setting.
enum class MipMode { Any = -1, Off = 0, On = 1, MarkedOnly = 2 };

// The texture on the device, which is made anew when it is missing or its mip chain does not fit the mode.
// Null when that fails. Pixels that were decoded already spare the decoding.
GpuTexture* GR_D3D_EnsureDeviceTexture(PlatformTexture* texture, MipMode mode = MipMode::Any,
                                       const TBitmap* decoded = nullptr);
void GR_D3D_ReleaseDeviceObjects(PlatformTexture& texture);

// Puts the texture on the device now; the second form with pixels that were decoded already.
void GR_D3D_PrepareTexture(PlatformTexture* texture);
void GR_D3D_UploadTexture(PlatformTexture* texture, const TBitmap& decoded);

// Takes textures off the device until their next use. Render targets stay, as nothing else has their pixels.
void GR_D3D_FlushTexture(PlatformTexture* texture);
void GR_D3D_FlushAllTextures();
// The device goes, and takes along what was drawn on render targets.
void GR_D3D_LoseAllTextures();

void GR_D3D_SetMaxTextureSize(int side);
int GR_D3D_GetMaxTextureSize();

// texture_debug_messages: 1 reports the pages of groups that reach or leave the device, 2 every slot.
void TextureDebug_SetLevel(int level);

}  // namespace skl

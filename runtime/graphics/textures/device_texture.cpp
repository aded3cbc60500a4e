// Puts textures on the device, decoding them and making their mip chains on the way, and takes them off
// again.
#include <algorithm>
#include <bit>

#include "runtime/core/reports/console.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/render_states.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/textures/texture_groups.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/platform/dialogs.h"

namespace skl {
namespace {

constexpr int kDebugGroupedPages = 1;
constexpr int kDebugAllSlots = 2;

int g_debug_level = 0;

// What goes to the device. A render target has no pixels.
struct Upload {
    ImageSize size;
    ByteView pixels;
};

// `change` is "unpacked" or "flushed".
void report_change(const PlatformTexture& texture, const char* change) {
    const TextureSlot* slot = GR_Texture_GetSlot(texture.slot);
    if (!slot) return;
    const TextureGroup* group = TextureGroup_Get(slot->group);
    if (g_debug_level >= (group ? kDebugGroupedPages : kDebugAllSlots)) {
        const std::string name = group ? '"' + group->name + '"' : "None";
        g_ReleaseConsole.Output("Texture %s - Group: %s, Texture ID: %d, Width: %d, Height %d\n", change,
                                name.c_str(), texture.slot, texture.width, texture.height);
    }
    TextureGroup_RefreshStatus(slot->group);
}

int mip_levels(const PlatformTexture& texture, ImageSize size, MipMode mode) {
    const bool wanted = mode == MipMode::On || (mode == MipMode::MarkedOnly && texture.marked_for_mipmaps);
    if (!wanted || texture.format != SurfaceFormat::Rgba8Unorm || texture.is_render_target()) return 1;
    const int all = std::bit_width(static_cast<unsigned>(std::max(size.width, size.height)));
    return texture.extra_mip_levels > 0 ? std::min(all - 1, texture.extra_mip_levels) + 1 : all;
}

bool fits_mip_mode(const PlatformTexture& texture, MipMode mode) {
    const GpuTextureDesc& desc = texture.device->desc;
    return mode == MipMode::Any || desc.levels == mip_levels(texture, {desc.width, desc.height}, mode);
}

void write_levels(GpuTexture& device, ByteView pixels) {
    device.write(0, {0, 0, device.desc.width, device.desc.height}, pixels.data());
    if (device.desc.levels == 1) return;
    TBitmap image(device.desc.width, device.desc.height, pixels);
    for (int level = 1; level < device.desc.levels; ++level) {
        image = Image_NextMipLevel(image);
        device.write(level, {0, 0, image.width, image.height}, image.pixels.data());
    }
}

bool create_device_texture(PlatformTexture& texture, MipMode mode, const Upload& upload) {
    if (upload.size.width <= 0 || upload.size.height <= 0) return false;
    if (std::max(upload.size.width, upload.size.height) > kLargestTextureSide) {
        Common_MessageBox(
            format("Attempting to create a texture of size %d x %d in SetupD3DTexture, this is bigger "
                   "than the maximum allowable dimension (%d)\n",
                   texture.width, texture.height, kLargestTextureSide));
        return false;
    }
    texture.device = Graphics_Device()->create_texture({
        .width = upload.size.width,
        .height = upload.size.height,
        .format = texture.format,
        .levels = mip_levels(texture, upload.size, mode),
        .render_target = texture.is_render_target(),
        .depth_buffer = texture.depth_buffer,
        .samples = texture.is_render_target() ? Graphics_GetAntialias() : 0,
    });
    if (!GR_D3D_CheckResult(texture.on_device(), "GR_D3D_Device->CreateTexture2D")) return false;
    if (!upload.pixels.empty()) write_levels(*texture.device, upload.pixels);
    return true;
}

bool SetupD3DTexture(PlatformTexture& texture, MipMode mode, const TBitmap* decoded) {
    if (decoded)
        return create_device_texture(texture, mode, {{decoded->width, decoded->height}, decoded->bytes()});
    if (texture.source.bytes.empty()) {
        return create_device_texture(texture, mode, {{texture.width, texture.height}, texture.pixels});
    }
    if (const std::optional<RawImage> raw = RAW_Parse(texture.source.bytes)) {
        return create_device_texture(texture, mode, {raw->size, raw->pixels});
    }
    // What cannot be decoded is drawn as nothing, and is not tried again at every draw.
    const TBitmap image = Image_Decode(texture.source.bytes, texture.scalable).value_or(TBitmap(1, 1));
    return SetupD3DTexture(texture, mode, &image);
}

MipMode wanted_mip_mode() {
    return static_cast<MipMode>(g_RenderStates.GetSamplerState(0, SamplerState::MipEnable));
}

}  // namespace

GpuTexture* GR_D3D_EnsureDeviceTexture(PlatformTexture* texture, MipMode mode, const TBitmap* decoded) {
    if (!texture || !Graphics_Device() || texture->refused) return nullptr;
    if (texture->on_device() && fits_mip_mode(*texture, mode)) return texture->device.get();

    GR_D3D_ReleaseDeviceObjects(*texture);
    texture->refused = !SetupD3DTexture(*texture, mode, decoded);
    if (!texture->refused) report_change(*texture, "unpacked");
    return texture->device.get();
}

void GR_D3D_PrepareTexture(PlatformTexture* texture) {
    GR_D3D_EnsureDeviceTexture(texture, wanted_mip_mode());
}

void GR_D3D_UploadTexture(PlatformTexture* texture, const TBitmap& decoded) {
    GR_D3D_EnsureDeviceTexture(texture, wanted_mip_mode(), &decoded);
}

void GR_D3D_ReleaseDeviceObjects(PlatformTexture& texture) {
    texture.refused = false;
    if (!texture.on_device()) return;
    GR_D3D_RemoveFromStages(&texture);
    texture.device.reset();
    report_change(texture, "flushed");
}

void TextureDebug_SetLevel(int level) { g_debug_level = level; }

}  // namespace skl

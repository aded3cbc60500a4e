// The list of all textures, and the pixels that they keep on the CPU side.
#include "runtime/graphics/textures/platform_texture.h"

#include <algorithm>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/textures/bindings.h"

namespace skl {
namespace {

constexpr int kSideOfEveryDevice = 2048;

struct Textures {
    std::vector<std::unique_ptr<PlatformTexture>> all;
    int largest_side = kSideOfEveryDevice;
};
Textures g_textures;

PlatformTexture* new_texture(SurfaceFormat format, ImageSize size) {
    PlatformTexture* texture = g_textures.all.emplace_back(std::make_unique<PlatformTexture>()).get();
    texture->format = format;
    texture->width = size.width;
    texture->height = size.height;
    return texture;
}

// Filtering at the image's edges reads one texel past them, so a smaller image repeats its last column and
// row.
void copy_with_margin(PlatformTexture& texture, int w, int h, ByteView pixels) {
    const size_t pixel_size = SurfaceFormat_BytesPerPixel(texture.format);
    const size_t row_size = std::min(texture.width, w) * pixel_size;
    const int rows = h < texture.height ? h + 1 : texture.height;
    for (int y = 0; y < rows; ++y) {
        const uint8_t* source = &pixels[std::min(y, h - 1) * pixel_size * w];
        uint8_t* row_end = std::copy_n(source, row_size, &texture.pixels[y * pixel_size * texture.width]);
        if (w < texture.width) std::copy_n(row_end - pixel_size, pixel_size, row_end);
    }
}

void take_off_device(PlatformTexture& texture) {
    // The open batch may also sample it through a shader's further stages.
    for (int stage = 0; stage < kTextureStages; ++stage) {
        if (GR_D3D_GetStageTexture(stage) == &texture) VertexBuilder_Flush();
    }
    VertexBuilder_ForgetTexture(&texture);
    GR_D3D_RemoveFromTargets(&texture);
    GR_D3D_ReleaseDeviceObjects(texture);
}

}  // namespace

PlatformTexture* GR_D3D_CreateTexture(int w, int h, SurfaceFormat format, TextureOptions options) {
    const int limit = options.render_target ? INT32_MAX : g_textures.largest_side;
    const ImageSize size = w > 0 && h > 0 ? ImageSize{std::min(w, limit), std::min(h, limit)} : ImageSize{};
    PlatformTexture* texture = new_texture(format, size);
    texture->persistent = options.persistent;
    texture->depth_buffer = options.render_target && options.depth_buffer;
    if (!options.render_target) {
        texture->pixels.resize(static_cast<size_t>(size.width) * size.height *
                               SurfaceFormat_BytesPerPixel(format));
    }
    return texture;
}

PlatformTexture* GR_D3D_CreateTextureFromPixels(ByteView pixels, int w, int h, SurfaceFormat format) {
    PlatformTexture* texture = GR_D3D_CreateTexture(w, h, format);
    Graphics::CopySurface(texture, w, h, pixels, format);
    return texture;
}

PlatformTexture* GR_D3D_CreateTextureFromImage(TextureSource image, bool scalable) {
    PlatformTexture* texture = nullptr;
    const ImageKind kind = Image_Identify(image.bytes);
    if (const std::optional<RawImage> raw = RAW_Parse(image.bytes)) {
        texture =
            new_texture(raw->is_16_bit ? SurfaceFormat::Rgba4Unorm : SurfaceFormat::Rgba8Unorm, raw->size);
    } else if (kind == ImageKind::Unknown || kind == ImageKind::Raw) {
        return nullptr;
    } else {
        const std::optional<ImageSize> size = Image_GetSize(image.bytes);
        if (!size) g_DebugConsole.Output("an error occured");
        texture = new_texture(SurfaceFormat::Rgba8Unorm, size.value_or(ImageSize{1, 1}));
    }
    texture->source = std::move(image);
    texture->scalable = scalable;
    return texture;
}

bool GR_D3D_FreeTexture(PlatformTexture* texture) {
    if (!texture) return true;
    if (texture != GR_D3D_GetBackBufferTexture() && GR_D3D_IsRenderTarget(texture)) {
        Error_Raise("Cannot free this surface - call surface_reset_target before calling surface_free\n");
        return false;
    }
    take_off_device(*texture);
    std::erase_if(g_textures.all, [&](const auto& listed) { return listed.get() == texture; });
    return true;
}

bool Graphics::CopySurface(PlatformTexture* texture, int w, int h, ByteView pixels, SurfaceFormat format) {
    if (texture->pixels.empty() || w <= 0 || h <= 0) return true;
    if (format != texture->format) {
        g_DebugConsole.Output(
            "Graphics::CopySurface - source buffer does not match format of destination texture\n");
        return false;
    }
    if (pixels.size() <
        static_cast<size_t>(w) * std::min(texture->height, h) * SurfaceFormat_BytesPerPixel(format)) {
        g_DebugConsole.Output(
            "Graphics::CopySurface - source buffer does not have enough data for specified width/height\n");
        return false;
    }
    copy_with_margin(*texture, w, h, pixels);
    return GR_D3D_UpdateTextureRegion(texture, 0, 0, texture->width, texture->height);
}

std::optional<TBitmap> GR_D3D_GetTexturePixels(const PlatformTexture& texture) {
    if (texture.format != SurfaceFormat::Rgba8Unorm || texture.is_render_target()) return std::nullopt;
    const std::optional<RawImage> raw = RAW_Parse(texture.source.bytes);
    if (!raw && texture.pixels.empty()) return Image_Decode(texture.source.bytes, /*scale_down=*/false);
    return TBitmap(texture.width, texture.height, raw ? raw->pixels : texture.pixels);
}

bool GR_D3D_UpdateTextureRegion(PlatformTexture* texture, int x, int y, int w, int h) {
    if (texture->pixels.empty()) return false;
    const int left = std::max(x, 0);
    const int top = std::max(y, 0);
    const int right = std::clamp<int64_t>(int64_t{x} + w, 0, texture->width);
    const int bottom = std::clamp<int64_t>(int64_t{y} + h, 0, texture->height);
    if (!texture->on_device() || left >= right || top >= bottom) return true;

    const size_t first_pixel = static_cast<size_t>(top) * texture->width + left;
    texture->device->write(0, {left, top, right - left, bottom - top},
                           &texture->pixels[first_pixel * SurfaceFormat_BytesPerPixel(texture->format)],
                           texture->width);
    return true;
}

void GR_D3D_FlushTexture(PlatformTexture* texture) {
    if (!texture->is_render_target()) take_off_device(*texture);
}

void GR_D3D_FlushAllTextures() {
    for (const auto& texture : g_textures.all) {
        if (!texture->persistent) GR_D3D_FlushTexture(texture.get());
    }
}

void GR_D3D_LoseAllTextures() {
    for (const auto& texture : g_textures.all) take_off_device(*texture);
}

void GR_D3D_SetMaxTextureSize(int side) { g_textures.largest_side = std::min(side, kLargestTextureSide); }
int GR_D3D_GetMaxTextureSize() { return g_textures.largest_side; }

}  // namespace skl

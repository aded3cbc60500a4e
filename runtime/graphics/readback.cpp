#include "runtime/graphics/readback.h"

#include <algorithm>

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/textures/quads.h"
#include "runtime/graphics/transforms.h"
#include "runtime/graphics/view.h"

namespace skl {
namespace {

// The part of a block of pixels that lies on a texture.
struct Transfer {
    PixelRect inside;
    size_t offset;  // of its first pixel in the block
    size_t block_size;
};

std::optional<Transfer> prepare(PlatformTexture* texture, const PixelRect& area) {
    VertexBuilder_Flush();
    if (!texture) return {};
    if (!texture->on_device()) GR_D3D_PrepareTexture(texture);
    if (!texture->on_device()) return {};

    const GpuTextureDesc& desc = texture->device->desc;
    const int left = std::max(area.x, 0), top = std::max(area.y, 0);
    const int64_t width = std::min<int64_t>(int64_t{area.x} + area.width, desc.width) - left;
    const int64_t height = std::min<int64_t>(int64_t{area.y} + area.height, desc.height) - top;
    if (width <= 0 || height <= 0 || std::max(area.width, area.height) > GR_D3D_GetMaxTextureSize())
        return {};

    const size_t pixel = SurfaceFormat_BytesPerPixel(desc.format), row = pixel * area.width;
    return Transfer{{left, top, static_cast<int>(width), static_cast<int>(height)},
                    (top - area.y) * row + (left - area.x) * pixel,
                    row * area.height};
}

}  // namespace

Bytes GR_Texture_ReadPixels(PlatformTexture* texture, const PixelRect& area) {
    const std::optional<Transfer> transfer = prepare(texture, area);
    if (!transfer) return {};
    Bytes block(transfer->block_size);
    texture->device->read(transfer->inside, &block[transfer->offset], area.width);
    return block;
}

Bytes GR_Screen_ReadPixels(const PixelRect& area) {
    return GR_Texture_ReadPixels(GR_D3D_GetBackBufferTexture(), area);
}

uint32_t Graphics_GetPixel(int x, int y) {
    const Bytes pixel = GR_Screen_ReadPixels({x, y, 1, 1});
    return pixel.empty() ? 0 : ByteReader(pixel).u32();
}

void GR_Texture_WritePixels(ByteView pixels, PlatformTexture* texture, const PixelRect& area) {
    const std::optional<Transfer> transfer = prepare(texture, area);
    if (transfer && pixels.size() >= transfer->block_size)
        texture->device->write(0, transfer->inside, &pixels[transfer->offset], area.width);
}

void GR_Texture_CopyRegion(const PlatformTexture& destination, int x, int y, PlatformTexture& source,
                           const PixelRect& region) {
    constexpr uint32_t kOpaque = kColourWhite | kAlphaMask;
    const SavedMatrices matrices;  // which also draws the quad
    Graphics_SetView2D({0, 0, static_cast<float>(destination.width), static_cast<float>(destination.height)});

    const float left = x, top = y, right = left + region.width, bottom = top + region.height;
    const float u = region.x, v = region.y;
    const RectF uv{u / source.width, v / source.height, (u + region.width) / source.width,
                   (v + region.height) / source.height};
    GR_Texture_WriteQuad(&source, {{{left, top}, {right, top}, {right, bottom}, {left, bottom}}}, uv,
                         {kOpaque, kOpaque, kOpaque, kOpaque});
}

}  // namespace skl

#include "runtime/graphics/surface_draw.h"

#include <algorithm>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/textures/quads.h"

namespace skl {

void GR_Surface_Draw(int id, float x, float y) { GR_Texture_Draw(GR_Surface_GetTexture(id), x, y); }

void GR_Surface_DrawExt(int id, float x, float y, float xscale, float yscale, float angle, uint32_t colour,
                        float alpha) {
    GR_Texture_DrawExt(GR_Surface_GetTexture(id), {0, 0}, {x, y, xscale, yscale, angle * kRadiansPerDegreeF},
                       colour, alpha);
}

void GR_Surface_DrawStretched(int id, float x, float y, float width, float height, uint32_t colour,
                              float alpha) {
    const SurfaceRecord* surface = GR_Surface_Get(id);
    if (!surface || width <= 0 || height <= 0 || surface->width <= 0 || surface->height <= 0) return;
    GR_Surface_DrawExt(id, x, y, width / surface->width, height / surface->height, 0, colour, alpha);
}

bool GR_Surface_DrawPart(int id, float left, float top, float width, float height, float x, float y,
                         float xscale, float yscale, uint32_t colour, float alpha) {
    if (!GR_Surface_Exists(id)) {
        Error_Raise("Trying to use non-existing surface.");
        return false;
    }
    GR_Texture_DrawPart(GR_Surface_GetTexture(id), {left, top, width, height}, {x, y, xscale, yscale}, colour,
                        alpha);
    return true;
}

void GR_Surface_DrawGeneral(int id, float left, float top, float width, float height, float x, float y,
                            float xscale, float yscale, float angle, uint32_t colour1, uint32_t colour2,
                            uint32_t colour3, uint32_t colour4, float alpha) {
    GR_Texture_DrawGeneral(GR_Surface_GetTexture(id), {left, top, width, height},
                           {x, y, xscale, yscale, angle * kRadiansPerDegreeF},
                           {colour1, colour2, colour3, colour4}, alpha);
}

void GR_Surface_DrawTiled(int id, float x, float y, float xscale, float yscale, bool htiled, bool vtiled,
                          float area_left, float area_top, float area_width, float area_height,
                          uint32_t colour, float alpha) {
    GR_Texture_DrawTiled(GR_Surface_GetTexture(id), {0, 0}, {x, y, xscale, yscale},
                         {htiled, vtiled, {area_left, area_top, area_width, area_height}}, colour, alpha);
}

bool GR_Surface_TryCopyToBackBuffer(int id) {
    const PlatformTexture* source = GR_Surface_GetPlatformTexture(id);
    const PlatformTexture* target = GR_D3D_GetBackBufferTexture();
    return source && target && source->on_device() && target->on_device() &&
           Graphics_Device()->try_copy(*source->device, *target->device);
}

std::optional<TBitmap> GR_Surface_Screenshot_Part(int id, const PixelRect& area) {
    PlatformTexture* texture = Graphics_Device() ? GR_Surface_GetPlatformTexture(id) : nullptr;
    if (!texture) return {};
    if (texture->format != SurfaceFormat::Rgba8Unorm) {
        g_DebugConsole.Output("GR_Surface_Screenshot_Part - can't add surface with format %s, must be %s\n",
                              GR_Surface_FormatName(texture->format),
                              GR_Surface_FormatName(SurfaceFormat::Rgba8Unorm));
        return {};
    }
    const auto [x, y, width, height] = area;
    if (std::min(width, height) <= 0 || std::max(width, height) > GR_D3D_GetMaxTextureSize()) return {};
    if (x < 0 || y < 0 || x > texture->width - width || y > texture->height - height) {
        g_DebugConsole.Output(
            "Trying to grab data from outside surface bounds: x = %d, y = %d, w = %d, h = %d\n", x, y, width,
            height);
    }
    TBitmap bitmap(width, height);
    const Bytes pixels = GR_Texture_ReadPixels(texture, area);
    std::copy(pixels.begin(), pixels.end(), reinterpret_cast<uint8_t*>(bitmap.pixels.data()));
    return bitmap;
}

}  // namespace skl

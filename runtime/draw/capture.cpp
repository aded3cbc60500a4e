#include "runtime/draw/capture.h"

#include "runtime/base/half.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array_operations.h"
#include "runtime/draw/surface_commands.h"
#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/readback.h"
#include "runtime/graphics/surface_draw.h"

namespace skl {
namespace {

constexpr int kColourChannels = 3;

uint32_t widen_rgba4(uint16_t pixel) {
    const auto channel = [=](int shift) { return to_int<uint8_t>((pixel >> shift & 0xF) / 15.0f * 255); };
    return Pixel_Make(channel(8), channel(4), channel(0), channel(12));
}

// Cuts [start, start + size) to [0, limit).
void clip(int& start, int& size, int limit) {
    const int64_t end = std::min<int64_t>(int64_t{start} + size, limit);
    start = std::max(start, 0);
    size = static_cast<int>(std::max<int64_t>(end - start, 0));
}

}  // namespace

std::optional<RValue> Graphics_PixelToValue(ByteView pixel, SurfaceFormat format) {
    if (pixel.empty()) return 0;
    ByteReader in(pixel);
    const auto half = [&] { return Half_ToFloat(in.u16()); };
    switch (format) {
        case SurfaceFormat::Rgba8Unorm: return in.u32();
        case SurfaceFormat::Rgba4Unorm: return widen_rgba4(in.u16());
        case SurfaceFormat::R8Unorm: return in.u8();
        case SurfaceFormat::Rg8Unorm: return in.u16();
        case SurfaceFormat::R16Float: return Array_CreateReals({half(), 0, 0, 0});
        case SurfaceFormat::R32Float: return Array_CreateReals({in.f32(), 0, 0, 0});
        case SurfaceFormat::Rgba16Float: return Array_CreateReals({half(), half(), half(), half()});
        case SurfaceFormat::Rgba32Float: return Array_CreateReals({in.f32(), in.f32(), in.f32(), in.f32()});
        default: return std::nullopt;
    }
}

RValue Pixel_WithoutAlpha(const RValue& pixel) {
    if (pixel.is_array()) return pixel.array()->CloneRange(g_ArrayOwnerToken, 0, kColourChannels);
    return low_int32(pixel.real()) & kColourMask;
}

RValue Surface_GetPixel(int surface, int x, int y) {
    if (!Surface_Require(surface)) return 0;
    const SurfaceFormat format = GR_Surface_GetFormat(surface);
    const Bytes pixel = GR_Texture_ReadPixels(GR_Surface_GetPlatformTexture(surface), {x, y, 1, 1});
    if (const std::optional<RValue> value = Graphics_PixelToValue(pixel, format)) return *value;
    Error_Raise("F_SurfaceGetPixelExt trying to get pixel from surface with unsupported format %s",
                GR_Surface_FormatName(format));
    return 0;
}

PixelRect Surface_WholeArea(int surface) {
    return {0, 0, GR_Surface_GetWidth(surface), GR_Surface_GetHeight(surface)};
}

void Surface_Save(int surface, const std::string& file, const PixelRect& area, const char* operation) {
    if (!Surface_Require(surface)) return;
    if (const SurfaceFormat format = GR_Surface_GetFormat(surface); format != SurfaceFormat::Rgba8Unorm) {
        return Error_Raise("%s: surface format is %s but must be %s", operation,
                           GR_Surface_FormatName(format), GR_Surface_FormatName(SurfaceFormat::Rgba8Unorm));
    }
    const Bytes pixels = GR_Texture_ReadPixels(GR_Surface_GetPlatformTexture(surface), area);
    if (!pixels.empty()) write_png_file(file, TBitmap(area.width, area.height, pixels));
}

void Screen_Save(const std::string& file, const PixelRect& area) {
    PixelRect visible = area;
    clip(visible.x, visible.width, Graphics_GetWindowWidth());
    clip(visible.y, visible.height, Graphics_GetWindowHeight());
    if (visible.width == 0 || visible.height == 0) return;
    const Bytes pixels = GR_Screen_ReadPixels(visible);
    if (pixels.empty()) return;
    TBitmap image(visible.width, visible.height, pixels);
    for (uint32_t& pixel : image.pixels) pixel |= kAlphaMask;
    write_png_file(file, image);
}

}  // namespace skl

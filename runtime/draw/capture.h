// Taking what was drawn out of a surface or the screen: as one pixel, or as a PNG file.
#pragma once

#include <optional>
#include <string>

#include "runtime/core/values/value.h"
#include "runtime/platform/gpu/gpu.h"

namespace skl {

// A packed number for the formats of whole numbers, an array of four for the others. Nothing for a number
// that is no format.
std::optional<RValue> Graphics_PixelToValue(ByteView pixel, SurfaceFormat format);
RValue Pixel_WithoutAlpha(const RValue& pixel);

// 0 outside the surface.
RValue Surface_GetPixel(int surface, int x, int y);

PixelRect Surface_WholeArea(int surface);

// Another format than Rgba8Unorm raises under the name `operation`.
void Surface_Save(int surface, const std::string& file, const PixelRect& area, const char* operation);

// Opaque. The area is in pixels of the window, and is cut to it.
void Screen_Save(const std::string& file, const PixelRect& area);

}  // namespace skl

#include "runtime/shell/splash.h"

#include <algorithm>

#include "runtime/graphics/images/codecs.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/textures/quads.h"
#include "runtime/graphics/view.h"
#include "runtime/graphics/window_overlay.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

void draw_fitted(int texture, const TBitmap& image) {
    const float width = Graphics_GetWindowWidth();
    const float height = Graphics_GetWindowHeight();
    const float scale = std::min(width / image.width, height / image.height);
    const WindowOverlay overlay;
    GR_Texture_DrawExt(texture, {image.width / 2.0f, image.height / 2.0f},
                       {width / 2, height / 2, scale, scale}, kColourMask, 1);
}

}  // namespace

void Splash_Show(const std::string& path) {
    const std::optional<Bytes> file = LoadSave_ReadWholeFile(path);
    const std::optional<TBitmap> image = file ? PNG_Decode(*file) : std::nullopt;
    if (!image || !Start_Frame()) return;
    const int texture = GR_Texture_CreateFromBitmap(*image);
    GR_D3D_Clear(Window_GetColour() | kAlphaMask);
    draw_fitted(texture, *image);
    End_Frame(true);
    GR_Texture_Free(texture);
}

}  // namespace skl

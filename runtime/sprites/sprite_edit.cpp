// Fills a sprite from images and from other sprites. The result always owns a bitmap and a texture for each
// frame, unless it shares the frames of a sprite of the data file.
#include <algorithm>

#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/sprites/nine_slice.h"

namespace skl {
namespace {

CBitmap32 convert(TBitmap image, bool remove_background, bool smooth) {
    return CBitmap32(std::move(image), remove_background, smooth, /*keep_alpha=*/!remove_background);
}

}  // namespace

void CSprite::FinishFrames() {
    num_subimages = static_cast<int>(bitmaps.size());
    CreateFrameTextures();
    CreateFrameEntries();
    ComputeBoundingBox();
    BuildPreciseMasks();
}

void CSprite::LoadStrip(TBitmap strip, const SpriteImport& import) {
    Clear();
    transparent = import.remove_background;
    smooth = import.smooth;
    use_mask = import.precise;
    xoffset = import.xorig;
    yoffset = import.yorig;
    if (strip.empty()) {
        g_DebugConsole.Output("CSprite::LoadStrip :: Unable to load sprite data\n");
        return;
    }

    const int count = Sprite_StripFrames(import.frames, strip.width);
    width = strip.width / count;
    height = strip.height;
    CBitmap32 converted = convert(std::move(strip), transparent, smooth);
    if (count == 1) {
        bitmaps.push_back(std::move(converted));
        return;
    }
    for (int frame = 0; frame < count; ++frame)
        bitmaps.emplace_back(converted, frame * width, 0, width, height);
}

void CSprite::LoadFromPixels(TBitmap strip, const SpriteImport& import) {
    LoadStrip(std::move(strip), import);
    FinishFrames();
}

void CSprite::CreateFromBitmap(TBitmap image, SpriteImport import, bool preload_texture) {
    import.frames = 1;
    LoadStrip(std::move(image), import);
    preload = preload_texture;
    FinishFrames();
}

void CSprite::AppendBitmap(CBitmap32 bitmap) {
    bitmap.Resize(width, height);
    bitmaps.push_back(std::move(bitmap));
}

void CSprite::AddFromBitmap(TBitmap image, bool remove_background, bool smooth_edges) {
    if (!EnsureBitmaps()) return;
    if (bitmaps.empty()) {
        width = image.width;
        height = image.height;
    }
    AppendBitmap(convert(std::move(image), remove_background, smooth_edges));
    FinishFrames();
}

void CSprite::AssignFrom(CSprite& source) {
    if (&source == this || source.type != SpriteKind::Bitmap) return;
    if (!source.HasFileFrames() && !source.EnsureBitmaps()) return;

    Clear();
    static_cast<SpriteShape&>(*this) = source;
    static_cast<SpriteMasks&>(*this) = source;
    if (source.HasFileFrames()) frames = source.frames;
    bitmaps = source.bitmaps;
    CreateFrameTextures();
    CreateFrameEntries();
    if (source.nineslice) SetNineSlice(GC_New<CNineSliceData>(source.nineslice->GetSettings()));
}

void CSprite::Merge(CSprite& source) {
    for (CSprite* sprite : {this, &source}) {
        if (sprite->EnsureBitmaps() && !sprite->bitmaps.empty()) continue;
        Error_Raise("sprite_merge() requires the %s sprite to have been duplicated",
                    sprite == this ? "destination" : "source");
        return;
    }
    // By index, since the source may be this sprite.
    for (size_t frame = 0, count = source.bitmaps.size(); frame < count; ++frame)
        AppendBitmap(source.bitmaps[frame]);
    FinishFrames();
}

void CSprite::SetAlphaFromSprite(CSprite& source) {
    if (source.num_subimages <= 0) return;
    if (HasFileFrames() || source.HasFileFrames()) {
        Error_Raise("sprite_set_alpha_from_sprite() requires the %s sprite to have been duplicated",
                    HasFileFrames() ? "destination" : "source");
        return;
    }
    if (!EnsureBitmaps() || !source.EnsureBitmaps()) return;
    for (size_t frame = 0; frame < bitmaps.size(); ++frame) {
        bitmaps[frame].SetAlphaFromBitmap(source.bitmaps[frame % source.bitmaps.size()]);
    }
    CreateFrameTextures();
    CreateFrameEntries();
}

}  // namespace skl

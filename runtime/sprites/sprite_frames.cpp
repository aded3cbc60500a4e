// Moves a sprite's frames between its bitmaps and textures.
#include <algorithm>

#include "runtime/core/reports/error.h"
#include "runtime/graphics/surface.h"
#include "runtime/sprites/sprite.h"

namespace skl {
namespace {

// Gives the pixels of texture pages, decoding each only once for the frames that follow each other on it.
class PageReader {
public:
    const TBitmap* read(int slot) {
        if (slot != slot_) pixels_ = decode(slot);
        slot_ = slot;
        return pixels_ ? &*pixels_ : nullptr;
    }

private:
    static std::optional<TBitmap> decode(int slot) {
        const PlatformTexture* texture = GR_Texture_GetPlatformTexture(slot);
        if (!texture) return std::nullopt;
        if (texture->format != SurfaceFormat::Rgba8Unorm) {
            Error_Raise("GenerateBitmapData() - can't use texture with format %s, must be %s",
                        GR_Surface_FormatName(texture->format),
                        GR_Surface_FormatName(SurfaceFormat::Rgba8Unorm));
            return std::nullopt;
        }
        return GR_D3D_GetTexturePixels(*texture);
    }

    int slot_ = kNoTexture;
    std::optional<TBitmap> pixels_;
};

// The uncropped frame, at the resolution that the page holds it in.
CBitmap32 cut_frame(const TBitmap& page, const TexturePageEntry& entry) {
    const int scale = entry.source_width > 0 ? std::max(entry.target_width / entry.source_width, 1) : 1;
    TBitmap frame(std::max(entry.frame_width / scale, 0), std::max(entry.frame_height / scale, 0));
    frame.Paste(CBitmap32(page, entry.source_x, entry.source_y, entry.source_width, entry.source_height),
                entry.target_x / scale, entry.target_y / scale);
    return CBitmap32(std::move(frame));
}

}  // namespace

bool CSprite::GenerateBitmapData() {
    if (type != SpriteKind::Bitmap) return false;
    PageReader pages;
    std::vector<CBitmap32> read;
    for (const TexturePageEntry* entry : frames) {
        const TBitmap* page = entry ? pages.read(entry->page) : nullptr;
        if (!page) return false;
        read.push_back(cut_frame(*page, *entry));
    }
    bitmaps = std::move(read);
    return true;
}

bool CSprite::EnsureBitmaps() {
    return type == SpriteKind::Bitmap && !HasFileFrames() && (!bitmaps.empty() || GenerateBitmapData());
}

int CSprite::BitmapScale(int frame) const { return std::max(width / std::max(bitmaps[frame].width, 1), 1); }

void CSprite::CreateFrameTextures() {
    FreeFrameTextures();
    if (HasFileFrames()) return;
    for (const CBitmap32& bitmap : bitmaps) {
        textures.push_back(GR_Texture_CreateFromBitmap(bitmap));
        if (preload) GR_Texture_Preload(textures.back());
    }
}

void CSprite::CreateFrameEntries() {
    if (HasFileFrames()) return;
    std::vector<TexturePageEntry> entries;
    for (int frame = 0; frame < std::ssize(bitmaps); ++frame) {
        const TBitmap& bitmap = bitmaps[frame];
        TexturePageEntry entry = TexturePage_WholeTexture(textures[frame], bitmap.width, bitmap.height);
        entry.frame_width = entry.target_width *= BitmapScale(frame);
        entry.frame_height = entry.target_height *= BitmapScale(frame);
        entries.push_back(entry);
    }
    SetOwnedFrames(entries);
}

void CSprite::SetOwnedFrames(const std::vector<TexturePageEntry>& entries) {
    frames.clear();
    owned_frames.clear();
    for (const TexturePageEntry& entry : entries) {
        frames.push_back(owned_frames.emplace_back(TexturePage_NewEntry(entry)).get());
    }
}

void CSprite::FreeFrameTextures() {
    for (const int slot : textures) GR_Texture_Free(slot);
    textures.clear();
}

}  // namespace skl

#include "runtime/sprites/sprite_assets.h"

#include "runtime/core/reports/console.h"
#include "runtime/graphics/surface_draw.h"
#include "runtime/sprites/image_loads.h"
#include "runtime/sprites/vector/vector_artwork.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/http.h"

namespace skl {
namespace {

bool has_extension(std::string_view name, std::string_view extension) {
    return ascii_lower(name).ends_with(extension);
}

bool is_vector_file(std::string_view name) { return has_extension(name, ".zvs"); }
bool is_skeleton_file(std::string_view name) { return has_extension(name, ".json"); }

// Takes a JPEG error's message in `jpeg_error`, or raises it.
bool load_image(CSprite& sprite, ByteView data, const SpriteImport& import,
                std::string* jpeg_error = nullptr) {
    std::optional<TBitmap> image;
    switch (Image_Identify(data)) {
        case ImageKind::Gif: image = ReadGIF(data, /*bleed=*/false); break;
        case ImageKind::Png: image = PNG_Decode(data); break;
        case ImageKind::Jpeg: image = ReadJPEG(data, jpeg_error); break;
        default: break;
    }
    if (image) sprite.LoadFromPixels(std::move(*image), import);
    return image.has_value();
}

bool load_file(CSprite& sprite, const std::string& name, const SpriteImport& import) {
    if (is_skeleton_file(name) && g_SpriteHooks.load_skeleton_file(sprite, name)) return true;
    const std::optional<Bytes> data = LoadSave_ReadEitherArea(name);
    return data && load_image(sprite, *data, import);
}

bool load_vector_file(CSprite& sprite, const std::string& name, int xorig, int yorig) {
    const std::optional<Bytes> data = LoadSave_ReadEitherArea(name);
    sprite.SetOffset(xorig, yorig);
    return data && VectorArtwork::ReadVectorData(sprite, ByteReader(*data), VectorArtwork::Source::OwnFile);
}

ImageLoadStatus fill_from_download(int index, const HttpResult& result, const SpriteImport& import) {
    if (result.failed || result.body.empty()) return ImageLoadStatus::Failed;
    CSprite* sprite = Sprite_Get(index);
    if (result.http_status != kHttpOk || !sprite) return ImageLoadStatus::Failed;

    std::string jpeg_error;
    if (!load_image(*sprite, result.body, import, &jpeg_error)) {
        g_DebugConsole.Output("Failed to decode data in Sprite_Add %s\n", result.url.c_str());
        return ImageLoadStatus::Failed;
    }
    Sprite_InvalidateInstanceBBoxes(index);
    return ImageLoadStatus::Loaded;
}

void download(int index, const std::string& url, const SpriteImport& import) {
    Http_MarkInUse();
    HTTP_Get(url, [index, import](HttpResult& result) {
        const ImageLoadStatus status = fill_from_download(index, result, import);
        return AsyncResult{kAsyncImageLoaded,
                           ImageLoad_MakeEventMap(result.url, index, result.http_status, status)};
    });
}

int refuse_load(const std::string& name, ImageLoadStatus status) {
    Async_PostEvent(ImageLoad_MakeEventMap(name, -1, 0, status), kAsyncImageLoaded);
    return -1;
}

// Also for the frames of the data file, which the sprite does not keep afterwards.
std::vector<CBitmap32> copy_bitmaps(CSprite& sprite) {
    if (sprite.EnsureBitmaps()) return sprite.bitmaps;
    return sprite.GenerateBitmapData() ? std::exchange(sprite.bitmaps, {}) : std::vector<CBitmap32>();
}

}  // namespace

int Sprite_Add(const std::string& name, const SpriteImport& import) {
    if (Http_IsUrl(name)) {
        const int index = Sprite_AddBlank();
        download(index, name, import);
        return index;
    }
    auto sprite = std::make_unique<CSprite>();
    const bool loaded = is_vector_file(name) ? load_vector_file(*sprite, name, import.xorig, import.yorig)
                                             : load_file(*sprite, name, import);
    return loaded ? Sprite_Append(std::move(sprite)) : -1;
}

int Sprite_AddExt(const std::string& name, int frames, int xorig, int yorig, bool keep_pixels) {
    auto sprite = std::make_unique<CSprite>();
    if (!Http_IsUrl(name)) {
        if (LoadSave_FindFile(name).empty()) return refuse_load(name, ImageLoadStatus::NotFound);
        if (is_vector_file(name)) {
            return load_vector_file(*sprite, name, xorig, yorig)
                       ? Sprite_Append(std::move(sprite))
                       : refuse_load(name, ImageLoadStatus::NotRead);
        }
    }
    const int index = Sprite_Append(std::move(sprite));
    ImageLoad_Start({name, index, frames, xorig, yorig, keep_pixels, is_skeleton_file(name)});
    return index;
}

int Sprite_Duplicate(int index) {
    CSprite* source = Sprite_Get(index);
    if (!source) return -1;
    auto copy = std::make_unique<CSprite>();
    copy->AssignFrom(*source);
    if (copy->HasFileFrames() && copy->GenerateBitmapData()) {
        copy->frames.clear();
        copy->CreateFrameTextures();
        copy->CreateFrameEntries();
    }
    return Sprite_Append(std::move(copy));
}

int Sprite_CreateFromSurface(int surface, int x, int y, int width, int height, bool remove_background,
                             bool smooth, int xorig, int yorig) {
    std::optional<TBitmap> image = GR_Surface_Screenshot_Part(surface, {x, y, width, height});
    if (!image) return -1;
    const int index = Sprite_AddBlank();
    Sprite_Get(index)->CreateFromBitmap(std::move(*image),
                                        {1, /*precise=*/true, remove_background, smooth, xorig, yorig},
                                        /*preload_texture=*/false);
    return index;
}

bool Sprite_Replace(int index, const std::string& name, const SpriteImport& import) {
    if (Http_IsUrl(name)) {
        if (Sprite_GetOrRefill(index)) download(index, name, import);
        return false;
    }
    CSprite* sprite = LoadSave_FindFile(name).empty() ? nullptr : Sprite_GetOrRefill(index);
    if (!sprite || !load_file(*sprite, name, import)) return false;
    Sprite_InvalidateInstanceBBoxes(index);
    return true;
}

bool Sprite_Assign(int destination, int source) {
    CSprite* sprite = Sprite_Exists(source) ? Sprite_GetOrRefill(destination) : nullptr;
    if (!sprite) return false;
    sprite->AssignFrom(*Sprite_Get(source));
    Sprite_InvalidateInstanceBBoxes(destination);
    return true;
}

bool Sprite_Save(CSprite& sprite, int frame, const std::string& name) {
    const std::vector<CBitmap32> bitmaps = copy_bitmaps(sprite);
    return frame >= 0 && frame < std::ssize(bitmaps) && write_png_file(name, bitmaps[frame]);
}

bool Sprite_SaveStrip(CSprite& sprite, const std::string& name) {
    std::vector<CBitmap32> bitmaps = copy_bitmaps(sprite);
    if (!Image_SizeIsSane(sprite.width * std::ssize(bitmaps), sprite.height)) return false;
    CBitmap32 strip(sprite.width * static_cast<int>(bitmaps.size()), sprite.height, kColourBlack);
    int left = 0;
    for (CBitmap32& bitmap : bitmaps) {
        bitmap.Resize(sprite.width, sprite.height);
        strip.Paste(bitmap, left, 0);
        left += sprite.width;
    }
    return write_png_file(name, strip);
}

}  // namespace skl

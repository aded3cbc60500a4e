#include "runtime/sprites/image_loads.h"

#include <atomic>

#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/http.h"

namespace skl {
namespace {

// A worker owns the results until it sets `arrived`; the main thread owns them afterwards.
struct ImageLoad : ImageLoadRequest {
    explicit ImageLoad(ImageLoadRequest request) : ImageLoadRequest(std::move(request)) {}

    void Arrive(ImageLoadStatus outcome) {
        status = outcome;
        arrived = true;
    }

    std::atomic<bool> arrived = false;
    bool cancelled = false;

    ImageLoadStatus status = ImageLoadStatus::Loaded;
    int http_status = kHttpOk;
    std::shared_ptr<const Bytes> data;
    std::optional<TBitmap> pixels;  // only when they are to be kept
    std::vector<TexturePageEntry> entries;
    std::optional<RectF> bbox;
    std::shared_ptr<ArtworkLoad> artwork;  // in place of the image
};

using SharedLoad = std::shared_ptr<ImageLoad>;

std::vector<SharedLoad> g_loads;

// All frames stay on the one texture, each cropped to its solid pixels.
void cut_strip(ImageLoad& load, const TBitmap& strip) {
    const int count = Sprite_StripFrames(load.frames, strip.width);
    const int frame_width = strip.width / count;
    for (int frame = 0; frame < count; ++frame) {
        TexturePageEntry entry = TexturePage_WholeTexture(kNoTexture, frame_width, strip.height);
        entry.source_x = static_cast<int16_t>(frame * frame_width);
        const std::optional<RectF> solid = strip.SolidBounds(0, frame * frame_width, frame_width);
        if (solid) {
            TexturePage_Crop(entry, *solid);
        } else {
            entry.target_width = entry.target_height = 1;
        }
        load.entries.push_back(entry);
        load.bbox = Rect_Union(load.bbox, solid);
    }
}

void on_data(const SharedLoad& load, std::optional<Bytes> data) {
    if (!data || data->empty()) return load->Arrive(ImageLoadStatus::NotRead);
    load->data = std::make_shared<const Bytes>(std::move(*data));
    // At full size, whatever the global texture scale: the entries count in pixels of the image.
    const bool started =
        Image_DecodeAsync(load->data, /*scale_down=*/false, [load](std::optional<TBitmap> image) {
            if (!image) return load->Arrive(ImageLoadStatus::NotDecoded);
            cut_strip(*load, *image);
            if (load->keep_pixels) load->pixels = std::move(image);
            load->Arrive(ImageLoadStatus::Loaded);
        });
    if (!started) load->Arrive(ImageLoadStatus::NotDecoded);
}

void download(const SharedLoad& load) {
    Http_MarkInUse();
    HTTP_Get(load->source, [load](HttpResult& result) {
        load->http_status = result.http_status;
        const bool complete = result.http_status == kHttpOk && !result.failed;
        on_data(load, complete ? std::optional(std::move(result.body)) : std::nullopt);
        return AsyncResult{};
    });
}

bool build_sprite(CSprite& sprite, ImageLoad& load) {
    const int slot = GR_Texture_CreateFromImage(TextureSource::Share(load.data));
    if (slot == kNoTexture) return false;
    if (load.pixels) GR_D3D_UploadTexture(GR_Texture_GetSlot(slot)->texture, *load.pixels);
    for (TexturePageEntry& entry : load.entries) entry.page = static_cast<int16_t>(slot);

    sprite.Clear();
    sprite.transparent = sprite.use_mask = false;
    sprite.num_subimages = static_cast<int>(load.entries.size());
    sprite.width = load.entries[0].frame_width;
    sprite.height = load.entries[0].frame_height;
    sprite.textures = {slot};
    sprite.SetOwnedFrames(load.entries);
    sprite.SetOffset(load.xorig, load.yorig);
    sprite.bbox = load.bbox.value_or(RectF{});
    return true;
}

ImageLoadStatus finish(ImageLoad& load) {
    if (load.status != ImageLoadStatus::Loaded) return load.status;
    if (load.cancelled) return ImageLoadStatus::Cancelled;
    CSprite* sprite = Sprite_Get(load.sprite);
    if (!sprite) return ImageLoadStatus::NotFound;
    if (load.artwork)
        load.artwork->Fill(*sprite);
    else if (!build_sprite(*sprite, load))
        return ImageLoadStatus::NotBuilt;
    Sprite_InvalidateInstanceBBoxes(load.sprite);
    return ImageLoadStatus::Loaded;
}

}  // namespace

void ImageLoad_Start(ImageLoadRequest request) {
    const SharedLoad load = g_loads.emplace_back(std::make_shared<ImageLoad>(std::move(request)));
    if (Http_IsUrl(load->source)) {
        download(load);
    } else if (load->is_skeleton && g_ImageLoadHooks.begin_skeleton) {
        load->artwork = g_ImageLoadHooks.begin_skeleton(load->source);
    } else if (LoadSave_SaveFileExists(load->source)) {
        on_data(load, LoadSave_ReadSaveFile(load->source));
    } else {
        LoadSave_ReadBundleFileAsync(load->source,
                                     [load](std::optional<Bytes> data) { on_data(load, std::move(data)); });
    }
}

void ImageLoad_StepAll() {
    std::erase_if(g_loads, [](const SharedLoad& load) {
        if (const auto outcome = load->artwork ? load->artwork->Step() : std::nullopt) load->Arrive(*outcome);
        if (!load->arrived) return false;
        const ImageLoadStatus status = finish(*load);
        Async_PostEvent(ImageLoad_MakeEventMap(load->source, load->sprite, load->http_status, status),
                        kAsyncImageLoaded);
        return true;
    });
}

void ImageLoad_Cancel(int sprite) {
    for (const SharedLoad& load : g_loads) {
        if (load->sprite == sprite) load->cancelled = true;
    }
}

void ImageLoad_Reset() { g_loads.clear(); }

int ImageLoad_MakeEventMap(const std::string& source, int sprite, int http_status, ImageLoadStatus status) {
    return DS_Map_CreateWithPairs({{"filename", source},
                                   {"id", sprite},
                                   {"http_status", http_status},
                                   {"status", static_cast<int>(status)}});
}

}  // namespace skl

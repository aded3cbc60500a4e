#include "runtime/graphics/textures/texture_slots.h"

#include <algorithm>

#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/textures/load_manager.h"
#include "runtime/graphics/textures/texture_groups.h"

namespace skl {
namespace {

constexpr uint32_t kPageScalable = 1;

std::vector<std::unique_ptr<TextureSlot>> g_slots;

// The lowest free id.
int GR_Texture_AllocSlot() {
    auto free = std::find_if(g_slots.begin(), g_slots.end(), [](const auto& slot) { return !slot->in_use; });
    if (free == g_slots.end()) free = g_slots.insert(free, std::make_unique<TextureSlot>());
    **free = {.in_use = true};
    return static_cast<int>(free - g_slots.begin());
}

int slot_for(PlatformTexture* texture) {
    if (!texture) return kNoTexture;
    const int id = GR_Texture_AllocSlot();
    GR_Texture_Attach(id, texture);
    return id;
}

// The texture may be smaller than the image, when that passes the largest texture side.
int slot_for(PlatformTexture* texture, ImageSize image) {
    const int id = slot_for(texture);
    if (texture) g_slots[id]->set_sizes(image, {texture->width, texture->height});
    return id;
}

int GR_Texture_CreateFromTXTR(DataReader record, int page_index) {
    const bool scalable = record.u32() & kPageScalable;
    const int extra_mip_levels = record.i32();
    const uint32_t data_size = record.u32();
    const ImageSize size = {static_cast<int16_t>(record.i32()), static_cast<int16_t>(record.i32())};
    const int index_in_group = record.i32();

    PlatformTexture* texture = nullptr;
    if (std::optional<DataReader> data = record.optional_record()) {
        texture = GR_D3D_CreateTextureFromImage(TextureSource::Borrow(data->bytes(data_size)), scalable);
        if (!texture) throw ReadError("texture page " + std::to_string(page_index) + " holds no image");
        texture->marked_for_mipmaps = extra_mip_levels != 0;
        texture->extra_mip_levels = extra_mip_levels;
    }

    const int id = texture ? slot_for(texture) : GR_Texture_AllocSlot();
    TextureSlot& slot = *g_slots[id];
    if (!texture) slot.set_sizes(size, size);
    slot.page_index = page_index;
    slot.index_in_group = index_in_group;
    slot.extra_mip_levels = extra_mip_levels;
    return id;
}

}  // namespace

void TextureSlot::set_sizes(ImageSize image, ImageSize texture_size) {
    width = image.width;
    height = image.height;
    texture_width = texture_size.width;
    texture_height = texture_size.height;
    inverse_width = 1.0f / std::max(texture_width, 1);
    inverse_height = 1.0f / std::max(texture_height, 1);
}

int GR_Texture_CreateFromData(int w, int h, ByteView data) {
    const bool is_raw = w >= 0 && h >= 0 && data.size() == uint64_t{4} * w * h;
    if (is_raw)
        return slot_for(GR_D3D_CreateTextureFromPixels(data, w, h, SurfaceFormat::Rgba8Unorm), {w, h});
    return slot_for(GR_D3D_CreateTextureFromImage(TextureSource::Own({data.begin(), data.end()}), false),
                    {w, h});
}

int GR_Texture_CreateFromBitmap(const TBitmap& bitmap) {
    return GR_Texture_CreateFromData(bitmap.width, bitmap.height, bitmap.bytes());
}

int GR_Texture_CreateFromImage(TextureSource image) {
    return slot_for(GR_D3D_CreateTextureFromImage(std::move(image), false));
}

int GR_Texture_CreateFromAlpha(int w, int h, ByteView alpha) {
    if (w < 0 || h < 0 || alpha.size() < uint64_t{1} * w * h) return kNoTexture;
    TBitmap image(w, h);
    for (size_t i = 0; i < image.pixels.size(); ++i)
        image.pixels[i] = Pixel_WithAlpha(kColourWhite, alpha[i]);
    return GR_Texture_CreateFromBitmap(image);
}

int GR_Texture_CreateBlank(int w, int h, bool render_target, SurfaceFormat format, bool depth_buffer) {
    return slot_for(GR_D3D_CreateTexture(w, h, format, {render_target, depth_buffer}), {w, h});
}

int GR_Texture_CreateFromPlatformTexture(PlatformTexture* texture, int w, int h) {
    const int id = slot_for(texture);
    if (texture) g_slots[id]->set_sizes({w, h}, {w, h});
    return id;
}

void GR_Texture_Attach(int id, PlatformTexture* texture) {
    TextureSlot& slot = *g_slots[id];
    slot.texture = texture;
    slot.borrowed = false;
    slot.set_sizes({texture->width, texture->height}, {texture->width, texture->height});
    texture->slot = id;
}

void Texture_LoadChunk(Chunk chunk) {
    std::vector<int> slots;
    for (const DataReader& record : chunk.body.list()) {
        slots.push_back(GR_Texture_CreateFromTXTR(record, static_cast<int>(slots.size())));
    }
    TexturePage_MapPagesToSlots(slots);
    TextureGroup_MapPagesToSlots(slots);
    TextureGroup_AssignSlots();
}

bool GR_Texture_Free(int id) {
    TextureSlot* slot = GR_Texture_GetSlot(id);
    if (!slot) return true;
    if (slot->resident()) {
        PlatformTexture* texture = slot->texture;
        if (!GR_D3D_FreeTexture(texture)) return false;
        // Pages that had borrowed it look for another substitute.
        for (const auto& other : g_slots) {
            if (other->texture == texture) other->texture = nullptr;
        }
    }
    slot->texture = nullptr;
    slot->borrowed = false;
    slot->in_use = slot->page_index >= 0;
    TextureGroup_RefreshStatus(slot->group);
    return true;
}

void GR_Texture_FreeAll() {
    TextureLoadManager::Reset();
    TextureGroup_Reset();
    TexturePage_Reset();
    GR_D3D_CloseTargetLevels();
    for (int id = 0; id < GR_Texture_SlotCount(); ++id) GR_Texture_Free(id);
    g_slots.clear();
    Texture_SetGlobalScale(1);
    TextureDebug_SetLevel(0);
}

TextureSlot* GR_Texture_GetSlot(int id) {
    return static_cast<size_t>(id) < g_slots.size() && g_slots[id]->in_use ? g_slots[id].get() : nullptr;
}

int GR_Texture_SlotCount() { return static_cast<int>(g_slots.size()); }

TextureValue GR_Texture_FromValue(int64_t value) {
    if (value >= 0 && value < GR_Texture_SlotCount()) {
        return GR_Texture_GetSlot(static_cast<int>(value)) ? TextureValue{static_cast<int>(value)}
                                                           : TextureValue{};
    }
    TexturePageEntry* entry = TexturePage_FindLive(value);
    return entry ? TextureValue{entry->page, entry} : TextureValue{};
}

}  // namespace skl
